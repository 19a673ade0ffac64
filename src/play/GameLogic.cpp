/*
 * Builds the level controller with its parts, sets levels up and takes them down, and passes some
 * questions on to the part that knows the answer. Init needs a level in GlobalVars::CurStageData.
 * It goes through InitRes, which settles the tutorial and the place of the board, and then
 * InitLogic, which makes the board and starts the counts; bHaveFtue carries the tutorial decision
 * from one to the other. ClearGame takes the level down, and the same controller can then be given
 * the next one.
 */
#include "play/GameLogic.h"

#include "board/GameUitil.h"
#include "core/DB.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GameState.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/PlayerFacts.h"
#include "core/PurchaseFacts.h"
#include "core/Timer.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "leveldata/CapsConfig.h"
#include "obstacles/BoardEffects.h"
#include "obstacles/BoardShuffle.h"
#include "obstacles/EatEffects.h"
#include "obstacles/SpecialBlocks.h"
#include "obstacles/TimeBombTurns.h"
#include "obstacles/VirusTurns.h"
#include "play/AimedItems.h"
#include "play/BoardTouches.h"
#include "play/DeveloperChecks.h"
#include "play/EndBonus.h"
#include "play/LevelClock.h"
#include "play/LevelScore.h"
#include "play/LevelSetUp.h"
#include "play/MoveHints.h"
#include "play/PieceSwap.h"
#include "play/PlayerSkill.h"
#include "play/StartBoosters.h"

namespace {

// The first level is reported once an install.
const std::string RegistrationKey = LogOut::Keeps("Track_Registation");

}  // namespace

// Members are made in the order the header declares them: PlayingStageData refers into
// m_blockArea, so the board has to come first. m_player, m_gate and m_editor are declared after
// the parts and do not exist yet when they are passed here, so the constructor of a part must not
// call through them.
GameLogic::GameLogic(LevelView& view)
    : m_view(view),
      m_clock(std::make_unique<LevelClock>()),
      m_blockArea(*this, view),
      PlayingStageData(*m_blockArea.PlayingStageData),
      Boosters(std::make_unique<StartBoosters>(*this, m_player)),
      Touches(std::make_unique<BoardTouches>(*this, m_gate, m_editor)),
      Swap(std::make_unique<PieceSwap>(m_blockArea, *m_clock)),
      Items(std::make_unique<AimedItems>(*this)),
      Hints(std::make_unique<MoveHints>(m_blockArea, view, *m_clock)),
      Skill(std::make_unique<PlayerSkill>(m_blockArea, m_player)),
      Effects(std::make_unique<BoardEffects>(*this)),
      Shuffle(std::make_unique<BoardShuffle>(*this)),
      TimeBombs(std::make_unique<TimeBombTurns>(*this)),
      Viruses(std::make_unique<VirusTurns>(*this)),
      Score(std::make_unique<LevelScore>(*this, m_player)),
      Bonus(std::make_unique<EndBonus>(*this, m_player)),
      Checks(std::make_unique<DeveloperChecks>(m_blockArea, *m_clock)),
      m_eatEffects(std::make_unique<EatEffects>(*this)) {
    // A throw here skips the destructor, so the controller that exists keeps its Singleton and the
    // level number stays as it was.
    if (Singleton != nullptr) throw engine::Error("there is a level controller already");
    Singleton = this;
    SpecialBlocks::Register();
}

GameLogic::~GameLogic() {
    // The number is static and outlives the controller, so a call made by OfThisLevel that a
    // window still holds finds another number and does nothing.
    ++s_levelNumber;
    Singleton = nullptr;
}

void GameLogic::SetScreen(int width, int height, int pixelHeight) {
    m_screenWidth = width;
    m_screenHeight = height;
    m_screenPixelHeight = pixelHeight;
}

Position GameLogic::ToReference(engine::Vector2 pixel) const {
    const int x = static_cast<int>(pixel.x), y = static_cast<int>(pixel.y);
    // Both axes use the same factor, and y is turned round to count from the bottom. With a height
    // of 1136 on 2272 device pixels, the pixel (400, 272) becomes (200, 1000). Multiplying comes
    // first because these are whole numbers: 1136 / 2272 alone would be 0.
    return {m_screenHeight * x / m_screenPixelHeight, m_screenHeight * (m_screenPixelHeight - y) / m_screenPixelHeight};
}

LevelHead& GameLogic::Head() const {
    return LevelKind::Current().IsOfRun() ? *m_gameChallengeHeadUI : *m_gameHeadUI;
}

const StageData* GameLogic::LoadedLevel() const {
    return GlobalVars::CurStageData.get();
}

StatisticsData* GameLogic::Statistics() {
    return LevelKind::Current().CountsForPlayer() ? PlayerFacts::Current().Statistics() : nullptr;
}

// For code that can't go on without a level: it throws where LoadedLevel would answer null.
StageData& GameLogic::CurStageData() {
    if (GlobalVars::CurStageData == nullptr) throw engine::Error("no level is loaded");
    return *GlobalVars::CurStageData;
}

int GameLogic::FindColorCollectIndex(TBlockColor color) const {
    return GameUitil::FindCollectSlot(PlayingStageData, color);
}

int GameLogic::GetProgress() const {
    return Score->GetProgress();
}

std::optional<BoardMove> GameLogic::HelpMove() const {
    return Hints->HelpMove();
}

void GameLogic::ClearHelpPoint() {
    Hints->ClearHelpPoint();
}

void GameLogic::Init(int seed) {
    if (PlayerFacts::Current().StageAvailableCount() == 1 && DB::GetInt(RegistrationKey) == 0) {
        // Set before the event is sent, so that a later Init finds the key and doesn't report
        // again.
        DB::SetInt(RegistrationKey, 1);
        GA::LogEvent("fb_mobile_complete_registration", {{"fb_registration_method", "GameLogic.Init"}});
    }
    m_bAvailable = true;
    // Comes before InitRes, which ends in ChangeFlow and there notes Now() as the start of the
    // flow state.
    m_clock->Restart();
    InitRes();
    InitLogic(seed);
}

void GameLogic::InitRes() {
    const StageData& level = CurStageData();
    m_gate->Forget();
    // The tutorial is loaded only if the level needs one, and a level whose tutorial fails to load
    // is played as one without.
    bHaveFtue = CheckNeedFTUE() && m_gate->LoadTutorial(GlobalVars::CurStageNum);
    m_bStopFTUE = !bHaveFtue;

    // The board is centred on the cells that exist.
    FitBounds(level);
    MeasureBounds();
    // Half of the free width goes to the left, less the columns that are skipped. If cells are 70
    // wide and 7 columns are used from column 1 on, a width of 640 gives (640 - 490) / 2 - 70 = 5,
    // so column 1 starts at 75 and 75 stay free on the right.
    gameAreaX = (m_screenWidth - BLOCKWIDTH * BlockAreaWidth) * 0.5f - BLOCKWIDTH * BlockXStart;
    gameAreaY = (m_screenHeight - BLOCKHEIGHT * BlockAreaHeight) * 0.5f + baseGameAreaY - BLOCKHEIGHT * BlockYStart -
                BLOCKHEIGHT * 0.5f - 2;
    // Tutorials and developers get the whole grid. This has to follow the placing above, or the
    // board would be centred on empty cells too.
    if (bHaveFtue || GlobalVars::DeveloperMode) {
        BlockXStart = BlockYStart = 0;
        BlockXEnd = BlockCountX - 1;
        BlockYEnd = BlockCountY - 1;
        MeasureBounds();
    }
    engine::Log::Info("BlockAreaWidth:" + std::to_string(BlockAreaWidth) +
                      " BlockAreaHeight:" + std::to_string(BlockAreaHeight) +
                      " screen width:" + std::to_string(m_screenWidth * m_screenPixelHeight / m_screenHeight) +
                      " screen height:" + std::to_string(m_screenPixelHeight));

    m_view.OnLevelLoaded();
    ChangeFlow(TGameFlow::EGameState_UnStart);
}

void GameLogic::InitLogic(int seed) {
    m_view.PlayMusic();
    OpenPlaneBomb = GameEnviroment::Instance().OpenPlaneBomb;
    m_lastFlashBlockTime = 0;
    Tell(&LevelListener::OnLevelSetUp);
    LevelSetUp(CurStageData(), m_blockArea, m_view).MakeBoard(seed);

    Head().Reset();
    m_gate->Reset();
    if (!bHaveFtue) Boosters->AddPreGameItems();
    Hints->Help();  // for the board as it has become
    // PauseGame sets this to 0, and a level that was left while paused must not hand that on to
    // the next one.
    CapsConfig::Instance->GameSpeed = 1;
    m_windows->ResetItemBar();
    StartStatistics();
    m_view.DrawLevel();
}

// Notes where the player stands at the start. It runs after the boosters were added, so the step
// limit is read as it is by then.
void GameLogic::StartStatistics() {
    GameRuntimeStatistics& run = RuntimeStatistics();
    run.startStep = PlayingStageData.StepLimit;
    run.startCoins = PlayerFacts::Current().Coins();
    run.startPayments = PurchaseFacts::Current().InTotal();
    run.startPaymentCount = PurchaseFacts::Current().Count();
    run.startPlayTime = Timer::GetSysTimeSinceStartUp();
}

bool GameLogic::CheckNeedFTUE() const {
    if (!LevelKind::Current().IsStage() || CurStageData().DisableFTUE != 0) return false;
    // In developer mode the switch alone decides; elsewhere it can force a tutorial but not forbid
    // one.
    if (GlobalVars::DeveloperMode || GlobalVars::UseFTUE) return GlobalVars::UseFTUE;
    // With 5 as the last finished one, level 6 still needs its tutorial and level 5 doesn't.
    return m_player->StageFTUEFinished() < GlobalVars::CurStageNum;
}

void GameLogic::ClearGame() {
    // Raised first, so that calls made by OfThisLevel are dead before anything is taken apart.
    ++s_levelNumber;
    m_clock->ForgetCalls();
    m_gate->Forget();
    ReleaseAll();
    ClearLogic();
    // Update asks for this before each part of a step, so a level that is left in the middle of a
    // frame is not run any further.
    m_bAvailable = false;
    Touches->Forget();
    m_player->ClearTemporaryItems();
}

void GameLogic::ReleaseAll() {
    m_windows->HideTargetBanner();
    m_windows->ShowTutorialMask(false);
    if (SpecialBlockData* blocks = m_blockArea.SpecialBlocks()) blocks->DestroyAllBlocks();
    if (PlayingStageData.HiddenBlocks != nullptr) PlayingStageData.HiddenBlocks->hiddenBlocks.clear();
    m_view.OnLevelLeft();
}

void GameLogic::ClearLogic() {
    // Told while the facts of the level still stand; they are reset just below.
    Tell(&LevelListener::OnLevelLeft);
    m_blockArea.FreeAllBlocks();
    // Assigning a fresh base object resets the fields of that base alone. A field added to
    // LevelFacts or RunningLevel is covered by this, but one added to GameLogic itself, such as
    // m_bAvailable, needs a reset of its own.
    static_cast<LevelFacts&>(*this) = LevelFacts();
    static_cast<RunningLevel&>(*this) = RunningLevel();
    Hints->Forget();
    Items->Forget();
    Boosters->Forget();
    Swap->ClearSelected();
    Score->Forget();
    Checks->ForgetForecast();
    Bonus->Stop();
    m_blockArea.Clear();
    m_blockArea.ClearLogic();
    ForgetEaten();
    m_swapLock.fill(-1);
    m_curSpecialEffect = TSpecialEffect::ENone;
    // Update sets the scale from the end bonus but returns at once when no level is set up, so the
    // last speed would otherwise stay.
    engine::Time::SetScale(1);
}

double GameLogic::Now() const {
    return m_clock->Now();
}

double GameLogic::PictureTime() const {
    return m_clock->PictureTime();
}

void GameLogic::AddDelayFunc(float seconds, LevelCall call) {
    m_clock->AddDelayFunc(seconds, call);
}

void GameLogic::WhenEnded(float seconds, LevelCall call) {
    m_clock->WhenEnded(seconds, call);
}

void GameLogic::PauseGame() {
    if (m_bAvailable) CapsConfig::Instance->GameSpeed = 0;
}

void GameLogic::ResumeGame(bool needShowUI) {
    // A window that closes after the level was left must not bring the head back.
    if (!m_bAvailable) return;
    if (needShowUI) ShowUI();
    CapsConfig::Instance->GameSpeed = 1;
}

void GameLogic::ShowUI() {
    Head().Show();
    m_windows->ShowUI();
}

void GameLogic::HideUI(bool hideHead) {
    if (GameState::Instance != nullptr) GameState::Instance->ClosePopUpWindow(true);
    // The booster bar brings the head back where it had sent it away.
    m_windows->HideUI();
    if (hideHead) Head().Hide();
}

int GameLogic::GetStagePlayTime() const {
    // Update moves the start on by the length of each tutorial frame. Begun at 100 with 12.5 s of
    // tutorial, the level has 160.9 - 112.5 = 48.4 at 160.9, which is cut to 48.
    return static_cast<int>(Timer::GetSysTimeSinceStartUp() - m_gameStartTimeReal);
}
