// Merges the player's profile on the device with his record in the cloud, value by value, in the order in which the
// profile declares them. Each value says how (core/CloudRule.h). What only its owner can merge, the owner registers
// where its room starts:
//
//     CloudSyncManager::AddCustomerSyncMethod(
//         "Pets", [](CloudGameUser& record) { PetManager::Instance->LoadServerPets(record.Pets); },
//         [](CloudGameUser& record) { record.Pets = PetManager::Instance->GetBetterPetStr(record.Pets); });
#pragma once

#include <memory>
#include <string>

#include "cloud/CloudGameUser.h"
#include "engine/base/Life.h"
#include "engine/services/Routine.h"

class CloudSyncManager : public engine::Living {
public:
    // Null in a run that loads without the back end.
    static inline CloudSyncManager* Instance = nullptr;

    // A second one throws.
    CloudSyncManager();
    ~CloudSyncManager();

    using Merge = engine::Callback<void(CloudGameUser& record)>;
    // For a value whose rule is Customer, by its key in the cloud.
    static void AddCustomerSyncMethod(const std::string& cloudKey, Merge toClient, Merge toCloud);

    // Merges the profile into the record.
    static void SyncDataToCloud(CloudGameUser& record);
    // Merges the record into the profile, one value a frame, and then calls back. It waits until the player has entered
    // the game. A later call takes the place of one that is under way.
    void SyncDataToClient(const std::shared_ptr<CloudGameUser>& record, engine::Call callback);
    // Merges what tells of presents that another device has given.
    static void TakeGiven(const CloudGameUser& record);
    // The record takes the place of all values, whatever their rules are; of what each device keeps for itself only
    // where the record comes from this one.
    static void CoverWithServerData(const CloudGameUser& record, bool isOfThisDevice);

    // The player has given himself another name or head. The record's comes back to the device only when the new one
    // has been saved.
    static void NoteNewName();
    static void NoteNewHead();
    static void NoteSaved(const CloudGameUser& record);
    // The account is left: what came from there goes.
    static void ForgetName();

    // Whether the next merge finds out anew what the record has to hold under the key.
    static bool IsMerged(const std::string& cloudKey);

private:
    engine::RunningRoutine m_merging;
};
