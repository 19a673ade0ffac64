// Level texts for tests, and a board that shows a level as it stands in its file.
#pragma once

#include <gtest/gtest.h>

#include "core/ConfigOperator.h"
#include "engine/base/Log.h"
#include "leveldata/DrawnBoard.h"
#include "leveldata/StageData.h"

// The items of a small level: a full board of plain cells. Later items of a key replace it.
class LevelText {
public:
    LevelText() {
        Set("version", "1");
        Set("StepLimit", "20");
        Set("ColorCount", "5");
        Set("Seed", "7");
        Set("StarScore", "100,200,300,");
        Cells({});
    }

    LevelText& Set(const std::string& key, const std::string& value) {
        m_items.Set(key, value);
        return *this;
    }
    LevelText& Remove(const std::string& key) {
        m_items.Remove(key);
        return *this;
    }
    // Plain cells, but for those given.
    LevelText& Cells(const std::map<Position, GridFlag, bool (*)(Position, Position)>& cells) {
        std::string text;
        for (int y = 0; y < BoardRows; ++y)
            for (int x = 0; x < BoardColumns; ++x) {
                const auto cell = cells.find({x, y});
                const GridFlag flag = cell == cells.end() ? GridFlag::GenerateCap : cell->second;
                text += std::to_string(static_cast<int64_t>(flag)) + ",";
            }
        return Set("GridDataArray", text);
    }
    LevelText& Cells(std::initializer_list<std::pair<const Position, GridFlag>> cells) {
        const auto before = [](Position a, Position b) { return a.ToInt() < b.ToInt(); };
        return Cells(std::map<Position, GridFlag, bool (*)(Position, Position)>(cells, before));
    }

    std::string Text() const {
        std::string text;
        for (const auto& [key, value] : m_items) text += key + "\t" + value + "\n";
        return text;
    }
    std::unique_ptr<StageData> Read() const {
        std::unique_ptr<StageData> level = StageData::CreateStageData();
        level->ReadText(Text());
        return level;
    }

private:
    engine::OrderedMap<std::string, std::string> m_items;
};

// Collects what is logged while it lives.
class LogWatch {
public:
    LogWatch() {
        engine::Log::SetSink([this](engine::Log::Level level, std::string_view message) {
            (level == engine::Log::Level::Error ? Errors : Infos).emplace_back(message);
        });
    }
    ~LogWatch() { engine::Log::SetSink({}); }

    std::vector<std::string> Errors;
    std::vector<std::string> Infos;
};

// Shows the pieces and obstacles that a level starts with.
class StartingBoard : public DrawnBoard {
public:
    using DrawnBoard::DrawnBoard;

    std::optional<Piece> PieceAt(int x, int y) const override {
        if (!m_level.CheckFlag(x, y, GridFlag::GenerateCap)) return std::nullopt;
        const int cell = Position::ToInt(x, y);
        Piece piece;
        piece.special = m_level.SpecialBlock.GetOr(cell);
        piece.color = m_level.ColorArray.GetOr(cell);
        piece.savedColor = piece.color;
        piece.countDown = m_level.SpecialBlockNum.GetOr(cell);
        return piece;
    }
};
