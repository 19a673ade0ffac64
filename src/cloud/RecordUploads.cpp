#include "cloud/RecordUploads.h"

#include <algorithm>

#include "cloud/CloudLog.h"
#include "cloud/CloudSyncManager.h"
#include "core/DB.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"

void RecordUploads::Add(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess, engine::Call onError,
                        bool readsFirst) {
    m_waiting.push_back({user, std::move(onSuccess), std::move(onError), readsFirst});
    if (!IsRunning()) SendWaiting();
}

void RecordUploads::GiveUp() {
    EndCalls();
    m_isUnsent = false;
    std::ranges::move(std::exchange(m_waiting, {}), std::back_inserter(m_underWay));
    Tell(false);
}

void RecordUploads::SendWaiting() {
    if (m_waiting.empty()) return;
    m_underWay = std::exchange(m_waiting, {});
    m_sendings = 0;
    std::ranges::any_of(m_underWay, &Upload::ReadsFirst) ? ReadAndSend() : MergeAndSend();
}

void RecordUploads::ReadAndSend() {
    const std::shared_ptr<CloudGameUser> user = m_underWay.front().User;
    user->Reread(CloudSyncManager::IsMerged, Tied([this, user](CloudUser*, const CloudRequestState& read) {
                     if (read.ResponseCode == CloudRequestState::Unknown) return m_refused();
                     if (!read.ResponseSuccess) return TryLater();
                     CloudSyncManager::TakeGiven(*user);
                     MergeAndSend();
                 }));
}

void RecordUploads::MergeAndSend() {
    ++m_sendings;
    CloudGameUser& user = *m_underWay.front().User;
    const bool isSent = engine::Guard("upload of the player's record", [&] {
        CloudSyncManager::SyncDataToCloud(user);
        m_merged();
        user.Save(Tied([this](CloudUser*, const CloudRequestState& state) { EndSending(state); }));
    });
    if (!isSent) Tell(false);
}

void RecordUploads::EndSending(const CloudRequestState& state) {
    constexpr int MostSendings = 5;
    const std::shared_ptr<CloudGameUser> user = m_underWay.front().User;
    if (state.ResponseCode == CloudRequestState::Outdated && m_sendings < MostSendings) return ReadAndSend();
    // That is no lost network, and will fail again.
    const bool isRefused = state.ResponseCode >= 400 && state.ResponseCode < 500;
    if (isRefused)
        CloudLog::LogError("the back end refuses the player's record: " + std::to_string(state.ResponseCode));
    if (state.ResponseCode == CloudRequestState::Unknown) return m_refused();
    if (!state.ResponseSuccess) return isRefused ? Tell(false) : TryLater();
    CloudLog::Log("[kiicloud]upload user data to server complete!");
    CloudSyncManager::NoteSaved(*user);
    DB::ClearCoreResourceChange();
    m_isUnsent = false;
    Tell(true);
}

// The network may come back any time, and the player's other devices wait for what he has won.
void RecordUploads::TryLater() {
    constexpr double Pause = 30;
    if (!std::exchange(m_isUnsent, true))
        Timer::AddDelayFunc(Pause, Tied([this, user = m_underWay.front().User] {
                                if (std::exchange(m_isUnsent, false)) Add(user, {}, {});
                            }));
    Tell(false);
}

void RecordUploads::Tell(bool isSaved) {
    const std::vector<Upload> ended = std::exchange(m_underWay, {});
    SendWaiting();
    for (const Upload& upload : ended) engine::Guard("upload", isSaved ? upload.OnSuccess : upload.OnError);
}
