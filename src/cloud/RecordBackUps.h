// Copies of the player's record on the back end, one for each version of the game that he has played. The operator can
// set players back to one, after a version that went wrong.
#pragma once

#include <memory>
#include <vector>

#include "cloud/CloudRollBack.h"
#include "engine/base/Life.h"

class CloudBackUpData;

class RecordBackUps : public engine::Living {
public:
    // Once in a run: sets the player back where one of the rules asks for it, else makes today's backup.
    void CheckOnce(const std::vector<CloudRollBack>& rules);

private:
    // The rule that concerns the player, and the backup that it sends him to; null where there is none.
    static const CloudRollBack* FindRule(const std::vector<CloudRollBack>& rules);
    static std::shared_ptr<CloudBackUpData> FindBackUp(const CloudRollBack& rule);
    // Once for each backup, wherever the game ends meanwhile.
    void GoBackTo(const std::shared_ptr<CloudBackUpData>& backUp, int version) const;
    static void Restore(const CloudBackUpData& backUp);
    static void BackupUserData();

    bool m_isChecked = false;
};
