// A level drawn as text, played without a screen; and a player who owns things and remembers what the level reported.
#pragma once

#include <map>
#include <sstream>

#include <gtest/gtest.h>

#include "engine/base/Place.h"
#include "leveldata/StageData.h"
#include "play/LevelRunner.h"

class TestPlayer : public LevelPlayer {
public:
    std::map<PurchasedItem, int> items;
    std::vector<HardScores> signals;

    int GetItemCount(PurchasedItem item) const override { return items.contains(item) ? items.at(item) : 0; }
    bool UseItem(PurchasedItem item, int count) override {
        if (GetItemCount(item) < count) return false;
        items[item] -= count;
        return true;
    }
    void AddItem(PurchasedItem item, int count) override { items[item] += count; }
    void ChangeHardScore(HardScores signal) override { signals.push_back(signal); }
};

class LevelTest : public testing::Test {
protected:
    LevelTest() : game(engine::InProject("assets")) { game.Logic.SetPlayer(&player); }

    // A word a cell: a colour (P G B Y R C), with the mark of a line bomb (| -), bomb (*), flying bomb (f) or time bomb
    // (t) behind it; W a colour bomb; . a hole. New pieces come from above; there are 20 moves and no targets.
    static std::shared_ptr<StageData> Draw(const std::string& rows) {
        static const std::map<char, TSpecialBlock> kinds{{'|', TSpecialBlock::EatLineDir0},
                                                         {'-', TSpecialBlock::EatLineDir1},
                                                         {'*', TSpecialBlock::Bomb},
                                                         {'f', TSpecialBlock::FlyBomb},
                                                         {'t', TSpecialBlock::TimeBomb}};
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->StepLimit = level->ConstStepLimit = 20;
        level->ColorCount = 6;
        level->UseColorArray = 1;
        level->TimeBombCountDown = 9;
        std::istringstream lines(rows);
        int y = 0;
        for (std::string line; std::getline(lines, line);) {
            std::istringstream words(line);
            int x = 0;
            for (std::string word; words >> word; ++x) {
                if (word == ".") continue;
                level->AddFlag(x, y, GridFlag::GenerateCap);
                if (y == 0) level->ExtendBirths[Position::ToInt(x, y)] = {TSpecialBlock::Normal};
                const size_t color = std::string("?PGBYRC").find(word[0]);
                level->ColorArray.Add(Position::ToInt(x, y), color == std::string::npos
                                                                 ? TBlockColor::Purple
                                                                 : static_cast<TBlockColor>(color));
                if (word == "W") level->SpecialBlock.Add(Position::ToInt(x, y), TSpecialBlock::Rainbow);
                if (word.size() > 1) level->SpecialBlock.Add(Position::ToInt(x, y), kinds.at(word[1]));
            }
            if (x > 0) ++y;
        }
        return level;
    }
    static void Target(StageData& level, TBlockColor kind, int count) {
        level.CollectColors[0] = kind;
        level.CollectCount[0] = count;
    }
    // One of the game's own levels.
    static std::shared_ptr<StageData> Read(const std::string& name) {
        std::shared_ptr<StageData> level = StageData::CreateStageData();
        level->ReadFile(name);
        return level;
    }

    const LogicBlock* At(int x, int y) const { return game.Logic.m_blockArea.GetBlock({x, y}); }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) game.Frame();
    }

    TestPlayer player;
    LevelRunner game;
};

// No line, and one move: the red piece in the middle of the lowest rows goes down.
constexpr const char* CalmBoard = R"(
    P G B Y P G B
    G B Y P G B Y
    B Y P G B Y P
    Y P G B Y P G
    P G B R P G B
    G B R Y R B Y
)";
