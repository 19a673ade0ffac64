/*
 * Keeps the tutorials read from configuration, holds at most one as current, and shows its items
 * when windows open or close or the player arrives at a stage. The text goes through Take, first
 * from a background read and later from a direct one, and loadingProgress decides which result
 * counts. LoadStageFtue picks the current tutorial, HasFtue says whether it is due, and the window
 * events ask that before they show anything. Which stages are over is kept in DB for each type,
 * apart from the finished flag of the loaded objects.
 */
#include "tutorial/FtueManager.h"

#include "core/BackEnd.h"
#include "core/ConfigRecord.h"
#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "map/MapController.h"
#include "profile/LocalUser.h"
#include "tutorial/UIFTUENew.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr const char* Text = "Ftue";
constexpr const char* MaskWindow = "UIFTUEMask";

std::string KeyOf(FtueType type) {
    // The type's number is part of the stored key, so renumbering FtueType would make it read
    // another type's record.
    return "FtueType_" + std::to_string(static_cast<int>(type));
}

template <typename Condition>
FtueProgress::Items Select(const FtueProgress::Items& items, const Condition& condition) {
    FtueProgress::Items selected;
    std::ranges::copy_if(items, std::back_inserter(selected), condition);
    return selected;
}

UIFTUENew& NewWindow() {
    return *UIWindowManager::Singleton->GetUIWindow<UIFTUENew>();
}

void ShowMask(bool isShown) {
    UIWindow* mask = UIWindowManager::Singleton->CreateWindow(MaskWindow, UIAnchor::Center, false);
    if (isShown)
        mask->ShowWindow();
    else
        mask->HideWindow(false);
}

}  // namespace

FtueProgress::Items FtueProgress::GetGameFtue(int step) const {
    return Select(ftueItems, [step](const FtueItem& item) { return item.moveStep == step; });
}

FtueProgress::Items FtueProgress::GetWindowFtue(const std::string& window, int action) const {
    return Select(ftueItems,
                  [&](const FtueItem& item) { return item.triggerWindow == window && item.windowAction == action; });
}

FtueProgress::Items FtueProgress::GetArrivedFtue() const {
    const int newest = LocalUser::Current.StageAvailableCount;
    return Select(ftueItems, [newest](const FtueItem& item) { return item.arrivedStage == newest; });
}

bool FtueProgress::IsEndFtue(const FtueItem& item) const {
    // Items are compared by their written form, so a copy is recognised too, and two items with
    // equal content count as the same. The check for empty must come first, as back() needs an
    // element.
    return !ftueItems.empty() && engine::WriteRecord(ftueItems.back()) == engine::WriteRecord(item);
}

// Where the downloads are already finished at this point, the first read covers them and Update
// asks for no second one.
FtueManager::FtueManager() : m_hasDownloads(GlobalVars::DownloadConfigFinished) {
    UIWindowManager& windows = *UIWindowManager::Singleton;
    windows.WindowComes.Add(Tied([this](const std::string& window) { OnWindowComes(window); }));
    windows.WindowShown.Add(Tied([this](const std::string& window) { OnWindowShown(window); }));
    windows.WindowHidden.Add(Tied([this](const std::string& window) { OnWindowHidden(window); }));
    InitFtue();
}

bool FtueManager::InitFtue() {
    const ConfigOperator config(Text);
    if (loadingProgress == LoadingProgress::Start) {
        // Set before the read starts, so that its callback finds this state and a repeated call
        // doesn't start another read.
        loadingProgress = LoadingProgress::Loading;
        ReadAsyncAs<FtueMap>(config, Tied([this](std::optional<FtueMap> map) {
                                 // A newer text may have come meanwhile.
                                 if (loadingProgress == LoadingProgress::Loading)
                                     Take(std::move(map).value_or(FtueMap()));
                             }));
        return true;
    }
    if (loadingProgress != LoadingProgress::NeedReload) return false;
    FtueMap map;
    engine::Guard("configured tutorials", [&] { map = ReadAs<FtueMap>(config).value_or(FtueMap()); });
    // Take leaves the state at Finished, so a background result that arrives after this is dropped
    // by its own check.
    Take(std::move(map));
    return true;
}

void FtueManager::Take(FtueMap map) {
    // Entries without a tutorial must go before the loop, which dereferences each one.
    std::erase_if(map, [](const auto& entry) { return entry.second == nullptr; });
    for (auto& [name, tutorial] : map) {
        // What has been seen doesn't come again with its new text, nor what is seen now.
        const auto old = m_map.find(name);
        const bool isKnown = old != m_map.end() && (old->second->finished || old->second == CurrentFtue);
        // The old object itself is kept, not a copy, so the map and CurrentFtue go on sharing one
        // finished flag.
        if (isKnown) tutorial = old->second;
        // With 12 as the newest stage, a tutorial for stage 11 is over, while one for stage 12 can
        // still come.
        if (tutorial->triggerStage < LocalUser::Current.StageAvailableCount) tutorial->finished = true;
    }
    // Tutorials that the new text lacks leave the map here; a current one lives on through
    // CurrentFtue.
    m_map = std::move(map);
    loadingProgress = LoadingProgress::Finished;
}

std::shared_ptr<FtueProgress> FtueManager::GetFtueData(int stage, FtueType type) const {
    // Stage 12 and a type with the number 1 give the key "12_1".
    const auto found = m_map.find(std::to_string(stage) + "_" + std::to_string(static_cast<int>(type)));
    return found != m_map.end() ? found->second : nullptr;
}

void FtueManager::LoadStageFtue(FtueType type) {
    const int stage = GlobalVars::CurStageNum;
    // In this mode the tutorial is taken afresh each time, whatever has been finished before.
    if (GlobalVars::UseFTUE) {
        CurrentFtue = GetFtueData(stage, type);
        return;
    }
    if (!CurrentIs(type) || CurrentFtue->finished) CurrentFtue = GetFtueData(stage, type);
    // The record is the highest stage counted as over: with 5 recorded, a tutorial for stage 5 is
    // released and one for stage 6 stays.
    if (CurrentFtue != nullptr && GetFtueFinishedStage(type) >= CurrentFtue->triggerStage) ClearFtue();
}

bool FtueManager::HasFtue() const {
    if (CurrentFtue == nullptr) return false;
    if (GlobalVars::UseFTUE) return true;
    if (CurrentFtue->finished) return false;
    // A tutorial with checkNet waits for a successful login, except in offline mode. As this is
    // asked anew each time, it can become due later.
    return !CurrentFtue->checkNet || GameEnviroment::Instance().OffLineMode ||
           BackEnd::Current().CurrLoginState() == KiiLoginState::LoginSuccess;
}

int FtueManager::GetFtueFinishedStage(FtueType type) {
    return GlobalVars::UseFTUE ? 0 : DB::GetInt(KeyOf(type));
}
void FtueManager::SetFtueFinishedStage(FtueType type, int stage) {
    DB::SetInt(KeyOf(type), stage);
}

void FtueManager::FinishedFtue() {
    if (CurrentFtue == nullptr) return;
    // The flag makes HasFtue false at once, outside UseFTUE, although the tutorial stays held; the
    // stored stage keeps it from being loaded again.
    CurrentFtue->finished = true;
    SetFtueFinishedStage(CurrentFtue->ftueType, CurrentFtue->triggerStage);
}

void FtueManager::FollowProgress() {
    if (UIWindowManager::Singleton->IsVisible<UIFTUENew>()) {
        // Must come before the loop below: it writes the tutorial's own stage under one of the
        // same keys, and would otherwise replace the followed progress.
        FinishedFtue();
        NewWindow().EndFTUE();
    }
    for (const FtueType type : {FtueType::Game, FtueType::Map})
        SetFtueFinishedStage(type, LocalUser::Current.FinishedStageCount);
    ClearFtue();
}

bool FtueManager::Show(const FtueProgress::Items& items, engine::Call whenOver) {
    if (items.empty()) return false;
    // The window gets its items before it is shown. An empty list never reaches it, and whenOver
    // is then not called.
    NewWindow().LoadFtueData(items);
    NewWindow().ShowFTUE(std::move(whenOver));
    return true;
}

void FtueManager::ShowArrival() const {
    if (!HasFtue()) return;
    const FtueProgress::Items items = CurrentFtue->GetArrivedFtue();
    if (items.empty()) return;
    // Copied out now, because the call runs after the items here are gone. The map may be gone by
    // then too, so it is looked up and checked inside the call.
    const bool opensStage = items.back().camMoveBackOpenStage;
    Show(items, engine::Free([opensStage] {
             if (opensStage && MapController::Instance != nullptr)
                 MapController::Instance->ClickStage(LocalUser::Current.StageAvailableCount);
         }));
}

void FtueManager::OnWindowComes(const std::string& window) const {
    // The mask goes up as soon as the window comes, and down again through the callback set in
    // OnWindowShown or when the window hides.
    if (HasFtue() && CurrentFtue->HasPopWindowFtue(window)) ShowMask(true);
}

void FtueManager::OnWindowShown(const std::string& window) const {
    // Action 0 selects the items for an opened window, action 1 those for a closed one. The
    // callback is set only if something was shown.
    if (!HasFtue() || !Show(CurrentFtue->GetWindowFtue(window, 0))) return;
    NewWindow().SetShowWindowCallback(engine::Free([] { ShowMask(false); }));
}

void FtueManager::OnWindowHidden(const std::string& window) const {
    if (!HasFtue()) return;
    // A window that closes early takes along what was to be said in it.
    if (CurrentFtue->HasPopWindowFtue(window)) {
        ShowMask(false);
        // Given up before the Show below, which would otherwise have its new items ended. Where
        // closing has items of its own, they take over and nothing is given up.
        if (!CurrentFtue->HasCloseWindowFtue(window)) NewWindow().GiveUp();
    }
    Show(CurrentFtue->GetWindowFtue(window, 1));
}

void FtueManager::Update() {
    if (Instance == nullptr) return;
    // The exchange runs only once the downloads are finished. It returns the old value, so the
    // reload is asked for a single time, and the next line carries it out in the same frame.
    if (GlobalVars::DownloadConfigFinished && !std::exchange(Instance->m_hasDownloads, true)) SetNeedReload();
    if (IsNeedReload()) Instance->InitFtue();
    // Looks for an existing window only, so that a frame without tutorials doesn't ask for a new
    // one.
    if (UIFTUENew* window = UIWindowManager::Singleton->GetUIWindowIfExist<UIFTUENew>())
        if (!window->FtueUpdate()) ShowMask(false);
}
