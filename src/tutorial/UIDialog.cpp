#include "tutorial/UIDialog.h"

#include "core/GA.h"
#include "core/GameAudio.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "engine/render/Screen.h"
#include "play/GameLogic.h"
#include "ui/UIToolkits.h"

namespace {

// A story before a level is told while the level waits; one after it, when the board has gone.
bool IsFlow(TGameFlow flow) {
    return GameLogic::Singleton != nullptr && GameLogic::Singleton->GetGameFlow() == flow;
}

}  // namespace

void UIDialog::OnCreate() {
    UIWindow::OnCreate();
    m_leftHead.Bind(mUIObject, "Left");
    m_rightHead.Bind(mUIObject, "Right");
    m_colors.Bind(mUIObject, {m_leftHead.Picture(), m_rightHead.Picture()});
    m_typewriter = GetChildComponent<ZintarTypewriterEffect>("DialogText");
    m_text = GetChildComponent<engine::Label>("DialogText");
    m_boardEffect = GetChildComponent<UIEffectPlayer>("DialogBoard");
    m_itemBoard = mUIObject.Find("ItemBoard");
    m_clickLabel = mUIObject.Find("ClickLabel");
    m_background = mUIObject.Find("Background");
    GetChildComponent<PressReceiver>("DialogBoard")->OnPressFunc = [this] { OnTouchBegin(); };
    m_skipBtn = mUIObject.Find("SkipBtn");
    AddButtonClick("SkipBtn", [this] {
        if (m_lines != nullptr) GA::LogEvent({"SkipDialog:Stage", std::to_string(GlobalVars::CurStageNum)});
        EndDialog();
    });
}

void UIDialog::OnShow() {
    UIWindow::OnShow();
    m_itemBoard.SetActive(false);
    m_clickLabel.SetActive(false);
    m_skipBtn.SetActive(true);
    m_text->SetText("");
    m_colors.Reset(IsFlow(TGameFlow::EGameState_End));
    m_leftHead.Reset();
    m_rightHead.Reset();
}

void UIDialog::OnHide() {
    UIWindow::OnHide();
    if (m_bMusicChanged && GameLogic::Singleton != nullptr) GameLogic::Singleton->View().PlayMusic();
}

bool UIDialog::OnBackKey() {
    OnTouchBegin();
    return true;
}

bool UIDialog::TriggerDialog(int stage, DialogTriggerPos position, engine::Call action) {
    const DialogEvent* event = m_tables.FindEvent(stage, position);
    if (event == nullptr) {
        action();
        return false;
    }
    m_background.SetActive(event->backPic != DialogHead::Nobody);
    m_background.Get<engine::Sprite>()->SetSprite(event->backPic);
    m_background.SetLocalY(static_cast<float>(engine::Screen::Height()) / 2);
    UIToolkits::CoverScreen(m_background);
    OpenDialog(event->dialogGroupNum);
    m_afterDialogFunc = std::move(action);
    return true;
}

void UIDialog::OpenDialog(int group) {
    constexpr double IntroTime = 5.5;  // until the level that waits has come in
    ShowWindow();
    m_telling.EndCalls();
    m_lines = m_tables.FindLines(group);
    m_curDialogIndex = 0;
    m_curActiveHead = ActiveHead::None;
    m_bLock = true;
    if (IsFlow(TGameFlow::EGameState_UnStart))
        Timer::AddDelayFunc(IntroTime, m_telling.Tied([this] { ShowText(); }));
    else
        ShowText();
}

void UIDialog::ShowText() {
    const DialogData& line = (*m_lines)[m_curDialogIndex];
    ShowText(line);
    m_colors.BeginLine();
    PlayEffects(line);
}

void UIDialog::ShowText(const DialogData& line) {
    constexpr double SortPause = 0.1;
    m_itemBoard.SetActive(line.itemSprite != DialogHead::Nobody);
    m_lineTime = m_curDialogWaitTime = line.waitTime;
    m_curDialogStartTime = Timer::GetSysTimeSinceStartUp();
    const float left = m_leftHead.Show(line.headLeft, line.Speaks(ActiveHead::Left));
    const float right = m_rightHead.Show(line.headRight, line.Speaks(ActiveHead::Right));
    SortHeads();
    if (line.activeHead != m_curActiveHead) Timer::AddDelayFunc(SortPause, m_telling.Tied([this] { SortHeads(); }));
    m_curActiveHead = line.activeHead;
    m_clickLabel.SetActive(false);
    m_bLock = true;
    Timer::AddDelayFunc(right > 0 ? right : left, m_telling.Tied([this, content = line.content] { Say(content); }));
}

void UIDialog::Say(const std::string& content) {
    m_typewriter->Play(content, [this] { FinishLine(); });
}

void UIDialog::FinishLine() {
    m_bLock = false;
    m_clickLabel.SetActive(m_curDialogWaitTime == 0);
}

void UIDialog::PlayEffects(const DialogData& line) {
    for (const EffectData& effect : line.effects) {
        if (effect.m_effectCase == DialogEffectCase::ChangeMusic) {
            m_bMusicChanged = true;
            GameAudio::PlayMusic(effect.effectCaseParam[0]);
        } else if (effect.m_effectCase == DialogEffectCase::PlaySound) {
            GameAudio::PlaySound(effect.effectCaseParam[0]);
        } else {
            m_colors.Play(effect, line.waitTime);
        }
    }
}

// Who speaks stands in front.
void UIDialog::SortHeads() const {
    constexpr int Behind = 11, Front = 12;
    const bool isRight = m_curActiveHead == ActiveHead::Right;
    m_leftHead.SetDepth(isRight ? Behind : Front);
    m_rightHead.SetDepth(isRight ? Front : Behind);
}

void UIDialog::OnUpdate() {
    UIWindow::OnUpdate();
    const double now = Timer::GetSysTimeSinceStartUp();
    if (m_curDialogWaitTime > 0 && now > m_curDialogStartTime + m_curDialogWaitTime) {
        m_curDialogWaitTime = 0;
        OnTouchBegin();
    }
    m_colors.Update(LinePart());
}

float UIDialog::LinePart() const {
    const double passed = Timer::GetSysTimeSinceStartUp() - m_curDialogStartTime;
    return m_lineTime > 0 ? static_cast<float>(passed) / m_lineTime : 1;
}

void UIDialog::OnTouchBegin() {
    if (m_bLock || m_lines == nullptr || Timer::GetSysTimeSinceStartUp() < m_curDialogStartTime + m_curDialogWaitTime)
        return;
    if (m_curDialogIndex + 1 == m_lines->size()) {
        if (!IsFlow(TGameFlow::EGameState_UnStart)) m_colors.ChangeSpritesColor(engine::Color::White());
        return Leave();
    }
    ++m_curDialogIndex;
    m_bLock = true;
    m_boardEffect->HideEffect([this] {
        if (m_lines == nullptr) return;
        m_text->SetText("");
        m_boardEffect->ShowEffect();
        ShowText();
    });
}

void UIDialog::EndDialog() {
    if (m_lines == nullptr) return;
    if (IsFlow(TGameFlow::EGameState_End))
        m_colors.ChangeSpritesColor(engine::Color::White());
    else
        m_colors.SkipTo(*m_lines);
    m_colors.EndFlashes();
    Leave();
}

void UIDialog::Leave() {
    constexpr double WayTime = 0.5;
    m_lines = nullptr;
    m_telling.EndCalls();
    m_typewriter->Clear();
    m_skipBtn.SetActive(false);
    m_boardEffect->HideEffect();
    m_leftHead.Leave();
    m_rightHead.Leave();
    Timer::AddDelayFunc(WayTime, Tied([this] { HideWindow(std::exchange(m_afterDialogFunc, {})); }));
}
