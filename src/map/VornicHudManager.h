// The heads-up display over the map, and a part of it over a level: coins, hearts and pet points, the buttons of the
// features at the sides, and the main menu. States and windows ask for groups of it; what is asked for comes in with
// the next fixed step.
#pragma once

#include <array>

#include "engine/scene/Curtain.h"
#include "engine/scene/Tween.h"
#include "map/HudBuffs.h"
#include "map/HudCounters.h"
#include "map/HudFlights.h"
#include "map/HudMainMenu.h"
#include "map/HudSideMenus.h"
#include "ui/HudManager.h"

class VornicHudManager : public HudManager, public engine::Living {
public:
    static inline VornicHudManager* Instance = nullptr;

    // Makes the display from its template, with nothing shown, and takes the role.
    VornicHudManager();
    ~VornicHudManager() override { Instance = nullptr; }

    // Every fixed step, once loading is over.
    void FixedUpdate();

    void SetShowItem(const HudItems& items) override;
    void ShowMapItems() override;
    void JustShowMainMenu() override;
    void HideAllItem(bool immediately) override;
    void UpdateItems(bool bForce) override;
    engine::Object GetHudTransform(std::string_view componentName) const override {
        return mUIObject.Find(componentName);
    }
    // While the head on the map walks, no button answers.
    void TakeTouches(bool taken) const;

    void ImmediateUpdateCoinPetPoint() override { m_counters.ShowAtOnce(); }
    void RefreshHeart() override { m_counters.RefreshHeart(m_bShowFakeHeart, IsShown(Group::AddButtons)); }
    void ShowBuffBoard() override { m_buffs.ShowAll(); }
    // Puts all of it to the player's values.
    void ShowRecord();
    // Asks every feature anew what its button shows.
    void RefreshLeftOrRightMenu() { m_sideMenus.Refresh(); }

    // The main menu, for the back key: it is there, it is unfolded, it folds.
    bool IsMainMenuShown() const { return IsShown(Group::MainMenu); }
    bool IsMainMuneShowingExtend() const { return m_mainMenu.IsUnfolded(); }
    void OnMainBtn() { m_mainMenu.OnMainBtn(); }
    void OnQuitClicked() { m_mainMenu.OnQuitClicked(); }

    float PlayFlyEffect(HudFlyEffect effect, engine::Object from, int addnum) override;
    void PraiseUser(engine::Object from, int points, Action landed) override;
    void PlayFlyItem(PurchasedItem item, engine::Object from, int num, Action endCb) override;
    void FlyItem(PurchasedItem item, engine::Object from, int num, Action endCb) override;
    void PlayFlyItems(const std::vector<PurchasedItem>& items, const std::vector<engine::Object>& froms,
                      const std::vector<int>& nums, Action endCb) override;
    engine::Vector3 GetTaskBtnPos() const override { return GetHudTransform("MissionBoard").Position(); }

private:
    // In the order in which they come and go.
    enum class Group { Hearts, Coins, PetPoints, ButtonMenu, MapButton, MainMenu, AddButtons, Count };
    struct GroupState {
        bool IsWanted = false, IsShown = false;
        std::vector<engine::Ref<engine::TweenPosition>> Parts;
    };
    GroupState& StateOf(Group group) { return m_groups[static_cast<int>(group)]; }
    bool IsShown(Group group) const { return m_groups[static_cast<int>(group)].IsShown; }
    void Want(Group group, bool isWanted) { StateOf(group).IsWanted = isWanted; }
    void Show(Group group, bool isShown);
    void PlaceCoins();
    // The menu closes later for a greater `stay`.
    void FlyAll(const std::vector<PurchasedItem>& items, const std::vector<engine::Object>& froms,
                const std::vector<int>& nums, int stay, Action endCb);
    Action ClosingBag(int stay, Action endCb);

    engine::Object mUIObject;
    std::array<GroupState, static_cast<int>(Group::Count)> m_groups;
    HudCounters m_counters;
    HudSideMenus m_sideMenus;
    HudMainMenu m_mainMenu;
    HudBuffs m_buffs;
    HudFlights m_flights;
    engine::Ref<engine::Curtain> m_curtain;  // keeps the pictures of hidden menus at hand
    bool m_isOfferShown = false;             // more moves for a level that would be lost
    double m_hideAllTime = 0;                // a hide that waits, on the application clock; 0 for none
};
