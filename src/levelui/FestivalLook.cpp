/*
 * Switches the shared result and quit windows between the road's look and a festival's. Both looks
 * are set through the same named objects, so a window that was used for one can be shown for the
 * other. Christmas counts lives as candies, while other festivals get a single energy picture.
 */
#include "levelui/FestivalLook.h"

#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "events/ChristmasActivity.h"

namespace {

// The life that was just lost blinks.
void ShowLives(engine::Object candies, int lives) {
    // With 2 lives left, candies 1 and 2 are full and the third is grey and blinks. With all lives
    // left, no index equals the count and nothing blinks.
    for (int i = 0; i < ChristmasActivity::MaxEnergyCount; ++i) {
        const engine::Object candy = candies.Find("SpriteEnergy" + std::to_string(i + 1));
        candy.Get<engine::Sprite>()->SetSprite(i < lives ? "christmas_candy_big" : "christmas_candy_big_gray");
        candy.Get<engine::TweenAlpha>()->SetEnabled(i == lives);
    }
}

}  // namespace

void FestivalLook::OnResult(engine::Object window, const FestivalActivity* festival) {
    constexpr float BesideRetry = 116, AboveBest = 16;
    const bool isFestival = festival != nullptr, hasLives = isFestival && festival->type == FestivalType::Christmas;
    for (const char* name : {"RetryBtn", "RetryBtn1", "MaxScoreValue"}) window.Find(name).SetActive(!isFestival);
    window.Find("NextLevelBtn").SetLocalX(isFestival ? 0 : BesideRetry);
    window.Find("CurrentScoreValue").SetLocalY(isFestival ? 0 : AboveBest);
    window.Find("ActivityQuitBtn").SetActive(isFestival);
    window.Find("ActivityEnergySprite").SetActive(isFestival && !hasLives);
    window.Find("ChristmasEnergy").SetActive(hasLives);
    if (!isFestival) return;
    // The hearts are hidden for a festival but not switched on again here for the road.
    for (const char* name : {"HeartFull", "HeartBroken"}) window.Find(name).SetActive(false);
    if (hasLives) ShowLives(window.Find("ChristmasEnergy"), festival->GetActivityEnergy());
}

void FestivalLook::OnQuestion(engine::Object window, const FestivalActivity& festival) {
    const bool hasLives = festival.type == FestivalType::Christmas;
    // The second text is for a player with fewer than 2 lives, so for the last one as well as for
    // none.
    const char* text = !hasLives                          ? "UIChallengeQuitAlert"
                       : festival.GetActivityEnergy() < 2 ? "Christmas_Quit_Des2"
                                                          : "Christmas_Quit_Des1";
    window.Get<engine::Label>("LabelDes")->SetText(engine::Localization::Get(text));
    window.Get<engine::Sprite>("HeartIcon")->SetSprite("UIActivity", hasLives ? "christmas_candy_big" : "Pumpkin");
}
