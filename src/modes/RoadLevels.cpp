#include "modes/RoadLevels.h"

#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "play/GameLogic.h"
#include "profile/LocalUser.h"

namespace {

// "NormalStage007".
std::string NameOfStage(int stage) {
    const std::string number = std::to_string(stage);
    return "NormalStage" + std::string(number.size() < 3 ? 3 - number.size() : 0, '0') + number;
}

// Reports follow a stage until the player has won it once.
void Report(GA::Status status, const std::string& detail = "") {
    const int stage = GlobalVars::CurStageNum;
    if (GameEnviroment::Instance().EnableGA && LocalUser::Current.StageStars[static_cast<size_t>(stage - 1)] == 0)
        GA::LogStage(status, NameOfStage(stage), detail);
}

}  // namespace

void RoadLevels::OnLevelSetUp() {
    Report(GA::Status::Start);
}

void RoadLevels::OnLevelBegins() {
    if (GlobalVars::CurStageNum == 1) GlobalVars::InvokeStarterStep(StarterStep::Stage1Started);
    if (GlobalVars::CurStageNum == 2) GlobalVars::InvokeStarterStep(StarterStep::Stage2Started);
}

void RoadLevels::OnLevelWon() {
    Report(GA::Status::Complete, GameLogic::Singleton->RuntimeStatistics().useItemCount < 1 ? "UnUseItem" : "UseItem");
}
