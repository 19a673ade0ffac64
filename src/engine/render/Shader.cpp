#include "engine/render/Shader.h"

#include <GLES3/gl3.h>

#include "engine/base/Errors.h"

namespace engine {

namespace {

uint32_t Compile(GLenum kind, const std::string& source) {
    const std::string whole = "#version 300 es\nprecision highp float;\nprecision highp int;\n" + source;
    const char* text = whole.c_str();
    const uint32_t shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char message[1024] = "";
        glGetShaderInfoLog(shader, sizeof message, nullptr, message);
        glDeleteShader(shader);
        throw Error(std::string("shader: ") + message);
    }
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
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) {
        char message[1024] = "";
        glGetProgramInfoLog(program, sizeof message, nullptr, message);
        glDeleteProgram(program);
        throw Error(std::string("shader: ") + message);
    }
    return program;
}

}  // namespace engine
