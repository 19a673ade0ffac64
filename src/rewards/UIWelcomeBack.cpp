#include "rewards/UIWelcomeBack.h"

#include <algorithm>

#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "core/Stored.h"
#include "economy/RewardGranter.h"
#include "economy/UINewItem.h"
#include "engine/scene/Label.h"
#include "engine/scene/Object.h"
#include "leveldata/GameRewards.h"
#include "map/MapWindows.h"
#include "rewards/RefreshReward.h"
#include "ui/MapVisit.h"
#include "ui/UIWindowManager.h"

namespace {

// Until the player has been greeted, also when the game ends before.
Stored<int> s_daysAway{LogOut::GoesWithPlayer("WelcomeBackDays")};

}  // namespace

struct UIWelcomeBack::Gifts {
    int coins;
    int boosters;  // of each that is taken into a level
    int helpers;   // of each that is used in one
    int freeColourBombHours, freeHeartHours;
};

struct UIWelcomeBack::Greeting {
    int days;  // from so many on
    const char* text;
    Gifts gifts;
};

const UIWelcomeBack::Greeting* UIWelcomeBack::GreetingAfter(int days) {
    static constexpr Gifts Few{200, 1, 0, 1, 2}, More{500, 1, 0, 2, 4}, Many{1000, 2, 2, 6, 24};
    static constexpr Greeting Greetings[] = {
        {60, "I know you won't let me go, thank you for coming back!", Many},
        {40, "Hi, these are my gifts for you , and my heart is in it, did you see that?", Many},
        {30, "Today is the 30th day that you leave me. Thank you for coming back!", Many},
        {15, "Thank you for your coming. I won't sleep bad anymore. Here are my gifs for you!", More},
        {10, "A B C...U N I. It's success cause you came back. Here are my gifts for you!", Few},
        {7, "This time I'm so happy cause you not only look at me but also play me. Here are my gifts for you!", Few},
        {5, "You're back for me , so that's mean you don't forgot me. Here are my gifts for you!", Few},
    };
    const Greeting* found = std::ranges::find_if(Greetings, [&](const Greeting& one) { return days >= one.days; });
    return found == std::end(Greetings) ? nullptr : found;
}

void UIWelcomeBack::Offer(int daysAway) {
    if (!GameEnviroment::Instance().OpenWelcomeBack) return;
    s_daysAway = std::max(s_daysAway.Get(), daysAway);
    if (GreetingAfter(s_daysAway) == nullptr) return;
    MapVisit::Remind(UIWindowManager::Singleton->GetUIWindow<UIWelcomeBack>(), MapWindows::OfferSlot);
}

void UIWelcomeBack::OnCreate() {
    UIWindow::OnCreate();
    AddButtonClick("ClaimBtn", [] { UINewItem::ShowItems(); });
}

// Leaving takes the presents too.
bool UIWelcomeBack::OnBackKey() {
    UINewItem::ShowItems();
    return true;
}

void UIWelcomeBack::OnOpen() {
    UIWindow::OnOpen();
    const Greeting* greeting = GreetingAfter(s_daysAway);
    if (greeting == nullptr) return;
    s_daysAway = 0;
    GetChildComponent<engine::Label>("MainLabel")->SetText(greeting->text);
    Give(greeting->gifts);
}

void UIWelcomeBack::Give(const Gifts& gifts) {
    using enum PurchasedItem;
    const auto item = [](PurchasedItem kind, int count, int hours = 0) {
        return GameRewards::RewardValue{GameRewardType::Item, count, kind, engine::TimeSpan::FromHours(hours)};
    };
    std::vector<GameRewards::RewardValue> presents{item(Item_InfiniteHeart, 1, gifts.freeHeartHours),
                                                   item(ItemPreGame_AddEatColor, 1, gifts.freeColourBombHours),
                                                   {GameRewardType::Gold, gifts.coins},
                                                   item(ItemPreGame_AddEatColor, gifts.boosters),
                                                   item(ItemPreGame_AddBomb, gifts.boosters),
                                                   item(ItemPreGame_PlusStep, gifts.boosters)};
    const bool isBig = gifts.helpers > 0;
    if (isBig)
        for (const PurchasedItem helper :
             {ItemInGame_Exchange, ItemInGame_Hammer, ItemInGame_Rainbow, ItemInGame_Resort})
            presents.push_back(item(helper, gifts.helpers));

    mUIObject.Find("GiftBoard").SetActive(!isBig);
    mUIObject.Find("GiftBoard0").SetActive(isBig);
    const engine::Object board = mUIObject.Find(isBig ? "GiftBoard0" : "GiftBoard");
    for (size_t i = 0; i < presents.size(); ++i) RefreshReward(board.Find("Gift" + std::to_string(i)), presents[i]);
    UINewItem::Append(RewardGranter::Grant({presents}, "WelcomeBack"));
}
