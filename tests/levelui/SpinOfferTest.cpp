// The wheel that may save a lost level, with tables of the test's own.
#include "core/TestFacts.h"
#include "economy/PaymentManager.h"
#include "engine/scene/Button.h"
#include "events/ActivityManager.h"
#include "levelui/PlayedLevel.h"
#include "levelui/SpinOffer.h"
#include "ui/UIWindowManager.h"

namespace {

// All sectors bring the same.
class SpinOfferTest : public PlayedLevel {
protected:
    SpinOffer& OpenWheel(const std::string& prize) {
        std::string rows;
        for (int i = 0; i < 12; ++i) rows += prize + " 1 0 0\n";
        m_tables.Texts["GameEndLuckyDrawReward"] = rows;
        BaseManager::Create<ActivityManager>();
        m_window = Windows->CreateWindow("UIGameEnd", UIAnchor::Bottom, false);
        m_window->ShowWindow();
        m_offer.emplace(*m_window, [] { ++Saved; });
        m_offer->Open(true);
        return *m_offer;
    }
    void TearDown() override {
        m_offer.reset();
        PlayedLevel::TearDown();
    }
    void Run(double seconds) {
        for (double time = 0; time < seconds; time += Frame) {
            PlayAll(Frame);
            m_offer->Update();
        }
    }
    bool IsOffered() const { return m_window->mUIObject.Find("WatchVideoHintBoard").IsActive(); }
    void Click(const char* button) const { m_window->GetChildComponent<engine::Button>(button)->Click(); }

    static inline int Saved = 0;

private:
    TestTexts m_tables;
    Videos m_videos;
    UIWindow* m_window = nullptr;
    std::optional<SpinOffer> m_offer;
};

TEST_F(SpinOfferTest, IsOpenForNineSeconds) {
    OpenWheel("1 gold:5");
    Run(8.5);
    EXPECT_TRUE(IsOffered());
    Run(1);
    EXPECT_FALSE(IsOffered());
}

TEST_F(SpinOfferTest, ATurnMaySaveTheLevelAndThenItRests) {
    Saved = 0;
    SpinOffer& offer = OpenWheel("1 item:9-1");
    Click("PlayVideoBtn");
    Run(8);
    EXPECT_EQ(Saved, 0);
    Click("GetBtn");
    EXPECT_EQ(Saved, 1);
    offer.Open(true);
    EXPECT_FALSE(IsOffered());
    Run(120);
    offer.Open(true);
    EXPECT_TRUE(IsOffered());
}

TEST_F(SpinOfferTest, CoinsLeaveTheLevelLost) {
    Saved = 0;
    OpenWheel("1 gold:5");
    const int before = PaymentManager::GetInstance().Coins();
    Click("PlayVideoBtn");
    Run(8);
    Click("GetBtn");
    EXPECT_EQ(Saved, 0);
    EXPECT_EQ(PaymentManager::GetInstance().Coins(), before + 5);
}

}  // namespace
