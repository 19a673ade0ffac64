// The heads-up display, as rooms below it call it: counters of coins, hearts and pet points, and the rewards that fly
// to them. Until the map takes the role, nothing is shown, but rewards are granted and every end action runs.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Life.h"
#include "engine/base/Role.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"

enum class HudFlyEffect { Gold, PetPoint, Heart };

// Groups of counters and buttons.
struct HudItems {
    bool bShowCoins = false;
    bool bShowHeart = false;
    bool bShowAddBtn = false;
    bool bShowCampaionPoint = false;  // pet points
    bool bShowButtonMenu = false;     // the menus at the sides
    bool bShowMapBtn = false;
    bool bShowMainMenu = false;
    bool bShowTopMenu = false;
};

// When rewards that fly are seen to arrive, in seconds after their start.
struct FlightTimes {
    double Counted = 0.75;  // the counters of coins and pet points grow, as the first icon lands
    double Over = 1;        // at the earliest, where no item flies; what flies has landed by then
};

class HudManager : public engine::Role<HudManager> {
public:
    using Action = engine::Call;

    // Asks for these groups; the others go.
    virtual void SetShowItem(const HudItems& items) {}
    virtual void ShowMapItems() {}  // what the map shows
    virtual void JustShowMainMenu() {}
    // At once, or a second later unless something is asked for meanwhile.
    virtual void HideAllItem(bool immediately) {}
    // What has been asked for comes and goes with the next fixed step; this does it at once. With `bForce` every group
    // comes or goes anew.
    virtual void UpdateItems(bool bForce) {}
    // The object of that name on the display, for what flies there; none while there is no display.
    virtual engine::Object GetHudTransform(std::string_view componentName) const { return {}; }
    // Puts the counters to the player's coins and pet points without rolling.
    virtual void ImmediateUpdateCoinPetPoint() {}
    virtual void RefreshHeart() {}
    // The buttons that tell what a subscriber has.
    virtual void ShowBuffBoard() {}

    // The hearts show one more than there are: the lost one is still to be seen breaking.
    bool m_bShowFakeHeart = false;
    // Coins and pet points that the player owns, and that the counters show only once the answer has gone.
    [[nodiscard]] std::shared_ptr<void> HoldBack(const GameRewards& rewards) const;
    int HeldBack(HudFlyEffect counter) const { return (*s_heldBack)[static_cast<int>(counter)]; }

    // Icons of that kind fly to their counter, one after the other. Answers the seconds until the last one has landed,
    // 0 where none flies.
    virtual float PlayFlyEffect(HudFlyEffect effect, engine::Object from, int addnum) { return 0; }
    // What liking another player has brought flies to its counter, which grows when it lands; a moment later the action
    // runs.
    virtual void PraiseUser(engine::Object from, int points, Action landed);
    // Rewards that the player has already fly to their places. There is a start for each of them. The action runs once,
    // when all is over.
    void FlyOwned(const GameRewards& rewards, const std::vector<engine::Object>& from, Action endCb) {
        FlyOwned(rewards, from, std::move(endCb), FlightTimes());
    }
    void FlyOwned(const GameRewards& rewards, const std::vector<engine::Object>& from, Action endCb, FlightTimes times);
    // The same for what is granted by this. The counters grow after `goldDelayTime` seconds.
    void PlayFlyRewards(const GameRewards& rewards, const std::string& source, const std::vector<engine::Object>& from,
                        Action endCb, float goldDelayTime);
    void PlayFlyRewards(const GameRewards& rewards, const std::string& source, engine::Object from, Action endCb = {},
                        float goldDelayTime = 0) {
        PlayFlyRewards(rewards, source, std::vector<engine::Object>(rewards.Items.size(), from), std::move(endCb),
                       goldDelayTime);
    }
    // Items that the player has already fly into the menu, which opens for them; the action runs once, when they have
    // landed. FlyItem leaves the menu as it is.
    virtual void PlayFlyItem(PurchasedItem item, engine::Object from, int num, Action endCb);
    virtual void FlyItem(PurchasedItem item, engine::Object from, int num, Action endCb);
    virtual void PlayFlyItems(const std::vector<PurchasedItem>& items, const std::vector<engine::Object>& froms,
                              const std::vector<int>& nums, Action endCb);

    // Where the button of the daily tasks is.
    virtual engine::Vector3 GetTaskBtnPos() const { return {}; }

private:
    using Amounts = std::array<int, 3>;  // of each HudFlyEffect
    // What is held back before there is a display counts on it, too.
    static inline const std::shared_ptr<Amounts> s_heldBack = std::make_shared<Amounts>();
};
