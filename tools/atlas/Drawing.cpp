/*
 * Expands drawings with tags into plain SVG text and refuses results that point to missing ids.
 * Fill and Replacement call each other: Fill finds a tag, Replacement looks up its value or fills
 * an included file one level deeper. File texts stay cached in the reader, whereas the used values
 * start anew with each Read, so they must be asked for before the next one.
 */
#include "Drawing.h"

#include <fstream>
#include <regex>
#include <sstream>

namespace {

// The drawing itself has depth 0, so twelve nested includes pass and the thirteenth throws.
constexpr int MaxIncludeDepth = 12;

// A drawing that points to a gradient or shape that isn't there would be drawn without it, and nobody would know.
void CheckReferences(const std::filesystem::path& file, const std::string& svg) {
    static const std::regex idPattern("\\sid=\"([^\"]+)\"");
    static const std::regex usePattern("(?:url\\(#|href=\"#)([^)\"]+)[)\"]");
    std::set<std::string> ids;
    for (std::sregex_iterator it(svg.begin(), svg.end(), idPattern), end; it != end; ++it) ids.insert((*it)[1]);
    for (std::sregex_iterator it(svg.begin(), svg.end(), usePattern), end; it != end; ++it) {
        if (!ids.contains((*it)[1])) throw ArtError(file, "nothing has the id \"" + (*it)[1].str() + "\"");
    }
}

}  // namespace

std::string DrawingReader::Read(const std::string& file, const Values& values) {
    const auto path = m_folder / file;
    m_usedValues.clear();
    std::string svg = Fill(path, Load(path), values, 0);
    CheckReferences(path, svg);
    return svg;
}

std::string DrawingReader::Fill(const std::filesystem::path& file, std::string text, const Values& values, int depth) {
    if (depth > MaxIncludeDepth) throw ArtError(file, "includes itself");
    size_t from = 0;
    for (;;) {
        // The first closing braces and the last opening ones before them form an innermost tag:
        // {{include {{shape}}.svg}} first becomes {{include star.svg}} if shape is star, and then
        // that file's text.
        const size_t close = text.find("}}", from);
        if (close == std::string::npos) return text;
        const size_t open = text.rfind("{{", close);
        if (open == std::string::npos) throw ArtError(file, "}} without {{");
        const std::string filled = Replacement(file, text.substr(open + 2, close - open - 2), values, depth);
        text.replace(open, close + 2 - open, filled);
        // An outer pair of braces may enclose what was just filled in.
        from = open;
    }
}

std::string DrawingReader::Replacement(const std::filesystem::path& file, const std::string& tag, const Values& values,
                                       int depth) {
    if (tag.starts_with("include ")) {
        std::istringstream words(tag.substr(8));
        std::string name, word;
        words >> name;
        // A copy, so values given here reach the included file and its own includes but not the
        // rest of the outer text.
        Values inner = values;
        while (words >> word) {
            const size_t equals = word.find('=');
            if (equals == std::string::npos) throw ArtError(file, "\"" + word + "\" is no name=value");
            inner[word.substr(0, equals)] = word.substr(equals + 1);
        }
        const auto path = m_folder / name;
        return Fill(path, Load(path), inner, depth + 1);
    }
    const size_t bar = tag.find('|');
    const std::string name = tag.substr(0, bar);
    // Noted before the lookup, so a name counts as used even if its default is taken.
    m_usedValues.insert(name);
    if (const auto found = values.find(name); found != values.end()) return found->second;
    if (bar == std::string::npos) throw ArtError(file, "no value for {{" + name + "}}");
    return tag.substr(bar + 1);
}

std::string DrawingReader::Load(const std::filesystem::path& file) {
    if (const auto found = m_texts.find(file); found != m_texts.end()) return found->second;
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw ArtError(file, "can't be read");
    std::ostringstream text;
    text << stream.rdbuf();
    m_files.insert(file);
    return m_texts[file] = text.str();
}
