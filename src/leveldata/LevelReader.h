// Fills a new level from the items of its file. Level files may come from a download, so nothing in them is trusted:
// what makes a level unplayable throws, and single entries that lie off the board are logged and left out.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "leveldata/StageData.h"

class LevelReader {
public:
    // `level` is a level just made; `levelNum` is the number it is read as.
    LevelReader(StageData& level, const ConfigOperator& file, int levelNum);

    void Read();

private:
    void ReadLimits();
    void ReadStory();
    void ReadTargets();
    void ReadCells();
    void ReadPieces();
    void ReadObstacles();
    void ReadRopesAndBirths();
    void ReadDrops();
    void ReadAreaGenTypes();
    void ReadBlocks();
    void ReadColorWeight();

    // The file's values.
    int Number(const char* key) const;
    std::string Text(const char* key) const;
    // The first pieces of a list that must have so many.
    std::vector<int> FirstNumbers(const char* key, size_t count) const;
    // The list in groups of so many numbers. A group that is cut short at the end is left out.
    std::vector<std::vector<int>> Groups(const char* key, size_t size) const;
    // The same of a list whose every group must be whole.
    std::vector<std::vector<int>> WholeGroups(const char* key, size_t size) const;
    // Records between '|', each a list of numbers.
    std::vector<std::vector<int>> Records(const char* key) const;

    // Entries by cell; one off the board is logged and answered with false.
    bool IsCell(const char* key, Position cell) const;
    bool IsCell(const char* key, int cell) const;
    static void LogLeftOut(const char* key, Position cell, const char* what);
    void ReadLinks(const char* key, StageData::CellMap<std::shared_ptr<Portal>>& to,
                   StageData::CellMap<std::shared_ptr<Portal>>& from);
    void ReadCellNumbers(const char* key, StageData::CellMap<int>& numbers);
    void ReadDoors(const char* key, StageData::CellMap<StageData::SharedList<int>>& doors);

    StageData& m_level;
    const ConfigOperator& m_file;
    int m_levelNum;
};
