// Merges the player's profile on the device with his record in the cloud, value by value, in the order in which the
// profile declares them. Each value says how (core/CloudRule.h); what only its owner can merge, the owner registers:
//
//     CloudSyncManager::Instance->AddCustomerSyncMethod(
//         "Pets", Tied([this](CloudGameUser& record) { LoadServerPets(record.Pets); }),
//         Tied([this](CloudGameUser& record) { record.Pets = GetBetterPetStr(record.Pets); }));
#pragma once

#include <string>

#include "cloud/CloudGameUser.h"
#include "engine/base/Life.h"
#include "engine/base/OrderedMap.h"

class CloudSyncManager : public engine::Living {
public:
    // Null in a run that loads without the back end.
    static inline CloudSyncManager* Instance = nullptr;

    // A second one throws.
    CloudSyncManager();
    ~CloudSyncManager();

    using Merge = engine::Callback<void(CloudGameUser& record)>;
    // For a value whose rule is Customer, by its key in the cloud. A key that has its merges already throws.
    void AddCustomerSyncMethod(const std::string& cloudKey, Merge toClient, Merge toCloud);

    // Merges the profile into the record.
    void SyncDataToCloud() {}
    // Merges the record into the profile, one value a frame, and then calls back.
    void SyncDataToClient(engine::Call callback);
    // The record takes the place of all values, whatever their rules.
    void CoverWithServerData() {}

private:
    struct Merges {
        Merge toClient, toCloud;
    };
    engine::OrderedMap<std::string, Merges> m_merges;
};
