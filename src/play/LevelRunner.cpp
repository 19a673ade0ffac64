/*
 * Steps the game's controller without a screen. The constructor loads the settings before it makes
 * the view and the controller, then registers as listener. Begin sets up a seeded level, Frame
 * moves the clock, the level and the timers on by one step, and RunToRest repeats that until the
 * board rests or the level ends. Swap tests a move, makes it and runs to rest. Pop-ups and
 * listener calls fill the outcome and the events meanwhile.
 */
#include "play/LevelRunner.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/ResourceManager.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "play/StartBoosters.h"

namespace {

// Five minutes at 60 frames a second, 18000 frames; at 30 frames a second the same count lasts ten
// minutes.
constexpr int MostFrames = 5 * 60 * 60;

// The controller needs the settings and tables when it is made.
void LoadSettings(const std::filesystem::path& assets) {
    GameEnviroment::LoadTitle(assets, "Dunmarra");
    GameEnviroment::Instance().EnableAsyncOperation = false;
    ResourceManager::AddTextFolders(assets);
    CapsConfig::Instance.reset();
    CapsConfig::Create();
    CapsConfig::LoadBigGridsData();
    CapsConfig::LoadItems();
}

// Called from the initializer list, so that the settings are there before Logic, the next member,
// is constructed.
std::unique_ptr<LevelView> ViewOfGame(const std::filesystem::path& assets, const LevelRunner::MakeView& makeView) {
    LoadSettings(assets);
    return makeView ? makeView() : std::make_unique<SilentLevelView>(AnimationLengths(assets));
}

}  // namespace

LevelRunner::LevelRunner(const std::filesystem::path& assets, const MakeView& makeView)
    : m_view(ViewOfGame(assets, makeView)), Logic(*m_view) {
    Timer::Reset();
    engine::Time::Reset();
    Logic.AddListener(this);
}

LevelRunner::~LevelRunner() {
    engine::Resources::RemoveFolders();
    CapsConfig::Instance.reset();
    GlobalVars::CurStageData.reset();
}

void LevelRunner::Start(std::shared_ptr<StageData> level, int seed) {
    Begin(std::move(level), seed);
    RunToRest();
}

void LevelRunner::Begin(std::shared_ptr<StageData> level, int seed) {
    if (Logic.m_bAvailable) Logic.ClearGame();
    if (seed == 0) seed = 1;
    engine::Random::SetSeed(seed);
    Logic.Boosters->SeedBoosters(seed);
    GlobalVars::SetCurAppFlow(TAppFlow::GameMode_Normal);
    LevelKind::ChooseLoaded(std::move(level));
    // Outcome and events are cleared before Init, so what the listener hears during the set-up
    // counts for the new level.
    m_outcome = Outcome::Running;
    m_events = {};
    Logic.Init(seed);
    Logic.PlayStartEffect();
}

void LevelRunner::Frame() {
    engine::Time::Advance(m_frameTime);
    m_playedTime += m_frameTime;
    Logic.Update();
    Timer::Advance(engine::Time::FrameTime());
    Timer::Update();
}

bool LevelRunner::RunToRest() {
    for (int frame = 0; frame < MostFrames; ++frame) {
        if (m_outcome != Outcome::Running || Logic.IsAtRest()) return true;
        m_events.Shuffled |= Logic.GetCurSpecialEffect() == TSpecialEffect::EResortEffect;
        Frame();
    }
    return false;
}

bool LevelRunner::Swap(Position from, Position to) {
    const auto canMove = [this](Position cell) { return cell.IsOnBoard() && Logic.m_blockArea.IsPickable(cell); };
    if (m_outcome != Outcome::Running || !Logic.IsMoveAble() || !canMove(from) || !canMove(to)) return false;
    // A squared distance of 1 is a straight neighbour; a diagonal one gives 1 + 1 = 2.
    if (Position::GetSqrtDistance(from, to) != 1) return false;
    for (const TDirection direction : StraightDirections)
        if (BoardGeometry::GoTo(from, direction) == to && Logic.m_blockArea.HasRopes(from.x, from.y, direction))
            return false;
    // Cleared after the tests, so a refused swap keeps the events of the last one.
    m_events = {};
    Logic.MoveSelected(from, to);
    if (!RunToRest()) throw engine::Error("the board does not come to rest");
    return true;
}

bool LevelRunner::SwapByHint() {
    const std::optional<BoardMove> move = Logic.HelpMove();
    return move && Swap(move->from, move->to);
}

bool LevelRunner::GoOn(int steps) {
    if (m_outcome != Outcome::Lost || Logic.GetFailReason() == TGameFailReason::CanNotRestore) return false;
    // Set before the call, so that an outcome reported from within GoOn is not overwritten.
    m_outcome = Outcome::Running;
    Logic.GoOn(steps);
    return true;
}

int LevelRunner::MovesLeft() const {
    return m_outcome == Outcome::Won ? Logic.m_passStageLeftStep : Logic.PlayingStageData.StepLimit;
}
