/*
 * Keeps two flags for each group of the display, wanted and shown, and brings them together step
 * by step. SetShowItem and HideAllItem change the wishes; UpdateItems compares them with what is
 * shown, and Show moves the parts in or out. FixedUpdate drives this, rolls the counters and
 * carries out a delayed hide. The flights of rewards start here too, and those for the bag open
 * the main menu first and close it afterwards.
 */
#include "map/VornicHudManager.h"

#include "core/GameEnviroment.h"
#include "core/Timer.h"
#include "engine/scene/Templates.h"
#include "engine/scene/TouchLock.h"
#include "map/HudTween.h"
#include "map/MapWindows.h"
#include "ui/FlightEnd.h"
#include "ui/UIToolkits.h"
#include "ui/UIWindowManager.h"

namespace {

engine::Object MakeDisplay() {
    return engine::Templates::Instantiate("UIPrefab/UIHud",
                                          UIWindowManager::Singleton->UIAnchorObject(UIAnchor::Center));
}

}  // namespace

// The display object is declared before the parts that are built from it, and must stay so, since
// members are made in the order of their declaration.
VornicHudManager::VornicHudManager()
    : mUIObject(MakeDisplay()),
      m_counters(mUIObject, *this),
      m_sideMenus(mUIObject),
      m_mainMenu(mUIObject),
      m_buffs(mUIObject),
      m_flights(mUIObject) {
    // A name without a position tween is left out of its group. PraiseUser reads the first part of
    // PetPoints, so that group needs at least one.
    const auto addParts = [this](Group group, std::initializer_list<const char*> names) {
        for (const char* name : names)
            if (const auto tween = mUIObject.Get<engine::TweenPosition>(name)) StateOf(group).Parts.push_back(tween);
    };
    addParts(Group::Hearts, {"HeartBoard"});
    addParts(Group::Coins, {"CoinsBoard"});
    addParts(Group::PetPoints, {"CompaionBoard"});
    addParts(Group::ButtonMenu, {"LeftMenu", "RightMenu", "TopMenu"});
    addParts(Group::MapButton, {"MapBtn"});
    addParts(Group::MainMenu, {"MainMenu"});
    mUIObject.Add<engine::TouchLock>()->Open();
    m_curtain = mUIObject.Add<engine::Curtain>();
    for (const GroupState& group : m_groups)
        for (const auto& part : group.Parts) part->Owner().SetActive(false);
    // Wanted and shown both start as false, so UpdateItems would see no difference and leave these
    // buttons as the template has them.
    Show(Group::AddButtons, false);
    Instance = this;
    Take();
}

// The set replaces all earlier wishes: a group that is not asked for goes out. A waiting hide is
// cancelled, or it would switch off the display under the new groups.
void VornicHudManager::SetShowItem(const HudItems& items) {
    const GameEnviroment& build = GameEnviroment::Instance();
    mUIObject.SetActive(true);
    m_hideAllTime = 0;
    Want(Group::Hearts, items.bShowHeart);
    Want(Group::Coins, items.bShowCoins);
    Want(Group::AddButtons, items.bShowAddBtn);
    Want(Group::PetPoints, items.bShowCampaionPoint && !build.OffLineMode);
    Want(Group::ButtonMenu, items.bShowButtonMenu);
    Want(Group::MapButton, items.bShowMapBtn && build.useMiniMap);
    Want(Group::MainMenu, items.bShowMainMenu);
    if (!items.bShowButtonMenu) m_buffs.Hide();
}

void VornicHudManager::ShowMapItems() {
    SetShowItem({.bShowCoins = true,
                 .bShowHeart = true,
                 .bShowAddBtn = true,
                 .bShowButtonMenu = true,
                 .bShowMapBtn = true,
                 .bShowMainMenu = true});
}
void VornicHudManager::JustShowMainMenu() {
    SetShowItem({.bShowMainMenu = true});
}

void VornicHudManager::HideAllItem(bool immediately) {
    // The add buttons have no tween and would vanish at once, so they keep their wish while their
    // boards slide out.
    for (GroupState& group : m_groups)
        if (&group != &StateOf(Group::AddButtons)) group.IsWanted = false;
    m_buffs.Hide();
    // Without haste the object stays active for the tweens, and FixedUpdate switches it off a
    // second later.
    m_hideAllTime = immediately ? 0 : Timer::GetSysTimeSinceStartUp();
    if (!immediately) return;
    // Nothing of it may stand there when the display comes back for something else.
    UpdateItems(false);
    for (const GroupState& group : m_groups)
        if (!group.IsShown)
            for (const auto& part : group.Parts) part->Owner().SetActive(false);
    mUIObject.SetActive(false);
}

void VornicHudManager::UpdateItems(bool bForce) {
    // The coins come in anew where they change their place.
    const bool isOffer = MapWindows::IsVisible("UIGameEnd");
    GroupState& coins = StateOf(Group::Coins);
    // Marking the coins as not shown makes them differ from their wish, so the loop below calls
    // Show, which sets the new place. Coins that are not wanted keep their flag, or the loop would
    // miss that they still have to go out.
    if (std::exchange(m_isOfferShown, isOffer) != isOffer && coins.IsWanted) coins.IsShown = false;
    for (int i = 0; i < static_cast<int>(Group::Count); ++i)
        if (bForce || m_groups[i].IsWanted != m_groups[i].IsShown) Show(static_cast<Group>(i), m_groups[i].IsWanted);
}

// Also called for a group that is shown already, to bring it in again. The flag is set first, and
// the contents are prepared before the tweens start.
void VornicHudManager::Show(Group group, bool isShown) {
    GroupState& state = StateOf(group);
    state.IsShown = isShown;
    if (group == Group::ButtonMenu) m_sideMenus.Refresh();
    if (group == Group::ButtonMenu && isShown) m_buffs.Refresh();
    if (group == Group::MainMenu) m_mainMenu.Prepare(isShown);
    // This changes the ends of the tween, so it has to come before HudTween::Show.
    if (group == Group::Coins && isShown) PlaceCoins();
    if (group == Group::AddButtons)
        for (const char* button : {"AddHeartBtn", "AddCoinBtn"})
            UIToolkits::SetActive(GetHudTransform(button), isShown);
    for (const auto& part : state.Parts) {
        if (isShown)
            HudTween::Show(part);
        else
            HudTween::Hide(part);
    }
}

// While moves are offered, they stay clear of the level's head, which tells what is still missing.
void VornicHudManager::PlaceCoins() {
    // Normally the coins drop in from y 70 to -46 at x -112. During an offer they slide in at y
    // -212, from x 160 to -112.
    constexpr engine::Vector3 Place{-112, -46, 0}, Above{-112, 70, 0}, BelowHead{-112, -212, 0}, Beside{160, -212, 0};
    for (const auto& part : StateOf(Group::Coins).Parts) {
        part->From = m_isOfferShown ? Beside : Above;
        part->To = m_isOfferShown ? BelowHead : Place;
    }
}

void VornicHudManager::ShowRecord() {
    ImmediateUpdateCoinPetPoint();
    RefreshHeart();
    if (IsShown(Group::ButtonMenu)) RefreshLeftOrRightMenu();
}

void VornicHudManager::FixedUpdate() {
    constexpr double HideDelay = 1;
    // While the display is off nothing is updated, and changed wishes wait until SetShowItem or a
    // flight switches it on.
    if (!mUIObject.IsActive()) return m_curtain->KeepAtHand();
    if (IsShown(Group::ButtonMenu)) {
        m_sideMenus.Update();
        m_buffs.Refresh();
    }
    // Runs before the lines below, so a group that comes in now has its values brought up to date
    // in the same step.
    UpdateItems(false);
    if (IsShown(Group::MainMenu)) m_mainMenu.RefreshBadge();
    // The menu is prepared and brought in anew when it reports another screen, though its wish has
    // not changed.
    if (IsShown(Group::MainMenu) && m_mainMenu.HasOtherScreen()) Show(Group::MainMenu, true);
    if (IsShown(Group::Hearts)) RefreshHeart();
    if (IsShown(Group::Coins)) m_counters.RollCoins();
    if (IsShown(Group::PetPoints)) m_counters.RollPetPoints();
    if (m_hideAllTime > 0 && Timer::GetSysTimeSinceStartUp() > m_hideAllTime + HideDelay) {
        m_hideAllTime = 0;
        mUIObject.SetActive(false);
    }
}

void VornicHudManager::TakeTouches(bool taken) const {
    const engine::Ref<engine::TouchLock> lock = mUIObject.Get<engine::TouchLock>();
    // The constructor opens the lock, so the display starts as after a call with true.
    taken ? lock->Open() : lock->Close();
}

float VornicHudManager::PlayFlyEffect(HudFlyEffect effect, engine::Object from, int addnum) {
    // Without a start object nothing flies and the result is 0.
    return from ? m_flights.FlyIcons(effect, from.Position(), addnum) : 0;
}

void VornicHudManager::PraiseUser(engine::Object from, int points, Action landed) {
    constexpr double LookAtCounter = 0.6;
    // The counter grows when this call has gone.
    const auto land = Tied([heldBack = HoldBack({{{GameRewardType::PetPoint, points}}}), landed = std::move(landed)] {
        if (landed) Timer::AddDelayFunc(LookAtCounter, landed);
    });
    // A counter that has only just been asked for comes in first.
    const GroupState& counter = StateOf(Group::PetPoints);
    const double entry = counter.IsShown ? 0 : HudTween::LengthOf(counter.Parts.front());
    // The start is read now, so the source may move or go during the delay. With an entry of 0.5
    // seconds and a flight of 1, land runs after about 1.5 seconds.
    Timer::AddDelayFunc(
        entry, Tied([this, start = from.Position(), land] { Timer::AddDelayFunc(m_flights.FlyPraise(start), land); }));
}

void VornicHudManager::PlayFlyItem(PurchasedItem item, engine::Object from, int num, Action endCb) {
    FlyAll({item}, {from}, {num}, 0, std::move(endCb));
}

void VornicHudManager::PlayFlyItems(const std::vector<PurchasedItem>& items, const std::vector<engine::Object>& froms,
                                    const std::vector<int>& nums, Action endCb) {
    // The greatest count decides how long the bag stays open: counts of 1, 5 and 3 give 5. The
    // list must not be empty, since max needs an element.
    FlyAll(items, froms, nums, std::ranges::max(nums), std::move(endCb));
}

// The three lists belong together by index; froms and nums must be at least as long as items.
void VornicHudManager::FlyAll(const std::vector<PurchasedItem>& items, const std::vector<engine::Object>& froms,
                              const std::vector<int>& nums, int stay, Action endCb) {
    mUIObject.SetActive(true);
    m_hideAllTime = 0;
    // Free hearts fly to the other hearts; all else goes into the bag.
    const bool isForBag =
        std::ranges::any_of(items, [](PurchasedItem item) { return item != PurchasedItem::Item_InfiniteHeart; });
    const double delay = isForBag ? m_mainMenu.OpenForBag() : 0;
    // All flights share this one end, each through its own part, so the bag is not closed once for
    // each item.
    const FlightEnd end(isForBag ? ClosingBag(stay, std::move(endCb)) : std::move(endCb));
    for (size_t i = 0; i < items.size(); ++i)
        Timer::AddDelayFunc(delay, Tied([this, item = items[i], from = froms[i].Position(), count = nums[i],
                                         part = end.Part()] { m_flights.FlyItems(item, from, count, part); }));
}

HudManager::Action VornicHudManager::ClosingBag(int stay, Action endCb) {
    return Tied([this, stay, endCb = std::move(endCb)] {
        // The shown flag is cleared after the bag has closed and before the caller's action. If
        // the menu is wanted, the next UpdateItems finds a difference and shows it; if not, both
        // flags are false and it stays away.
        m_mainMenu.CloseBag(stay, Tied([this, endCb] {
                                // Whoever still wants the menu sees it come in again.
                                StateOf(Group::MainMenu).IsShown = false;
                                endCb();
                            }));
    });
}

// Flies without opening the bag or switching the display on, so the caller must have seen to both.
void VornicHudManager::FlyItem(PurchasedItem item, engine::Object from, int num, Action endCb) {
    m_flights.FlyItems(item, from.Position(), num, std::move(endCb));
}
