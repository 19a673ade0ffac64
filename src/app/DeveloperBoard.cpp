/*
 * Wires the buttons and switches of the board to the game's global state. The constructor binds
 * each button and shows the present flags in the toggles; TakeSwitches later copies the toggles
 * back into the flags. The number field serves both the jump to a stage and the pay score.
 */
#include "app/DeveloperBoard.h"

#include "cloud/CloudLoginManager.h"
#include "core/BackEnd.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GlobalVars.h"
#include "core/TypeExtend.h"
#include "economy/HeartManager.h"
#include "economy/PaymentManager.h"
#include "economy/RewardFeatures.h"
#include "engine/scene/TextInput.h"
#include "engine/scene/Toggle.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "ui/UIMessageBox.h"
#include "ui/UIToolkits.h"

namespace {

constexpr const char* Source = "Debug";
struct Switch {
    const char* toggle;
    // A reference to the global flag, so TakeSwitches can write through the table although its
    // entries are const.
    bool& value;
};
const Switch Switches[] = {{"DeveloperCheck", GlobalVars::DeveloperMode},
                           {"JumpStageCheck", GlobalVars::AutoJumpStage},
                           {"FTUECheck", GlobalVars::UseFTUE}};

void AddCoins() {
    constexpr int Coins = 100;
    PaymentManager::GetInstance().AddCoins(Coins, Source, true);
    GA::LogEvent("GetFreeCoins:Debug", static_cast<float>(Coins));
}

void ClearCloud() {
    // Closes the question first, whether or not there is a cloud login to clear.
    UIWindow::ClosePopUp();
    if (CloudLoginManager::Instance == nullptr) return;
    CloudLoginManager::Instance->CurrentUser()->Clear([] { UIMessageBox::Show("删除成功!", true); }, {});
}

void AskToClearCloud() {
    UIMessageBox::ShowConfirm("删除远程进度?", true, UIWindow::ClosePopUp, ClearCloud, "取消", "删除");
    UIMessageBox::MustBeSeen();
}

}  // namespace

DeveloperBoard::DeveloperBoard(engine::Object board) : m_board(board) {
    const auto bind = [&](const char* button, auto action) {
        UIToolkits::AddChildComponentMouseClick(board, button, action);
    };
    constexpr int Hearts = 5, PetPoints = 100;
    bind("ClearBtn", [] { DB::DeleteAll(); });
    bind("RecoverHeartBtn", [] { HeartManager::AddHeart(Hearts, Source); });
    bind("JumpToBtn", [this] { JumpToStage(); });
    bind("ChangePayScoreBtn", [this] { LocalUser::Current.PayScore = static_cast<float>(Number()); });
    bind("AddCoinBtn", AddCoins);
    bind("ClearCloud", AskToClearCloud);
    bind("AddCPBtn", [] {
        RewardFeatures::Current().AddPetPoint(PetPoints, Source);
        AddCoins();
    });
    // A board may lack some of the toggles; those are skipped here and in TakeSwitches.
    for (const auto& [name, value] : Switches)
        if (const auto toggle = board.Get<engine::Toggle>(name)) toggle->SetQuietly(value);
}

void DeveloperBoard::TakeSwitches() const {
    for (const auto& [name, value] : Switches)
        if (const auto toggle = m_board.Get<engine::Toggle>(name)) value = toggle->IsOn();
}

// The text field must exist, unlike the toggles.
int DeveloperBoard::Number() const {
    return TypeExtend::ToInt(m_board.Get<engine::TextInput>("JumpToInput")->Text());
}

void DeveloperBoard::JumpToStage() const {
    LocalUser& user = LocalUser::Current;
    const int stage = Number();
    // Everything before the typed stage counts as finished: 20 gives 19 finished stages and 20 as
    // the newest open one.
    user.StageFTUEFinished = stage - 1;
    user.FinishedStageCount = stage - 1;
    user.StageAvailableCount = stage;
    // After the counts, so that pets and upload come when the new progress is already set.
    if (PetManager::Instance != nullptr) PetManager::Instance->UnlockNormalPet();
    BackEnd::Current().UploadUserData();
}
