#include "cloud/CloudStore.h"
#include "economy/PlayerFixture.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/services/Device.h"
#include "notices/UIServerNotice.h"
#include "ui/WindowFixture.h"

namespace {

class ServerNoticeTest : public testing::Test {
protected:
    ServerNoticeTest() {
        Add("see", "url", "https://play.example.org/");
        Add("bad", "url", "file:///etc/passwd");
        Add("last", "", "");
    }

    void Add(const std::string& content, const std::string& type, const std::string& argument) {
        NoticeItem& notice = Store.LocalNotice.emplace_back();
        notice.DialogContent = content;
        notice.OKType = type;
        notice.OKContent = argument;
    }

    std::string Show() {
        Window().PopUp(false);
        Screen.Play(1);
        return Window().GetChildComponent<engine::Label>("MessageLabel")->Text();
    }
    // Whether the window stays.
    bool Accept() {
        Window().GetChildComponent<engine::Button>("OKBtn")->Click();
        Screen.Play(1);
        return Window().Visible();
    }
    UIServerNotice& Window() { return *Screen.Windows->GetUIWindow<UIServerNotice>(); }

    TestProfile Player;
    TestWindows Screen;
    CloudStore Store;
};

}  // namespace

TEST_F(ServerNoticeTest, EachNoticeIsShownOnceAndLeadsToItsPage) {
    EXPECT_EQ(Show(), "see");
    EXPECT_TRUE(Accept());
    EXPECT_EQ(engine::Device::LastOpenedAddress(), "https://play.example.org/");
    Window().Close();
    Screen.Play(1);
    EXPECT_EQ(Show(), "bad");
    EXPECT_FALSE(Accept()) << "only pages of the web are opened";
    EXPECT_EQ(engine::Device::LastOpenedAddress(), "https://play.example.org/");
    EXPECT_FALSE(Window().IsOver());
    EXPECT_EQ(Show(), "last");
    EXPECT_FALSE(Accept());
    EXPECT_TRUE(Window().IsOver());
    EXPECT_FALSE(DB::GetString("ServerNotice").empty()) << "what was read stays so in the next run";
}
