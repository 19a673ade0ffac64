/*
 * Ties the general course of a level to the daily challenge, mostly by handing events on to
 * ChallengeCourse. As a level begins, the entry is used; during play, points go straight to
 * ChallengeRun; at the end, the outcome is booked and the result shown. ChallengeCourse::Instance
 * must exist before the first of these events.
 */
#include "modes/ChallengeLevels.h"

#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "map/MapOffers.h"
#include "modes/ChallengeCourse.h"
#include "play/ChallengeRun.h"
#include "rewards/DailyTasksManager.h"

int ChallengeLevels::FewerMoves() const {
    return GameEnviroment::Instance().ChallengeModeStepReduce;
}

std::string ChallengeLevels::Title() const {
    return engine::Localization::Get("UIChallengeRound",
                                     {std::to_string(ChallengeRun::Current().CurrChallengeProgress + 1)});
}

void ChallengeLevels::DressQuestion(engine::Object window) {
    window.Get<engine::Label>("LabelDes")->SetText(engine::Localization::Get("UIChallengeQuitAlert"));
    window.Get<engine::Sprite>("HeartIcon")->SetSprite("UISingle", "Item_Challenge");
}

void ChallengeLevels::OnLevelBegins() {
    ChallengeCourse::Instance->UseEntry();
    DailyTasksManager::CheckTask(DailyTask::PlayTournament2Times);
}

void ChallengeLevels::OnScoreRises(int points) {
    // Only the live score rises here. The course's own m_score follows with a win, which lets
    // PlayAgain drop these points.
    ChallengeRun::Current().CurrChallengeScore += points;
}

void ChallengeLevels::BookWin(const LevelResult& result) {
    ChallengeCourse::Instance->BookWin(result);
}
// The result isn't needed: the points are in the live score already.
void ChallengeLevels::BookLoss(const LevelResult&) {
    ChallengeCourse::Instance->BookLoss();
}

void ChallengeLevels::ShowResult(bool) {
    GameState::Instance->PopUpChallengeStageUI(true);
}

void ChallengeLevels::Leave(bool) {
    ChallengeCourse::Instance->End(ChallengeCourse::WayBack::Lobby);
}

void ChallengeLevels::OnScreenLeft() {
    MapOffers::PopActivite();
}
