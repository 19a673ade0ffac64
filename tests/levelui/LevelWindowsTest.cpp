// The windows around a level, on a scene without a level.
#include "leveldata/CapsConfig.h"
#include "levelui/LevelScene.h"
#include "levelui/UIGameBackground.h"
#include "levelui/UIGameEnd.h"
#include "levelui/UIGameEndConfirm.h"
#include "levelui/UIStageTarget.h"
#include "levelui/WindowsInLevel.h"
#include "play/LevelKind.h"

namespace {

class LevelWindowsTest : public LevelScene {
protected:
    UIStageTarget& ShowBanner(const std::array<int, 4>& counts) {
        AskFor(counts);
        auto& banner = *Windows->GetUIWindow<UIStageTarget>();
        banner.Mode = TargetMode::StageTarget;
        banner.ShowWindow();
        PlayAll(1);
        return banner;
    }

    static std::vector<float> PlacesOfShown(const UIStageTarget& banner) {
        std::vector<float> places;
        for (int i = 1; i <= 4; ++i) {
            const engine::Object group = banner.mUIObject.Find("Icon" + std::to_string(i)).Parent();
            if (group.IsActive()) places.push_back(group.LocalPosition().x);
        }
        return places;
    }
};

TEST_F(LevelWindowsTest, TheBannerPlacesAsManyTargetsAsTheLevelHas) {
    const std::pair<std::array<int, 4>, std::vector<float>> cases[] = {{{7, 0, 0, 0}, {0}},
                                                                       {{7, 8, 0, 0}, {-50, 60}},
                                                                       {{7, 8, 9, 0}, {-100, 0, 100}},
                                                                       {{7, 8, 9, 1}, {-160, -50, 60, 170}}};
    for (const auto& [counts, places] : cases) {
        UIStageTarget& banner = ShowBanner(counts);
        EXPECT_EQ(PlacesOfShown(banner), places);
        banner.HideWindow(false);
    }
}

TEST_F(LevelWindowsTest, OtherNoticesShowNoTargets) {
    UIStageTarget& banner = ShowBanner({7, 8, 0, 0});
    banner.HideWindow(false);
    banner.Mode = TargetMode::AutoResort;
    banner.ShowWindow();
    PlayAll(1);
    EXPECT_FALSE(banner.mUIObject.Child("CollectBoard").IsActive());
    EXPECT_TRUE(banner.mUIObject.Child("AutoResortBoard").IsActive());
}

TEST_F(LevelWindowsTest, PlayGoesOnWhenTheFirstTargetHasArrived) {
    static int begins;
    begins = 0;
    std::vector<int> arrived;
    UIStageTarget& banner = ShowBanner({7, 8, 9, 0});
    banner.ShowTargetEffect(
        {}, [&](int slot) { arrived.push_back(slot); }, [] { ++begins; });
    EXPECT_EQ(begins, 0);
    PlayAll(2);
    EXPECT_EQ(begins, 1);
    EXPECT_EQ(arrived, std::vector<int>({0, 1, 2}));
    EXPECT_FALSE(banner.Visible());
}

TEST_F(LevelWindowsTest, PlayGoesOnAtOnceWithoutTargets) {
    static bool hasBegun;
    hasBegun = false;
    ShowBanner({}).ShowTargetEffect(
        {}, [](int) {}, [] { hasBegun = true; });
    EXPECT_TRUE(hasBegun);
}

TEST_F(LevelWindowsTest, TheBonusOfTheLastMoveEndsBeforeItCanBeSkipped) {
    WindowsInLevel windows;
    windows.ShowUI();
    PlayAll(1);
    windows.ShowEndBonus(1);
    PlayAll(0.05);
    windows.HideUI();
    PlayAll(2);
    EXPECT_FALSE(Windows->IsVisible("UIQuickEnd"));
}

TEST_F(LevelWindowsTest, AQuestionIsAnsweredOnce) {
    static int paid;
    paid = 0;
    auto& question = *Windows->GetUIWindow<UIGameEndConfirm>();
    question.SetButtonEvent({}, [] { ++paid; }, {});
    question.ShowNormal(TBlockColor::Red, 3);
    question.ShowWindow();
    PlayAll(1);
    const auto pay = question.mUIObject.Get<engine::Button>("PlayOnWithPayBtn");
    pay->Click();
    pay->Click();
    EXPECT_EQ(paid, 1);
}

// Some stores never answer, and on phones no box may wait for them.
TEST_F(LevelWindowsTest, TheOfferToPlayOnStaysUntilItsPackIsPaid) {
    auto& offer = *Windows->GetUIWindow<UIGameEnd>();
    offer.PopUp(false);
    PlayAll(1);
    offer.mUIObject.Get<engine::Button>("PlayOnWithBuy1")->Click();
    PlayAll(1);
    EXPECT_TRUE(offer.IsPopUp());
}

TEST_F(LevelWindowsTest, SweetsThatStayAfterALossAreLit) {
    auto& question = *Windows->GetUIWindow<UIGameEndConfirm>();
    const auto lit = [&](int energy) {
        question.ShowFestival(energy);
        int count = 0;
        for (const char* sweet : {"SpriteEnergy1", "SpriteEnergy2", "SpriteEnergy3"})
            count += question.mUIObject.Get<engine::Sprite>(sweet)->SpriteName() == "christmas_candy_big" ? 1 : 0;
        return count;
    };
    EXPECT_EQ(lit(3), 2);
    EXPECT_EQ(lit(1), 0);
}

TEST_F(LevelWindowsTest, BehindALevelLiesItsAreaOrItsRun) {
    struct Run : LevelKind {
        Run() : LevelKind("Run") {}
        bool IsOfRun() const override { return true; }
        std::string Background() const override { return "Lagoon"; }
    } run;
    const auto ends = std::exchange(CapsConfig::MapAreaEndStageArray, {20, 40});
    auto& background = *Windows->GetUIWindow<UIGameBackground>();
    const auto shown = [&background](LevelKind& kind, int stage) {
        kind.Choose(stage);
        background.ShowGameBackground();
        std::string names;
        for (const char* place : {"Background1", "Background2"})
            if (const engine::Object picture = background.mUIObject.Child(place); picture.IsActive())
                names += picture.Get<engine::Sprite>()->SpriteName();
        return names;
    };
    EXPECT_EQ(shown(LevelKind::Plain(), 20), "Area1");
    EXPECT_EQ(shown(LevelKind::Plain(), 21), "Area2");
    EXPECT_EQ(shown(run, 21), "Lagoon");
    CapsConfig::MapAreaEndStageArray = ends;
}

}  // namespace
