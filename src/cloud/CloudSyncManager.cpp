#include "cloud/CloudSyncManager.h"

#include "engine/base/Errors.h"

CloudSyncManager::CloudSyncManager() {
    if (Instance != nullptr) throw engine::Error("there is a merge of the profile already");
    Instance = this;
}

CloudSyncManager::~CloudSyncManager() {
    Instance = nullptr;
}

void CloudSyncManager::AddCustomerSyncMethod(const std::string& cloudKey, Merge toClient, Merge toCloud) {
    if (m_merges.TryGet(cloudKey) != nullptr) throw engine::Error("two owners merge " + cloudKey);
    m_merges.Add(cloudKey, {std::move(toClient), std::move(toCloud)});
}

void CloudSyncManager::SyncDataToClient(engine::Call callback) {
    if (callback) callback();
}
