// The tutorials that the text "Ftue" describes: which one is held now, whether it is due, and which are over. A title
// wakes them with BaseManager::Create<FtueManager>(); without that nothing of them is ever asked for.
#pragma once

#include <map>
#include <memory>

#include "core/BaseManager.h"
#include "tutorial/FtueProgress.h"

class FtueManager : public Manager<FtueManager> {
public:
    enum class LoadingProgress : int { Start, NeedReload, Loading, Finished };

    FtueManager();

    // Reads the text: in the background at first, later at once. False where there is nothing to read anew.
    bool InitFtue();
    static void SetNeedReload() { Instance->loadingProgress = LoadingProgress::NeedReload; }
    static bool IsNeedReload() { return Instance->loadingProgress == LoadingProgress::NeedReload; }
    static bool IsLoadingFinished() {
        return Instance != nullptr && Instance->loadingProgress == LoadingProgress::Finished;
    }

    // Holds the tutorial of the current stage, unless one of that type is still under way.
    void LoadStageFtue(FtueType type);
    // The held one is due.
    bool HasFtue() const;
    bool CurrentIs(FtueType type) const { return CurrentFtue != nullptr && CurrentFtue->ftueType == type; }
    std::shared_ptr<FtueProgress> GetFtueData(int stage, FtueType type) const;
    bool StageHasFtueData(int stage, FtueType type) const { return GetFtueData(stage, type) != nullptr; }
    static int GetFtueFinishedStage(FtueType type);
    static void SetFtueFinishedStage(FtueType type, int stage);
    void FinishedFtue();
    void ClearFtue() { CurrentFtue = nullptr; }
    // The player's progress is that of another device: nothing of what is over there comes again.
    void FollowProgress();

    // Shows the items where there are any. False where there are none.
    static bool Show(const FtueProgress::Items& items, engine::Call whenOver = {});
    // On the map, what belongs to the arrival at the newest stage.
    void ShowArrival() const;

    // Once a frame, also while no window of theirs is seen.
    static void Update();

    std::shared_ptr<FtueProgress> CurrentFtue;

private:
    using FtueMap = std::map<std::string, std::shared_ptr<FtueProgress>>;

    void Take(FtueMap map);
    void OnWindowComes(const std::string& window) const;
    void OnWindowShown(const std::string& window) const;
    void OnWindowHidden(const std::string& window) const;

    LoadingProgress loadingProgress = LoadingProgress::Start;
    FtueMap m_map;
    bool m_hasDownloads;
};
