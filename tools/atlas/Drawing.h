#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <stdexcept>
#include <string>

// A mistake in a drawing or a manifest: what() names the file and the reason.
class ArtError : public std::runtime_error {
public:
    ArtError(const std::filesystem::path& file, const std::string& reason)
        : std::runtime_error(file.string() + ": " + reason) {}
    ArtError(const std::filesystem::path& file, int line, const std::string& reason)
        : std::runtime_error(file.string() + ":" + std::to_string(line) + ": " + reason) {}
};

using Values = std::map<std::string, std::string>;

// Turns drawings with parameters into plain SVG text.
//   {{light}}                      the value of "light"; a missing one is an error
//   {{light|#fff}}                 the same with a default
//   {{include shine.svg size=20}}  the text of another file, drawn with these values besides the present ones
// Inner braces are replaced first, so a value can be part of a file name.
class DrawingReader {
public:
    explicit DrawingReader(std::filesystem::path folder) : m_folder(std::move(folder)) {}

    // The SVG text of `file`, a path inside the folder of drawings.
    std::string Read(const std::string& file, const Values& values);

    // Every file read so far, for the build's list of dependencies.
    const std::set<std::filesystem::path>& Files() const { return m_files; }

    // The names of the values that the last drawing asked for.
    const std::set<std::string>& UsedValues() const { return m_usedValues; }

private:
    std::string Fill(const std::filesystem::path& file, std::string text, const Values& values, int depth);
    std::string Replacement(const std::filesystem::path& file, const std::string& tag, const Values& values, int depth);
    std::string Load(const std::filesystem::path& file);

    std::filesystem::path m_folder;
    std::map<std::filesystem::path, std::string> m_texts;
    std::set<std::filesystem::path> m_files;
    std::set<std::string> m_usedValues;
};
