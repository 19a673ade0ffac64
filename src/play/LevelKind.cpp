#include "play/LevelKind.h"

#include <algorithm>
#include <vector>

#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "core/ScreenFlow.h"
#include "core/StringHelper.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "leveldata/MapAreas.h"
#include "leveldata/StageData.h"

namespace {

std::vector<LevelKind*>& Kinds() {
    static std::vector<LevelKind*> kinds;
    return kinds;
}

LevelKind* s_current = nullptr;

// What was loaded last, and for whom: the numbers of two kinds mean different levels.
struct {
    std::weak_ptr<StageData> level;
    const LevelKind* kind = nullptr;
    int number = 0;
} s_loaded;

}  // namespace

LevelKind::LevelKind(std::string name, Numbers numbers) : m_name(std::move(name)), m_numbers(numbers) {
    Kinds().push_back(this);
}

LevelKind::~LevelKind() {
    std::erase(Kinds(), this);
    if (s_current == this) s_current = nullptr;
    if (s_loaded.kind == this) s_loaded = {};
}

LevelKind& LevelKind::Current() {
    return s_current != nullptr ? *s_current : Road();
}

LevelKind& LevelKind::Of(std::string_view name) {
    const auto kind = std::ranges::find(Kinds(), name, &LevelKind::Name);
    return kind != Kinds().end() ? **kind : Plain();
}

LevelKind& LevelKind::Plain() {
    static LevelKind plain("Plain", Numbers::OfRoad);
    return plain;
}

void LevelKind::Choose(int number) {
    s_current = this;
    SetNumber(number);
    SettleStanding();
}

void LevelKind::SettleStanding() {
    const PlayerFacts& player = PlayerFacts::Current();
    if (!IsStage() || Number() != player.StageAvailableCount())
        m_standing = Standing::Passed;
    else
        m_standing = Number() > player.FinishedStageCount() ? Standing::New : Standing::Reached;
}

void LevelKind::ChooseLoaded(std::shared_ptr<StageData> level) {
    Plain().Choose(0);
    Plain().Take(std::move(level));
}

void LevelKind::Take(std::shared_ptr<StageData> level) const {
    GlobalVars::CurStageData = std::move(level);
    s_loaded = {GlobalVars::CurStageData, this, Number()};
}

int LevelKind::Number() const {
    return m_numbers == Numbers::OfRoad ? GlobalVars::CurStageNum : m_number;
}
void LevelKind::SetNumber(int number) {
    (m_numbers == Numbers::OfRoad ? GlobalVars::CurStageNum : m_number) = number;
}

bool LevelKind::IsLoaded() const {
    const std::shared_ptr<StageData>& level = GlobalVars::CurStageData;
    return level != nullptr && level == s_loaded.level.lock() && s_loaded.kind == this && s_loaded.number == Number();
}

void LevelKind::Load() {
    SettleStanding();
    if (IsLoaded()) return;
    Take(StageData::CreateStageData());
    engine::Guard("level " + std::to_string(Number()) + " of " + m_name, [this] { Read(*GlobalVars::CurStageData); });
}

void LevelKind::Read(StageData& level) const {
    level.LoadStageData(Number(), false);
}

std::string LevelKind::Title() const {
    const bool isChinese = GameEnviroment::Instance().CurLanguage == Language::Chinese;
    return engine::Localization::Get("UILevel",
                                     {isChinese ? StringHelper::GetChineseNumber(Number()) : std::to_string(Number())});
}

const char* LevelKind::TitleBoard() const {
    return IsHard() ? "title-difficult" : "BoardTitleLevel";
}
std::string LevelKind::Background() const {
    return MapAreas::Background();
}

void LevelKind::ShowResult(bool isLost) {
    GameState::Instance->PopUpRetryUI(isLost);
}

void LevelKind::Leave(bool withCover) {
    if (withCover)
        ScreenFlow::Current().GotoMap();
    else
        ScreenFlow::Current().BackToMap();
}
