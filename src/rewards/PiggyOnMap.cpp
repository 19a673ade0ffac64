#include "rewards/PiggyOnMap.h"

#include "leveldata/CapsConfig.h"
#include "rewards/PiggyManager.h"
#include "rewards/UIPiggyBreak.h"
#include "rewards/UIPiggyInfo.h"
#include "ui/SideBoard.h"
#include "ui/UIWindowManager.h"

namespace {

// Brought up to date; null while there is no bank to be seen.
PiggyManager* Shown() {
    PiggyManager* piggy = PiggyManager::Instance;
    if (piggy != nullptr) piggy->IsCanOpenPiggy();
    return piggy != nullptr && piggy->IsPiggyOpen() ? piggy : nullptr;
}

}  // namespace

PiggyOnMap::PiggyOnMap() {
    Take();
    SideBoard& board = SideBoard::Of("PiggyBoard");
    board.IsShown = Tied([] { return Shown() != nullptr; });
    board.IsCollectable = Tied([] { return PiggyManager::Instance->IsPiggyFull(); });
    board.TakeNews = Tied([] { return std::exchange(PiggyManager::Instance->IsCoinAdd, false); });
    // The time stands in the place of the coins.
    board.Text = Tied(
        [] { return PiggyManager::Instance->IsPiggyFull() ? std::string() : PiggyManager::Instance->GetCoinText(); });
    board.TimeLeft = Tied([] { return PiggyManager::Instance->GetCountDown(); });
    board.DaysAsHours = PiggyManager::DaysAsHours;
    board.OnTap = Tied([] { UIWindowManager::Singleton->GetUIWindow<UIPiggyInfo>()->PopUp(false); });
}

bool PiggyOnMap::IsPiggyOpen() const {
    return Shown() != nullptr;
}
int PiggyOnMap::FreeOpenLevel() const {
    const PiggyData* row = CapsConfig::Instance->PiggyConfigMap.TryGet(PiggyType::Free);
    return row == nullptr ? 0 : row->openLevel;
}
bool PiggyOnMap::IsFreeAndFull() const {
    const PiggyManager* piggy = Shown();
    return piggy != nullptr && piggy->IsFree() && piggy->IsPiggyFull();
}
void PiggyOnMap::ShowBreak() {
    UIWindowManager::Singleton->GetUIWindow<UIPiggyBreak>()->PopUp(false);
}
