/*
 * Checks the small parts that show numbers, times, pictures, styles, lists and placeholders. Most
 * tests build a piece of window from XML with Make(), give the part its value, let time pass with
 * Play() and compare what is shown. Read() turns a row of sprites into a text such as "4@-10 2@10
 * ", so picture and place are compared together. Tests that need a whole window store its XML with
 * Write() and open it through Windows.
 */
#include "core/GameEnviroment.h"
#include "engine/base/Time.h"
#include "engine/render/Texture.h"
#include "ui/CountDownLabel.h"
#include "ui/FramedSprite.h"
#include "ui/LabelStyles.h"
#include "ui/LayoutParts.h"
#include "ui/NumberDrawer.h"
#include "ui/UIDrawer.h"
#include "ui/UIGridController.h"
#include "ui/WindowFixture.h"
#include "ui/WindowHelper.h"

class DisplaysTest : public WindowTest {
protected:
    // A window's object with that content.
    engine::Object Make(const std::string& content) {
        // The parsed object serves as a template: the copy hangs on the window anchor, and the
        // original is destroyed so that it doesn't stay in the scene.
        const engine::Object original =
            engine::Templates::Parse("<Panel name=\"Root\">" + content + "</Panel>", "test");
        const engine::Object copy = original.Clone(Windows->UIAnchorObject(UIAnchor::Center));
        original.DestroyNow();
        return copy;
    }
    // The count sets how many characters a display has room for; several tests give it fewer than
    // the number needs.
    static std::string Slots(int count) {
        std::string xml;
        for (int i = 0; i < count; ++i) xml += "<Sprite name=\"Digit" + std::to_string(i) + "\"/>";
        return xml;
    }
    // The sprites that are seen, from the left: "A3@-10 ".
    static std::string Read(engine::Object display) {
        // The map sorts by x, whatever the order of the children. Two visible sprites at the same
        // x would appear as one.
        std::map<float, std::string> seen;
        for (const engine::Object child : display.Children())
            if (child.IsActive()) seen[child.LocalPosition().x] = child.Get<engine::Sprite>()->SpriteName();
        std::string text;
        for (const auto& [x, name] : seen) text += name + "@" + std::to_string(static_cast<int>(x)) + " ";
        return text;
    }
};

TEST_F(DisplaysTest, ALabelFollowsItsCountDown) {
    // Static, so that the lambda can read it without a capture. The value is assigned separately
    // because the initialiser of a static runs once, not at each run of the test.
    static int64_t left;
    left = 3661;
    const engine::Object root = Make(R"(<Label name="Time"><CountDownLabel/></Label>)");
    root.Get<CountDownLabel>("Time")->Show([] { return engine::TimeSpan::FromSeconds(static_cast<double>(left)); });
    const engine::Ref<engine::Label> label = root.Get<engine::Label>("Time");
    Play(0.1);
    // 3661 s are one hour, one minute and one second. A time below zero is shown as zero, not with
    // a minus sign.
    EXPECT_EQ("01:01:01", label->Text());
    left = -1;
    Play(0.1);
    EXPECT_EQ("00:00:00", label->Text());
}

TEST_F(DisplaysTest, NumbersStandWhereTheyShould) {
    struct Case {
        const char* fields;
        int number;
        const char* expected;
    };
    // The digits are 20 apart. Centred, two digits stand at -10 and 10 and three at -20, 0 and 20;
    // aligned to the right the last one is at 0, to the left the first one. With three slots 1234
    // loses its leading digit and 1000 shows three zeros, and a maxIntLenth above the number of
    // slots doesn't change that.
    for (const Case& one : {Case{"", 7, "7@0 "},
                            {"", 42, "4@-10 2@10 "},
                            {"", 305, "3@-20 0@0 5@20 "},
                            {"", 0, "0@0 "},
                            {"", 1234, "2@-20 3@0 4@20 "},
                            {"", 1000, "0@-20 0@0 0@20 "},
                            {"FilledWithZero=\"true\"", 7, "0@-20 0@0 7@20 "},
                            {"Align=\"Right\"", 42, "4@-20 2@0 "},
                            {"Align=\"Left\"", 42, "4@0 2@20 "},
                            {"maxIntLenth=\"9\"", 1234, "2@-20 3@0 4@20 "}}) {
        const engine::Object root =
            Make("<Object name=\"N\"><NumberDrawer " + std::string(one.fields) + "/>" + Slots(3) + "</Object>");
        root.Get<NumberDrawer>("N")->SetNumberRapid(one.number);
        EXPECT_EQ(one.expected, Read(root.Find("N"))) << one.fields << one.number;
    }
}

TEST_F(DisplaysTest, ANumberRollsToItsTargetAndSaysSoOnce) {
    const engine::Object root = Make("<Object name=\"N\"><NumberDrawer SurName=\"A\"/>" + Slots(3) + "</Object>");
    const auto number = root.Get<NumberDrawer>("N");
    int ends = 0;
    number->SetNumberRapid(0);
    number->OnNumberChangeFinished = [&] { ++ends; };
    // Each step takes one second divided by the steps still to go: 1/10 s to reach 1, 1/9 s more
    // to reach 2, and a whole second for the last. So 1 is reached after 0.1 s, 9 after about 1.93
    // s and 10 after about 2.93 s. The checks fall at 0.08, 0.18, 2.90 and 2.95 s.
    number->SetNumber(10, 1);
    Play(0.08);
    EXPECT_EQ(0, number->GetNumber());
    Play(0.1);
    EXPECT_EQ(1, number->GetNumber());
    // The last steps take a third, a half and the whole of the second; no frame between them is lost.
    Play(2.72);
    EXPECT_EQ(9, number->GetNumber());
    Play(0.05);
    EXPECT_EQ(10, number->GetNumber());
    EXPECT_EQ(1, ends);

    // A long frame doesn't shoot over the target, and the old target can be reached again.
    number->SetNumber(5, 0);
    number->SetNumber(10, 0.01f);
    // The clock is moved and OnUpdate() called by hand, so that the whole 0.1 s falls into one
    // frame, ten times the duration given.
    engine::Time::Advance(0.1);
    number->OnUpdate();
    EXPECT_EQ(10, number->GetNumber());

    number->SetNumberX(5);
    // The X counts as a character of its own, so the pair is centred like two digits. The SurName
    // stands before each sprite's name.
    EXPECT_EQ("AX@-10 A5@10 ", Read(root.Find("N")));
    number->SetEnable(false);
    EXPECT_EQ("", Read(root.Find("N")));
    // Setting a number brings back a display that was switched off.
    number->SetNumberRapid(15);
    EXPECT_EQ("A1@-10 A5@10 ", Read(root.Find("N")));
}

TEST_F(DisplaysTest, TimesAndFractionsFillTheirRow) {
    const engine::Object root =
        Make("<Object name=\"T\"><TimeNumber NumberXInterval=\"1\"/>" + Slots(10) +
             "</Object><Object name=\"F\"><FractionNumber NumberXInterval=\"1\"/>" + Slots(5) + "</Object>");
    const auto time = root.Get<TimeNumber>("T");
    const auto fraction = root.Get<FractionNumber>("F");
    // 3725 s are 1 h, 2 min and 5 s. With an interval of 1 the x of a sprite is also its place in
    // the row.
    time->SetSecond(3725);
    fraction->SetNumber(12, 30);
    Play(0.1);
    EXPECT_EQ("0@0 1@1 Colon@2 0@3 2@4 Colon@5 0@6 5@7 ", Read(root.Find("T")));
    EXPECT_EQ("1@0 2@1 Part@2 3@3 0@4 ", Read(root.Find("F")));
    // A thousand hours need four digits and fill all ten slots. The fraction has room for five:
    // 12345 loses its leading digit, and nothing is left for the 7 after the bar.
    time->SetSecond(3'600'000);
    fraction->SetNumber(12345, 7);
    Play(0.1);
    EXPECT_EQ("1@0 0@1 0@2 0@3 Colon@4 0@5 0@6 Colon@7 0@8 0@9 ", Read(root.Find("T")));
    EXPECT_EQ("2@0 3@1 4@2 5@3 Part@4 ", Read(root.Find("F")));
}

TEST_F(DisplaysTest, AMeshShowsASpriteOfItsAtlasAndGivesItBack) {
    const auto atlas = std::make_shared<engine::Atlas>("Test");
    engine::AtlasSprite sprite;
    sprite.Name = "Star";
    sprite.Page = std::make_shared<engine::Texture>(512, 512, engine::Texture::Format::Color);
    sprite.PixelWidth = 128;
    sprite.PixelHeight = 64;
    atlas->Add(sprite);
    const engine::Object root = Make(R"(<MeshPicture name="M" size="10 10"><MeshAtlas/></MeshPicture>)");
    const auto picture = root.Get<engine::MeshPicture>("M");
    const auto mesh = root.Get<MeshAtlas>("M");
    const engine::MeshPtr original = picture->Shape;
    mesh->SetAtlas(atlas);
    EXPECT_EQ("Star", mesh->SpriteName());
    // The sprite covers 128 of 512 pixels across, which is 0.25, and 64 of 512 down, which is
    // 0.125. The vertical coordinate is 1 at the top edge, so the lower edge is at 1 - 0.125 =
    // 0.875. Corner 2 is the upper right one and corner 0 the lower left.
    EXPECT_EQ((engine::Vector2{0.25f, 1}), picture->Shape->TextureCoordinates[2]);
    EXPECT_EQ((engine::Vector2{0, 0.875f}), picture->Shape->TextureCoordinates[0]);
    EXPECT_EQ(sprite.Page, picture->Look->Texture);
}

TEST_F(DisplaysTest, FramesPlayOnceAndLeaveTheirLastPicture) {
    const engine::Object root = Make(R"(<Sprite name="S"><FramedSprite prefix="Eye" frameCount="4" frameRate="10"
        bLoop="false" defaultSprite="Still"/></Sprite><Sprite name="Broken"><FramedSprite/></Sprite>)");
    const auto frames = root.Get<FramedSprite>("S");
    const auto sprite = root.Get<engine::Sprite>("S");
    frames->ResetToBeginningPos();
    std::string seen;
    for (int frame = 0; frame < 60; ++frame) {
        Play(Frame);
        // A name is added when it differs from the one before, so each picture appears once,
        // however many frames it lasts. An empty name is not recorded, because any text ends with
        // it.
        if (!seen.ends_with(sprite->SpriteName())) seen += sprite->SpriteName();
    }
    EXPECT_EQ("Eye2Eye3Eye4Still", seen);
    EXPECT_FALSE(frames->isPlaying);
    // The second sprite has a FramedSprite without any settings, which must stay quiet rather than
    // report an error in each frame.
    EXPECT_TRUE(Errors.empty());
}

TEST_F(DisplaysTest, LabelsFollowTitleAndLanguage) {
    GameEnviroment& build = GameEnviroment::Instance();
    // Skin and language are global, so they are copied here and put back at the end.
    const auto before = std::pair(build.CurSkin, build.CurLanguage);
    build.CurSkin = SkinName::Dunmarra;
    build.CurLanguage = Language::English;
    const engine::Object root = Make(R"(
        <Label name="Role" gradient="true" effect="Outline"><LabelColor MyColor="MainBtn"/></Label>
        <Label name="Heading" fontSize="20"><LabelFont2Localize englishFontSize="30"/></Label>
        <Label name="Styled" fontSize="20"><LabelLocalizeStyle><english fontSize="0"/><chinese fontSize="50"/>
            </LabelLocalizeStyle></Label>
        <Label name="Front" text="Hi" depth="7"><Label name="Back"><UILabelImgBoder/></Label></Label>
        <Object name="Hidden"><HideByEnglish/></Object>
        <UniIcon name="Icon" uiBoardIcon="Board" uiSingleIcon="Single"><Sprite name="Board"/><Sprite name="Single"/>
            </UniIcon>)");
    root.Get<UniIcon>("Icon")->SetIcon("UIBoard:Item_Coins", false);
    Play(0.1);
    const auto role = root.Get<engine::Label>("Role");
    EXPECT_FALSE(role->HasGradient());
    EXPECT_EQ(engine::LabelEffect::None, role->EffectStyle());
    EXPECT_EQ(engine::Color::White(), role->GetColor());
    EXPECT_EQ(30, root.Get<engine::Label>("Heading")->FontSize());
    // A size of 0 for the current language leaves the label's own 20, and the 50 for Chinese is
    // ignored.
    EXPECT_EQ(20, root.Get<engine::Label>("Styled")->FontSize());
    EXPECT_EQ("Hi", root.Get<engine::Label>("Front_boder")->Text());
    // The border is a label of its own with the same text, one depth below the front: 7 - 1 = 6.
    EXPECT_EQ(6, root.Get<engine::Label>("Front_boder")->Depth());
    EXPECT_FALSE(root.Find("Hidden").IsActive());
    // The part before the colon picks the child that shows the icon, the part after it names the
    // sprite; the other child is switched off.
    EXPECT_EQ("Item_Coins", root.Get<engine::Sprite>("Icon/Board")->SpriteName());
    EXPECT_FALSE(root.Find("Icon/Single").IsActive());
    std::tie(build.CurSkin, build.CurLanguage) = before;
}

TEST_F(DisplaysTest, AGroupTakesOneOfItsLayouts) {
    const engine::Object root = Make(R"(
        <Object name="Group"><UIGroupTransform linkTrans="A;B;C"><groupDatas pos="1 0 0;2 0 0"/></UIGroupTransform>
            <Object name="A"/><Object name="B"/><Object name="C"/></Object>)");
    const auto group = root.Get<UIGroupTransform>("Group");
    // The layout has two positions for three linked objects. A and B take them in order, and C,
    // which has none, is switched off.
    group->SetGroup(0);
    EXPECT_EQ(2, root.Find("B").LocalPosition().x);
    EXPECT_FALSE(root.Find("C").IsActive());
    // There is one layout, so 3 is out of range. That is reported as an error, not thrown, and the
    // group can still be used afterwards.
    group->SetGroup(3);
    ASSERT_EQ(1u, Errors.size());
    group->SetActivite(false);
    EXPECT_FALSE(root.Find("A").IsActive());
}

TEST_F(DisplaysTest, TheOverlayKeepsWhatIsDrawnEachFrame) {
    UIDrawer overlay;
    // What is drawn again under the same name reuses its object: after three frames there are two
    // objects, not six.
    for (int frame = 0; frame < 3; ++frame) {
        overlay.DrawText("text", 10, 20, "7");
        overlay.DrawNumber("number", 0, 0, 3.3f, "N", 10, 2, 2);
        overlay.Update();
    }
    EXPECT_EQ(2, overlay.Count());
    const engine::Object number = engine::Scene::Find("Number(Clone)");
    // 3.3 is shown with two decimals, as 3, point, 3 and 0.
    EXPECT_EQ("N3@10 NPoint@20 N3@30 N0@40 ", Read(number));
    overlay.DrawText("text", 10, 20, "7");
    overlay.Update();
    // The number wasn't drawn again before this Update(), so it is gone.
    EXPECT_EQ(1, overlay.Count());

    for (int i = 0; i < 150; ++i) overlay.DrawText("many" + std::to_string(i), 0, 0, "x");
    overlay.Update();  // drops the first text
    overlay.Update();
    // None of the 150 texts is drawn again. This Update() removed a hundred of them and the next
    // one removes the other fifty, so a large number doesn't vanish in one call.
    EXPECT_EQ(50, overlay.Count());
    overlay.Update();
    EXPECT_EQ(0, overlay.Count());

    overlay.DrawText("wrong", 0, 0, "x", 9, {}, 20);
    EXPECT_EQ("Use Undefine PrefabID : 9 When Draw wrong", Errors.back());
}

TEST_F(DisplaysTest, AGridHasARowForEachItem) {
    struct Item : UIGridItem {
        void Dispose() override { ++Disposed; }
        int Disposed = 0;
    };
    Write("List",
          R"(<Panel name="List"><Grid name="Rows" cellHeight="50" perLine="1"><Widget name="Row"/></Grid></Panel>)");
    UIWindow& window = *Windows->CreateWindow("List", UIAnchor::Center, false);
    // A grid name that the window doesn't have is refused at construction, before a row is made.
    EXPECT_THROW(UIGridController<Item>(window, "None", "Row"), engine::Error);
    UIGridController<Item> grid(window, "Rows", "Row");
    std::vector<std::shared_ptr<Item>> items;
    for (int i = 0; i < 5; ++i) items.push_back(std::make_shared<Item>());
    // All five items get their rows at once, but only the first three are shown.
    grid.SetDataSource(items, 3);
    EXPECT_TRUE(items[2]->Row().IsActive());
    EXPECT_FALSE(items[3]->Row().IsActive());
    EXPECT_EQ("Row_4", items[4]->Row().Name());

    int selections = 0;
    grid.OnSelected.Add(engine::Free([&](const std::shared_ptr<Item>&) { ++selections; }));
    grid.SetSelectedItem(items[1]);
    grid.Remove(items[1]);
    // Removing the selected item clears the selection, and that is reported like a choice: one
    // call for selecting, one for removing.
    EXPECT_EQ(2, selections);
    EXPECT_EQ(nullptr, grid.SelectedItem());
    EXPECT_EQ(1, items[1]->Disposed);
    EXPECT_EQ(4u, grid.Items().size());
    // Item 2 has moved up into the gap and stands one cell height, 50, below item 0.
    EXPECT_EQ(-50, items[2]->Row().LocalPosition().y - items[0]->Row().LocalPosition().y);
    grid.RemoveAll();
    grid.AddItem(items[1]);
    // Ids go on counting after RemoveAll(): five items came before, so this one gets 5, although
    // it was in the grid already.
    EXPECT_EQ(5, items[1]->Id);
}

TEST_F(DisplaysTest, PlaceholdersStandInUntilTheDataComesOrIsLate) {
    Write("Wait", R"(<Panel name="Wait"><Object name="Data"/>
        <Label name="Dots" active="false"><LoadingConnector loadingLabel="." transfromToLoad="Data"/></Label></Panel>)");
    UIWindow& window = *Windows->CreateWindow("Wait", UIAnchor::Center, false);
    window.ShowWindow();
    int timeOuts = 0;
    // Time passes in half seconds with WindowHelper::Update() after each, so a time-out has many
    // chances to be reported a second time.
    const auto wait = [&](double seconds) {
        for (double time = 0; time < seconds; time += 0.5) {
            Play(0.5);
            WindowHelper::Update();
        }
    };
    WindowHelper::LoadingData(window, true, engine::Free([&] { ++timeOuts; }));
    EXPECT_FALSE(window.mUIObject.Find("Data").IsActive());
    Play(1.2);
    EXPECT_EQ(". . ", window.GetChildComponent<engine::Label>("Dots")->Text());
    wait(20);
    EXPECT_EQ(1, timeOuts);
    WindowHelper::LoadingData(window, true, engine::Free([&] { ++timeOuts; }));
    // The data has come, so the time-out that was running must not be reported afterwards.
    WindowHelper::LoadingData(window, false);
    wait(20);
    EXPECT_EQ(1, timeOuts);
    EXPECT_TRUE(window.mUIObject.Find("Data").IsActive());
    // What another window has loaded says nothing of this one.
    UIWindow& other = *Windows->CreateWindow("Loading", UIAnchor::Center, false);
    WindowHelper::LoadingData(window, true, engine::Free([&] { ++timeOuts; }));
    WindowHelper::LoadingData(other, false);
    wait(20);
    EXPECT_EQ(2, timeOuts);
}

TEST_F(DisplaysTest, ABoardIsAsHighAsWhatIsShownOnIt) {
    const engine::Object content = Make(R"(<Object name="Content"><FittedBoard title="70" gap="10" foot="30"/>
        <Sprite name="Board"/><Object name="Parts"><Widget name="First" size="10 100"/>
        <Grid name="Rows" cellHeight="40" perLine="2"><Object name="A"/><Object name="B"/><Object name="C"/></Grid>
        <Widget name="Last" size="10 50"/></Object></Object>)")
                                       .Find("Content");
    const auto board = content.Get<FittedBoard>();
    board->Fit();
    // Three cells at two per line make two rows of 40, which gives the 80. A gap stands between
    // neighbouring parts, not before the first or after the last, and the sum is 350.
    EXPECT_EQ(board->Height(), 70 + 100 + 10 + 80 + 10 + 50 + 30);
    // The content moves up by half the height, which keeps the board centred: 350 / 2 = 175.
    EXPECT_EQ(content.LocalPosition().y, board->Height() / 2);
    content.Find("First").SetActive(false);
    board->Fit();
    // A hidden part takes its gap with it, so the height falls by 100 + 10 to 240.
    EXPECT_EQ(board->Height(), 70 + 80 + 10 + 50 + 30);
    // Measured from the top edge to the middle of the part: title, grid, gap and half of its own
    // 50.
    EXPECT_EQ(content.Find("Last").LocalPosition().y, -(70 + 80 + 10 + 25));
}

// A window with 200 widgets must not cost the frame in which it is opened.
TEST_F(DisplaysTest, ALargeWindowShowsQuicklyTheSecondTime) {
    std::string content;
    for (int i = 0; i < 50; ++i)
        content += R"(<Sprite name="Row"><Button/><ShowSimpleUIEffect/><Label name="A" text="Row"/><Label name="B"/>
            <Sprite name="C"/></Sprite>)";
    Write("Large", "<Panel name=\"Large\">" + content + "</Panel>");
    UIWindow& window = *Windows->CreateWindow("Large", UIAnchor::Center, false);
    // Each of the 50 rows has four widgets: the row itself, two labels and a sprite. Button and
    // effect add none.
    ASSERT_EQ(200u, window.mUIObject.GetAll<engine::Widget>().size());
    double best = 1;
    for (int round = 0; round < 10; ++round) {
        const double start = engine::Time::RealTime();
        window.ShowWindow();
        RunFrame();  // its first picture counts too
        const double seconds = engine::Time::RealTime() - start;
        // The first round is left out because it pays for what is prepared once. Of the others the
        // fastest counts, since it is the least disturbed by whatever else the machine does.
        if (round > 0) best = std::min(best, seconds);
        window.HideWindow(false);
    }
    // Goes into the test report, so the time can be followed even while it stays below the limit
    // of one millisecond.
    RecordProperty("microseconds", static_cast<int>(best * 1e6));
    EXPECT_LT(best, 0.001);
}
