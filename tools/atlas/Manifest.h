#pragma once

#include <set>
#include <vector>

#include "Drawing.h"

// How far from each edge a picture may be cut when it is stretched, in logical units.
struct Borders {
    double left = 0, top = 0, right = 0, bottom = 0;
};

// One picture of a family: its name in the game and how it is drawn.
struct PictureEntry {
    std::string name;
    std::string drawing;
    Values values;
    std::set<std::string> ownValues;  // those that the entry's own line gives, as opposed to a table
    Borders borders;
    bool additive = false;  // also make the twin for additive flashes, named with "Additive" at the end
    std::filesystem::path file;
    int line = 0;
    int paragraph = 0;  // blank lines part the list into them
};

// The list of a family's pictures, read from assets/art/<Family>.pictures; assets/README.md describes the form.
class Manifest {
public:
    explicit Manifest(const std::filesystem::path& file);

    const std::string& Family() const { return m_family; }
    double Scale() const { return m_scale; }
    const std::vector<PictureEntry>& Pictures() const { return m_pictures; }
    const std::set<std::filesystem::path>& Files() const { return m_files; }

private:
    struct Table {
        std::vector<std::string> columns;
        std::vector<std::vector<std::string>> rows;
    };

    void Read(const std::filesystem::path& file);
    void AddRows(const std::filesystem::path& file, int line, Values& values) const;
    void AddPictures(const std::filesystem::path& file, int line, const std::vector<std::string>& words);

    std::string m_family;
    double m_scale = 2;
    int m_paragraph = 0;  // that is being read
    std::map<std::string, Table> m_tables;
    std::vector<PictureEntry> m_pictures;
    std::set<std::string> m_names;
    std::set<std::filesystem::path> m_files;
};
