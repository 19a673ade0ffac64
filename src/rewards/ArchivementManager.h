// The long-term goals of a player. What they count stands in the profile and in the statistics; a refresh compares it
// with the present tier of each, and tells of those that can be claimed.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/BaseManager.h"
#include "engine/scene/Object.h"
#include "rewards/ArchivementData.h"

class ArchivementManager : public Manager<ArchivementManager> {
public:
    ArchivementManager();

    std::vector<ArchivementData> ArchivementList;  // as the table has them

    // Counts anew. Nothing while the player is neither logged in nor offline, nor without a manager.
    static void RefreshArchivement();
    int CanGetRewardAchivementCount() const;

    // Null where the game has no such achievement.
    const ArchivementData* GetArchivementById(ArchivementIDEnum id) const;
    // Claims the present tier: its reward is granted and flies from that object, and the next tier begins. False where
    // it isn't reached.
    bool GetArchivementReward(ArchivementIDEnum id, engine::Object from);

    // The player's progress as a text, for the cloud, and the merge with the cloud's copy.
    std::string GetArchivementStr() const;
    void LoadServerData(const std::string& text);
    // Both at once: a reward that another device has taken meanwhile stays taken.
    std::string GetBetterStr(const std::string& serverText);

private:
    struct Unknown {
        int tier;
        std::string record;
    };
    // Those that only other runs have: with a back end, or of a newer version.
    std::map<int, Unknown> m_unknown;

    struct Progress {
        int tier = 0, count = 0;
        ArchivementState state = ArchivementState::Collecting;
    };

    void ReadTable();
    void AddRow(const class TableRow& row);
    void Apply(const std::string& text, void (*merge)(ArchivementData& achievement, const Progress& progress));
    void Save() const;
    void KeepUnknown(int id, int tier, std::string_view record);
};
