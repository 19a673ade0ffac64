/*
 * Runs a loaded tutorial item by item, as a chain of states. ShowFTUE waits until the item's
 * object can be found, then has LayOut place the window after the item's delay. NextDialog and
 * OnPageTyped take turns until the pages are through, and ShowPointer chooses what must end the
 * item. Taps and the finished swap arrive in OnFtuePress, which undoes the item and shows the
 * next, or calls EndFTUE. Item() is valid only while m_FTUEIndex lies inside m_ftueData, so code
 * that reads it must run before the index moves or the list is cleared.
 */
#include "tutorial/UIFTUENew.h"

#include "core/GlobalVars.h"
#include "core/TextValues.h"
#include "core/Timer.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Scene.h"
#include "map/MapWindows.h"
#include "play/GameLogic.h"
#include "tutorial/FtueManager.h"
#include "ui/HudManager.h"
#include "ui/PressReceiver.h"
#include "ui/UIWindowManager.h"

namespace {

constexpr engine::Vector3 WholeScreenSize{2048, 2048, 1};
constexpr int DialogPictures = 9;
constexpr int BeforeBoard = 12;  // the dark in a level, behind raised pieces

// The tutorial talks about the board, not about a window over it.
bool IsOnBoard() {
    return IsOfLevel(GlobalVars::CurAppFlow()) && !MapWindows::IsPopUpOpen();
}

bool IsOfGame() {
    return FtueManager::Instance != nullptr && FtueManager::Instance->CurrentIs(FtueType::Game);
}

// There and back, so that the object ends where it stands.
engine::Curve ThereAndBack() {
    return {{0, 0, 0, 0}, {0.5f, 1, 0, 0}, {1, 0, 0, 0}};
}

}  // namespace

void UIFTUENew::OnCreate() {
    UIWindow::OnCreate();
    m_dialogLabel = GetChildComponent<engine::Label>("DialogText");
    m_typewriter = GetChildComponent<engine::Typewriter>("DialogText");
    m_clickLabel = GetChildComponent<engine::Label>("ClickLabel");
    m_dialogCollider = GetChildComponent<engine::BoxCollider>("DialogBoard");
    m_dialogEffect = GetChildComponent<UIEffectPlayer>("DialogBoard");
    m_pointer.Bind(Part("FTUEPointer"));
    for (const char* pressed : {"DialogBoard", "Reach"})
        GetChildComponent<PressReceiver>(pressed)->OnClickFunc = [this] { OnFtuePress(); };
    AddButtonClick("FtueContinueBtn", [this] { OnFtuePress(); });
}

void UIFTUENew::LoadFtueData(const FtueProgress::Items& items) {
    if (items.empty()) return;
    // UndoItem reads the old item, so it has to run before the list is replaced.
    if (IsAtWork()) UndoItem();
    m_ftueData = items;
    m_FTUEIndex = 0;
    m_pointObj = FindObject();
}

engine::Object UIFTUENew::FindObject() const {
    const std::string& name = Item().pointToObject;
    return name.empty() ? engine::Object() : engine::Scene::Find(name);
}

void UIFTUENew::ShowFTUE(engine::Call whenOver) {
    if (!IsAtWork()) return;
    GlobalVars::LockBackButton = true;
    // The calls from FtueUpdate and OnFtuePress bring no action; the one given at the start must
    // survive them.
    if (whenOver) m_ftueEndCallback = std::move(whenOver);
    // An item that names an object which isn't there yet stops here. FtueUpdate searches on and
    // calls this method again once the object is found.
    if (!m_pointObj && !Item().pointToObject.empty()) {
        m_waittingObjDisplay = true;
        m_waittingTime = m_lastFindObjTime = Timer::GetSysTimeSinceStartUp();
        return;
    }
    // A window has asked for what it needs of the display.
    if (!MapWindows::IsPopUpOpen()) HudManager::Current().HideAllItem(false);
    Timer::AddDelayFunc(Item().delyTime, Tied([this] {
                            // The tutorial may be over by now.
                            if (IsAtWork()) LayOut();
                        }));
}

bool UIFTUENew::FtueUpdate() {
    constexpr double Patience = 10, Interval = 0.3;
    if (!m_waittingObjDisplay) return true;
    const double now = Timer::GetSysTimeSinceStartUp();
    // The patience is checked before the search, so an object that comes later than 10 seconds is
    // no longer taken. Until then there are at most 33 searches, one in 0.3 seconds. GiveUp also
    // ends the waiting, which is why false is returned only once.
    if (now - m_waittingTime > Patience) {
        engine::Log::Error("超过10秒还未出现配置的Ftue物件!");
        GiveUp();
        return false;
    }
    if (now - m_lastFindObjTime <= Interval) return true;
    m_lastFindObjTime = now;
    m_pointObj = FindObject();
    if (!m_pointObj) return true;
    m_waittingObjDisplay = false;
    ShowFTUE();
    return true;
}

// The dialog's place is counted from the top, and stays on the screen.
void UIFTUENew::LayOut() {
    constexpr int Slots = 15, BelowSlot = 180, Edge = 380;
    const bool isOnBoard = IsOnBoard();
    UIWindowManager::Singleton->MoveWindowToCamera(this, isOnBoard ? WindowCamera::GameCamera : WindowCamera::UICamera);
    ShowWindow();
    StandBeforeWindow();
    // Set for each item anew, because PointToGameObj may have switched the mask off for the one
    // before. The same goes for the background and FrameObject.
    Part("Mask").SetActive(!isOnBoard);
    const engine::Object background = Part("FtueBackGround");
    background.SetActive(true);
    // StandBeforeWindow has run by now, so Depth() already counts the window that the item belongs
    // to.
    background.Get<engine::Panel>()->SetDepth(isOnBoard ? BeforeBoard : Depth());
    m_pointer.Hide();
    ShowPicture();

    const int height = engine::Screen::Height();
    // With a height of 1500, a slot is 100 high. Position 13 gives slot -550 and place -730; the
    // lower edge, 380 under the slot, would be at -930, which is 180 below the screen's end at
    // -750. So the dialog is raised by 180, to -550. Position 10 ends at -630 and stays where it
    // is.
    const int slot = height / 2 - height / Slots * Item().dialogPos;
    int place = slot - BelowSlot;
    const int beyond = std::abs(slot - Edge) - height / 2;
    if (place < 0 && beyond >= 0) place += beyond;
    Part("DialogBoard").SetLocalPosition({0, static_cast<float>(place), 0});

    const engine::Object developer = Part("PosTxt");
    developer.SetActive(GlobalVars::DeveloperMode);
    developer.Get<engine::Label>()->SetText("Pos" + std::to_string(Item().dialogPos + 1));
    m_dialogContents.clear();
    // "Hello@Tap here" makes two pages.
    for (const std::string_view page : Split(Item().dialog, "@", Pieces::All)) m_dialogContents.emplace_back(page);
    m_curDialogIndex = 0;
    NextDialog();
}

// Some windows lie before all others.
void UIFTUENew::StandBeforeWindow() {
    constexpr int DepthOfWindow = 10;
    const UIWindow* const window = UIWindowManager::Singleton->GetUIWindow(Item().triggerWindow);
    // The depth is only ever raised: before a window at 30, a depth of 25 becomes 40, while 50
    // stays.
    if (window != nullptr && window->Visible()) SetDepth(std::max(Depth(), window->Depth() + DepthOfWindow));
}

void UIFTUENew::ShowPicture() const {
    const FtueItem& item = Item();
    // The places count from 0 and the names from 1, so picturePos 2 shows Picture3. The others are
    // switched off, as one of them may still be on from the item before.
    for (int place = 0; place < DialogPictures; ++place) {
        const auto picture = GetChildComponent<engine::Sprite>("Picture" + std::to_string(place + 1));
        picture->Owner().SetActive(!item.pic.empty() && place == item.picturePos);
        if (picture->Owner().IsActive()) picture->SetSprite(item.pic);
    }
    const auto head = GetChildComponent<engine::Sprite>("Head");
    head->Owner().SetActive(!item.headImage.empty());
    if (!item.headImage.empty()) head->SetSprite(item.headImage);
}

void UIFTUENew::SetPrompt(const char* key) const {
    m_clickLabel->SetText(engine::Localization::Get(key));
}

// Types the page at m_curDialogIndex. While it runs, OnFtuePress ignores taps, so a page can't be
// skipped.
void UIFTUENew::NextDialog() {
    m_state = State::PlayingDialog;
    // The page or item before may have switched the collider off. It covers the whole screen, so
    // that a tap anywhere goes on.
    m_dialogCollider->SetEnabled(true);
    m_dialogCollider->Size = WholeScreenSize;
    m_dialogEffect->ShowEffect();
    m_clickLabel->Owner().SetActive(false);
    Part("FtueContinueBtn").SetActive(false);
    m_dialogLabel->SetText(m_dialogContents.at(m_curDialogIndex));
    m_typewriter->SetFinished([this] { OnPageTyped(); });
    m_typewriter->Restart();
}

void UIFTUENew::OnPageTyped() {
    constexpr double ButtonPause = 0.2;
    m_typewriter->SetFinished({});
    const bool hasButton = Item().dialogType == DialogType::Button;
    // With a button, only the button may go on; a tap beside it must not count.
    m_dialogCollider->SetEnabled(!hasButton);
    m_clickLabel->Owner().SetActive(!hasButton);
    if (hasButton)
        Timer::AddDelayFunc(ButtonPause, Tied([this] {
                                // In the pause the item may have been undone, or another page
                                // begun; then the button must stay hidden.
                                if (m_state != State::None && m_state != State::PlayingDialog)
                                    Part("FtueContinueBtn").SetActive(true);
                            }));
    // The index moves on here, not at the tap. With two pages it becomes 1 after the first, and
    // the tap lets NextDialog type page 1; after the second it is 2, and the pointer's turn comes.
    if (++m_curDialogIndex < m_dialogContents.size()) {
        m_state = State::WaittingDialogClick;
        return SetPrompt("Click");
    }
    ShowPointer();
}

// A swap is asked for only where one can be made.
bool UIFTUENew::AsksForSwap() const {
    return IsOfGame() && IsOnBoard() && Item().HasSwap() && GameLogic::Singleton != nullptr &&
           GameLogic::Singleton->m_blockArea.GetBlock(Item().from) != nullptr;
}

void UIFTUENew::ShowPointer() {
    // The object was found before the dialog and may have gone or been hidden since. Then the item
    // goes on as if it named none. An object that is there takes precedence over a swap.
    const bool hasObject = m_pointObj && m_pointObj.IsActiveInHierarchy();
    if (hasObject) {
        m_state = Item().lockEvent ? State::WaittingPointClick : State::EndingDialog;
        SetPrompt(Item().lockEvent ? "ClickDest" : "Click");
        return PointToGameObj();
    }
    if (!AsksForSwap()) {
        m_state = State::EndingDialog;
        m_pointer.Hide();
        return SetPrompt("Click");
    }
    m_state = State::WaittingMoveBlock;
    SetPrompt("MoveBlock");
    // The pieces may lie under the dialog.
    m_dialogCollider->SetEnabled(false);
    // OnUpdate compares this piece with the one in the cell to learn whether the swap was made.
    m_swapped = GameLogic::Singleton->m_blockArea.GetBlock(Item().from);
    HighLight(true);
    m_pointer.ShowSwap(Item().from, Item().to);
}

void UIFTUENew::HighLight(bool on) const {
    if (!IsOfGame() || GameLogic::Singleton == nullptr) return;
    LevelView& board = GameLogic::Singleton->View();
    constexpr int CellsAlone = 1;
    // Type 0 raises the pieces alone, 1 the cells alone, 2 and above both. The two cells of a swap
    // have their pieces raised whatever the type. Switching off reads the same item, so it must
    // still be the current one.
    const bool withCell = Item().highlightType >= CellsAlone, withPiece = Item().highlightType != CellsAlone;
    if (Item().HasSwap())
        for (const Position cell : {Position(Item().from), Position(Item().to)})
            board.SetHighLight(on, cell, withCell, true);
    for (const Position cell : Item().highlightArea) board.SetHighLight(on, cell, withCell, withPiece);
}

void UIFTUENew::PointToGameObj() {
    const FtueItem& item = Item();
    // Without an area the object itself is taken to the panel and animated; with one it stays in
    // its place and boards are laid around it.
    if (item.pointArea.IsZero()) {
        m_target.Take(m_pointObj, Part("PointToPanel"));
        Animate();
    } else {
        m_target.TakeInPlace(m_pointObj);
        FrameObject();
    }
    const engine::Vector3 hand = item.point + engine::Vector3(0, item.pointAreaPos.y);
    if (item.displayPoint || item.lockEvent) m_pointer.PointAt(m_pointObj, CurCamera, hand);
    // Where the item doesn't lock, the dialog's collider stays as it is and the tap needn't hit
    // the object.
    if (!item.lockEvent) return;
    m_dialogCollider->SetEnabled(false);
    m_target.WaitForTap([this] { OnFtuePress(); });
    // Around a frame, its boards hold the touches back.
    if (!item.pointArea.IsZero()) Part("Mask").SetActive(false);
    if (m_target.WaitsForTap()) return;
    // What takes no touch itself is tapped through a place around it.
    constexpr engine::Vector3 Usual{300, 200, 0};
    PlaceAtObject("Reach", item.pointAreaPos);
    GetChildComponent<engine::BoxCollider>("Reach")->Size = item.pointArea.IsZero() ? Usual : item.pointArea;
}

void UIFTUENew::PlaceAtObject(const char* part, engine::Vector3 offset) const {
    const engine::Object placed = Part(part);
    // The object's position is taken over first and the offset added to the local one, so offsets
    // count in the units of this window.
    placed.SetPosition(m_pointObj.Position());
    placed.SetLocalPosition(placed.LocalPosition() + offset);
    placed.SetActive(true);
}

void UIFTUENew::FrameObject() const {
    const float width = Item().pointArea.x, height = Item().pointArea.y;
    const engine::Vector3 middle = Item().pointAreaPos;
    // For an area of 200 by 100 around the object's middle, Top and Bottom stand at y 50 and -50,
    // Left and Right at x -100 and 100.
    const std::tuple<const char*, float, float> boards[] = {{"Top", 0.0f, height / 2},
                                                            {"Bottom", 0.0f, -height / 2},
                                                            {"Left", -width / 2, 0.0f},
                                                            {"Right", width / 2, 0.0f},
                                                            {"Center", 0.0f, 0.0f}};
    for (const auto& [name, x, y] : boards) PlaceAtObject(name, {middle.x + x, middle.y + y, 0});
    for (const char* side : {"Left", "Right", "Center"}) GetChildComponent<engine::Sprite>(side)->SetHeight(height);
    GetChildComponent<engine::Sprite>("Center")->SetWidth(width);
    const auto flash = GetChildComponent<engine::TweenAlpha>("Center");
    flash->Restart();
    Part("FtueBackGround").SetActive(false);
}

void UIFTUENew::Animate() {
    constexpr float Time = 1;
    const engine::Object object = m_target.Get();
    const engine::Vector3 range = Item().animRange;
    // Must come before the switch, as Rock turns the object at once. UndoItem puts these values
    // back.
    m_before = {object.LocalScale(), object.LocalAngles(), engine::AlphaOf(object)};
    switch (Item().pointToObjAnim) {
        case FtueItem::Scale:
            m_motion = engine::Motion::Scale(
                object, {range.x * m_before.scale.x, range.y * m_before.scale.y, range.z * m_before.scale.z}, Time);
            break;
        case FtueItem::Move:
            m_motion = engine::Motion::Move(object, object.LocalPosition() + engine::Vector3(range.x, range.y), Time);
            break;
        case FtueItem::Rock:
            // Starts at the opposite angle: a z of 10 swings from -10 to 10 and back.
            object.SetLocalAngles({range.x, range.y, -range.z});
            m_motion = engine::Motion::Rotate(object, range, Time);
            break;
        case FtueItem::Fade:
            m_motion =
                engine::Motion::Value([object] { return engine::AlphaOf(object); },
                                      [object](float alpha) { engine::SetAlphaOf(object, alpha); }, range.x, Time)
                    .OwnedBy(object);
            break;
        default:
            return;
    }
    // The curve reaches its end value at half time, so each round of one second is at the target
    // after 0.5 and back at the start after 1.
    m_motion.SetEase(ThereAndBack()).Repeat().Play();
}

void UIFTUENew::OnFtuePress() {
    if (!IsAtWork()) return;
    if (m_state == State::WaittingDialogClick) return NextDialog();
    // Ignores taps while a page is typed, while a swap is awaited, and between two items, when the
    // state is None. A quick double tap thus can't skip an item during its delay.
    if (m_state != State::EndingDialog && m_state != State::WaittingPointClick) return;
    if (m_FTUEIndex + 1 >= m_ftueData.size()) return EndFTUE();
    // Undoing needs the old item, so the index moves only afterwards.
    UndoItem();
    ++m_FTUEIndex;
    m_pointObj = FindObject();
    ShowFTUE();
}

void UIFTUENew::UndoItem() {
    if (const engine::Object raised = m_target.Get()) {
        if (m_motion.IsAlive()) {
            m_motion.Stop();
            raised.SetLocalScale(m_before.scale);
            raised.SetLocalAngles(m_before.angles);
            if (Item().pointToObjAnim == FtueItem::Fade) engine::SetAlphaOf(raised, m_before.alpha);
        }
    }
    m_target.Return();
    // The state tells whether cells are still raised, so it is reset only after this.
    if (m_state == State::WaittingMoveBlock) HighLight(false);
    m_swapped = nullptr;
    m_state = State::None;
    m_pointer.Hide();
    for (const char* board : {"Top", "Bottom", "Left", "Right", "Center", "Reach", "FtueContinueBtn"})
        Part(board).SetActive(false);
}

void UIFTUENew::EndFTUE() {
    if (!IsAtWork()) return;
    FtueManager* const manager = FtueManager::Instance;
    // Asked while Item() can still be read; the list is cleared further down.
    if (manager != nullptr && manager->CurrentFtue != nullptr && manager->CurrentFtue->IsEndFtue(Item()))
        manager->CurrentFtue->finished = true;
    UndoItem();
    // From here on IsAtWork is false: a second call returns at once, and a LayOut that is still
    // delayed does nothing.
    m_ftueData.clear();
    m_FTUEIndex = 0;
    m_waittingObjDisplay = false;
    m_pointObj = {};
    HideWindow(true);
    GlobalVars::LockBackButton = false;
    if (!MapWindows::IsPopUpOpen()) {
        HudManager& hud = HudManager::Current();
        GlobalVars::CurAppFlow() == TAppFlow::Map ? hud.ShowMapItems() : hud.JustShowMainMenu();
    }
    // The member is emptied before the action runs, so the action may start another tutorial with
    // an end of its own.
    std::exchange(m_ftueEndCallback, {})();
}

void UIFTUENew::GiveUp() {
    if (!IsAtWork()) return;
    // Dropped first, so that EndFTUE doesn't run it: the tutorial wasn't played to its end.
    m_ftueEndCallback = {};
    if (FtueManager::Instance != nullptr && FtueManager::Instance->CurrentFtue != nullptr)
        FtueManager::Instance->CurrentFtue->finished = true;
    EndFTUE();
}

void UIFTUENew::OnUpdate() {
    UIWindow::OnUpdate();
    m_pointer.Update();
    if (m_state != State::WaittingMoveBlock) return;
    // The swap was made and stands, or something else has moved the piece.
    const GameLogic* logic = GameLogic::Singleton;
    const bool isThere = logic != nullptr && logic->m_bAvailable;
    // A swap that is taken back brings the piece to its old cell, and the waiting goes on. If the
    // level is no longer there, the item ends too.
    if (isThere && (logic->IsSwapMoving() || logic->m_blockArea.GetBlock(Item().from) == m_swapped)) return;
    // OnFtuePress goes on only from an ending state. As UndoItem then no longer sees the awaited
    // swap, the cells are lowered here.
    m_state = State::EndingDialog;
    HighLight(false);
    OnFtuePress();
}
