#include "engine/render/Shader.h"

#include <GLES3/gl3.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

// Throws with the driver's words unless a shader has compiled or a program is linked.
void CheckState(uint32_t object, GLenum state, decltype(glGetShaderiv)* get, decltype(glGetShaderInfoLog)* getWords) {
    GLint good = 0;
    get(object, state, &good);
    if (good) return;
    char words[1024] = "";
    getWords(object, sizeof words, nullptr, words);
    throw Error(std::string("shader: ") + words);
}

uint32_t Compile(GLenum kind, const std::string& source) {
    const std::string whole = "#version 300 es\nprecision highp float;\nprecision highp int;\n" + source;
    const char* text = whole.c_str();
    const uint32_t shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    CheckState(shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog);
    return shader;
}

}  // namespace

uint32_t MakeProgram(const std::string& vertexSource, const std::string& fragmentSource) {
    const uint32_t vertex = Compile(GL_VERTEX_SHADER, vertexSource);
    const uint32_t fragment = Compile(GL_FRAGMENT_SHADER, fragmentSource);
    const uint32_t program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    CheckState(program, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog);
    return program;
}

}  // namespace engine
