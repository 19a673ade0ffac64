/*
 * Turns a line-based list into picture entries, one for each combination of table rows that a
 * picture's name asks for. Read sorts the lines into rows, directives and pictures, AddPictures
 * expands a picture line, and AddRows completes its values from the tables. Picture lines use the
 * tables as they stand at that moment, so a table must come before the pictures that mention it.
 * Included files are read in place and share the tables, names and paragraph count.
 */
#include "Manifest.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <sstream>

namespace {

std::vector<std::string> SplitWords(const std::string& line) {
    std::istringstream stream(line);
    std::vector<std::string> words;
    for (std::string word; stream >> word;) {
        if (word == "#") break;  // a comment; a colour such as #fff has no blank after its sign
        words.push_back(word);
    }
    return words;
}

double ReadNumber(const std::filesystem::path& file, int line, std::string_view text) {
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text has to be the number, so "12px" and an empty part, as in "4,,4,4", are
    // refused.
    if (error != std::errc() || end != text.data() + text.size() || number < 0)
        throw ArtError(file, line, "\"" + std::string(text) + "\" is no number");
    return number;
}

// "24" for all four sides, or "left,top,right,bottom".
Borders ReadBorders(const std::filesystem::path& file, int line, const std::string& text) {
    std::vector<double> numbers;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, ',');) numbers.push_back(ReadNumber(file, line, part));
    if (numbers.size() == 1) return {numbers[0], numbers[0], numbers[0], numbers[0]};
    if (numbers.size() == 4) return {numbers[0], numbers[1], numbers[2], numbers[3]};
    throw ArtError(file, line, "a border is one number or left,top,right,bottom");
}

// Replaces every {name} that has a value.
std::string FillNames(std::string text, const Values& values) {
    for (const auto& [name, value] : values) {
        const std::string tag = "{" + name + "}";
        // The search goes on behind the inserted value, or a value that holds its own tag would
        // never end. Names without a value keep their braces, which AddPictures looks for in the
        // picture's name.
        for (size_t at = text.find(tag); at != std::string::npos; at = text.find(tag, at + value.size()))
            text.replace(at, tag.size(), value);
    }
    return text;
}

}  // namespace

Manifest::Manifest(const std::filesystem::path& file) : m_family(file.stem().string()) {
    Read(file);
}

void Manifest::Read(const std::filesystem::path& file) {
    std::ifstream stream(file);
    if (!stream) throw ArtError(file, "can't be read");
    if (!m_files.insert(file).second) throw ArtError(file, "is included twice");

    Table* table = nullptr;  // the one whose rows are being read
    int line = 0;
    for (std::string text; std::getline(stream, text);) {
        ++line;
        // Only a line without a single character starts a paragraph; one with just a comment or
        // blanks doesn't.
        if (text.empty()) ++m_paragraph;
        const auto words = SplitWords(text);
        if (words.empty()) continue;
        if (std::isspace(static_cast<unsigned char>(text[0]))) {
            if (!table) throw ArtError(file, line, "a row outside a table");
            // AddPictures and AddRows use a cell's position as the index of its column, so the
            // counts must agree.
            if (words.size() != table->columns.size())
                throw ArtError(file, line, "the table has " + std::to_string(table->columns.size()) + " columns");
            table->rows.push_back(words);
            continue;
        }
        table = nullptr;
        if (words[0] == "include" && words.size() == 2) {
            Read(file.parent_path() / words[1]);
        } else if (words[0] == "scale" && words.size() == 2) {
            m_scale = ReadNumber(file, line, words[1]);
        } else if (words[0] == "table" && words.size() >= 2) {
            // The table's name is also its first column: "table colour light dark" has the columns
            // colour, light and dark, and AddRows finds rows by their colour. A second table of
            // that name replaces the first.
            table = &m_tables[words[1]];
            *table = {{words.begin() + 1, words.end()}, {}};
        } else if (words[0] == "list" && words.size() >= 3) {
            Table& list = m_tables[words[1]];
            list = {{words[1]}, {}};
            for (size_t i = 2; i < words.size(); ++i) list.rows.push_back({words[i]});
        } else if (words.size() >= 2) {
            AddPictures(file, line, words);
        } else {
            throw ArtError(file, line, "a picture needs a name and a drawing");
        }
    }
}

// A value that is named like a table brings the other values of that table's row, where they aren't given yet.
void Manifest::AddRows(const std::filesystem::path& file, int line, Values& values) const {
    // The loop runs over a copy, so that values which a row brings don't bring rows of their own.
    const Values given = values;
    for (const auto& [name, value] : given) {
        const auto table = m_tables.find(name);
        if (table == m_tables.end()) continue;
        const auto& rows = table->second.rows;
        const auto row = std::find_if(rows.begin(), rows.end(), [&](const auto& cells) { return cells[0] == value; });
        if (row == rows.end()) throw ArtError(file, line, "the table " + name + " has no row " + value);
        for (size_t i = 1; i < row->size(); ++i) values.emplace(table->second.columns[i], (*row)[i]);
    }
}

// A name such as button-{colour}-{size} gives six pictures for three colours and two sizes. Tables
// are taken in the order of their names, and the last one changes fastest. A name without tables
// gives one picture, and a table without rows gives none.
void Manifest::AddPictures(const std::filesystem::path& file, int line, const std::vector<std::string>& words) {
    // One set of values for every combination of the tables that the name mentions.
    std::vector<Values> variants = {{}};
    for (const auto& [tableName, table] : m_tables) {
        if (words[0].find("{" + tableName + "}") == std::string::npos) continue;
        std::vector<Values> more;
        for (const auto& variant : variants) {
            for (const auto& row : table.rows) {
                Values values = variant;
                for (size_t i = 0; i < row.size(); ++i) values[table.columns[i]] = row[i];
                more.push_back(std::move(values));
            }
        }
        variants = std::move(more);
    }

    for (auto& values : variants) {
        PictureEntry entry;
        entry.file = file;
        entry.line = line;
        entry.paragraph = m_paragraph;
        entry.name = FillNames(words[0], values);
        entry.drawing = FillNames(words[1], values);
        // Earlier words already count for later ones: "base=red glow={base}-soft" sets glow to
        // red-soft. The name and the drawing were filled before and don't see these values.
        for (size_t i = 2; i < words.size(); ++i) {
            const std::string word = FillNames(words[i], values);
            const size_t equals = word.find('=');
            const std::string name = word.substr(0, equals);
            if (word == "additive") {
                entry.additive = true;
            } else if (equals == std::string::npos) {
                throw ArtError(file, line, "\"" + word + "\" is no name=value");
            } else if (name == "border") {
                entry.borders = ReadBorders(file, line, word.substr(equals + 1));
            } else {
                values[name] = word.substr(equals + 1);
                // DrawEntry refuses own values that the drawing doesn't use; one named like a
                // table may serve just to pick a row.
                if (!m_tables.contains(name)) entry.ownValues.insert(name);
            }
        }
        // Comes after the words of the line, so that colour=red can pick its row while a light
        // given on the line stays.
        AddRows(file, line, values);
        entry.values = std::move(values);
        if (entry.name.find('{') != std::string::npos) throw ArtError(file, line, "no table for " + entry.name);
        if (!m_names.insert(entry.name).second) throw ArtError(file, line, "there are two pictures " + entry.name);
        m_pictures.push_back(std::move(entry));
    }
}
