/*
 * Plays animations through the builders of AgileManager and checks when they start, when they end
 * and what they leave behind. A test usually puts its own animations into the shared
 * AgileScriptableObject::Instance with Define, takes a builder from one of the modes, chains
 * settings on it and hands it over with Play. Run then advances the frames, and callbacks that
 * count or append to a string record what happened in which order. The last tests leave playing
 * aside and check the records, the tools that edit them, and the files they are saved to.
 */
#include "AnimTest.h"
#include "anim/MergeAgileScriptableObject.h"
#include "anim/StoredItem.h"
#include "engine/base/Place.h"
#include "engine/services/Files.h"

using engine::Object;
using engine::Vector3;

TEST_F(AnimTest, EveryStoredAnimationMovesAndEnds) {
    for (const std::string& name : AgileScriptableObject::Instance->GetAllAgileNames()) {
        SCOPED_TRACE(name);
        EXPECT_FALSE(AgileScriptableObject::Instance->GetDatas(name)->empty());
        int ends = 0;
        Object flying;
        const auto builder = AgileManager::Mode1(name);
        // The callback holds a reference to a local of this round, so the animation has to end
        // within the round, which the checks below demand.
        builder->Image(AgileAtlas::UISingle, "BoxGold").FromTo({-100, 0}, {100, 200}).OnAllComplete([&] { ++ends; });
        builder->OnStart([&](Object object) { flying = object; }).Play();
        const float seconds = builder->GetDuration();
        EXPECT_GE(seconds, 0.2f);
        Run(seconds * 0.5);
        EXPECT_TRUE(flying.IsActive());
        EXPECT_EQ(ends, 0);
        // The extra 0.2 seconds leave room for the frames in which the end is noticed; a single
        // end is expected even so.
        Run(seconds * 0.5 + 0.2);
        EXPECT_EQ(ends, 1);
        EXPECT_FALSE(flying.IsActive());
    }
}

TEST_F(AnimTest, ItemsPlayOneAfterAnotherAndTellSo) {
    Define("Walk", {Move({10, 0}, 0.1f), Move({0, 20}, 0.1f), Move({5, 0}, 0.1f)});
    const Object walker = MakeSprite("Walker", {1, 2});
    std::vector<int> items;
    int ends = 0;
    AgileManager::Mode2("Walk", walker)
        ->OnSubItemComplete([&](int item) { items.push_back(item); })
        .OnAllComplete([&] { ++ends; })
        .Play();
    Run(0.6);
    // Items are numbered from 1, not from 0.
    EXPECT_EQ(items, (std::vector<int>{1, 2, 3}));
    EXPECT_EQ(ends, 1);
    // The moves add up on the starting place: 1 + 10 + 5 = 16 and 2 + 20 = 22.
    EXPECT_EQ(walker.LocalPosition(), Vector3(16, 22));
    // It stays there until it is hidden.
    walker.SetActive(false);
    // Hiding undoes the whole walk, so the object can be shown again where it was made.
    EXPECT_EQ(walker.LocalPosition(), Vector3(1, 2));
}

TEST_F(AnimTest, AnimationsOfOneObjectWaitForEachOtherAndAllEnd) {
    Define("Pop", {Grow({1, 1, 1}, {2, 2, 1}, 0.2f)});
    Define("Step", {Move({10, 0}, 0.2f)});
    Define("Swell", {Grow({1, 1, 1}, {3, 3, 1}, 0.2f)});
    const Object star = MakeSprite("Star");
    std::string ends;
    const auto play = [&](const char* name, char sign) {
        // The sign is copied because the callback runs long after play has returned; ends outlives
        // all the frames and is taken by reference.
        AgileManager::Mode2(name, star)->OnAllComplete([&ends, sign] { ends += sign; }).Play();
    };
    play("Pop", 'a');
    Run(0.1);
    play("Pop", 'b');  // goes on already, so they end together
    play("Step", 'c');
    play("Swell", 'd');
    // It is now 0.3 seconds: Pop ended at about 0.2 for both callers, while Step waited for it and
    // runs until about 0.4.
    Run(0.2);
    EXPECT_EQ(ends, "ab");
    // At 0.5 seconds Step is over, and Swell, which began after it, runs until about 0.6.
    Run(0.2);
    EXPECT_EQ(ends, "abc");
    Run(0.3);
    EXPECT_EQ(ends, "abcd");
    // Each began with the size that the star had at first.
    EXPECT_EQ(star.LocalScale(), Vector3(3, 3, 1));
    star.SetActive(false);
    // The size comes back from before the first of the animations, not from between them.
    EXPECT_EQ(star.LocalScale(), Vector3(1, 1, 1));
}

TEST_F(AnimTest, AnItemThatMovesNothingEndsAtOnce) {
    // The second item would take a whole second, but it is marked as hanging. The end therefore
    // has to come soon after the first item's 0.1 seconds, well before the 0.25 that are run.
    Define("Still", {Move({10, 0}, 0.1f), [](AgileData& item) {
                         Move({5, 0}, 1)(item);
                         item.posData->hanging = true;
                     }});
    // The position wants a target that the builder below never gets, and alpha is switched on with
    // nothing else set for it.
    Define("Late", {[](AgileData& item) {
               item.useAlpha = true;
               item.usePos = true;
               item.posData = std::make_shared<TweenerData_Pos>();
               item.posData->posType = TweenerData_Pos::MoveType::MoveToTarget;
               item.posData->duration = 1;
           }});
    int ends = 0;
    const Object object = MakeSprite("Object");
    AgileManager::Mode2("Still", object)->OnAllComplete([&] { ++ends; }).Play();
    Run(0.25);
    EXPECT_EQ(ends, 1);
    // Without the target that it needs: an error, and an end.
    AgileManager::Mode2("Late", object)->OnAllComplete([&] { ++ends; }).Play();
    // The item's duration is 1 second, so an end within 0.1 shows that the failed item isn't
    // waited for.
    Run(0.1);
    EXPECT_EQ(ends, 2);
    // Taking the errors also empties the log; left there, the expected one would fail the test in
    // TearDown.
    const std::vector<std::string> errors = TakeErrors();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("needs a target"), std::string::npos);
}

TEST_F(AnimTest, DelaysCountFromTheMakingOfTheBuilder) {
    Define("Step", {Move({10, 0}, 0.1f)});
    const Object object = MakeSprite("Object");
    bool started = false;
    const auto builder = AgileManager::Mode2("Step", object);
    // The delay ends 0.5 seconds after the builder was made, although Play comes only at 0.2.
    // Nothing has started at 0.48, but it has at 0.54; counted from Play, it would have been 0.7.
    builder->Dely(0.5f).OnStart([&](Object) { started = true; });
    Run(0.2);
    builder->Play();
    Run(0.28);
    EXPECT_FALSE(started);
    Run(0.06);
    EXPECT_TRUE(started);

    // One that can't be played doesn't hold up the others, and its caller hears of the end.
    int ends = 0;
    // With a delay the unknown name comes up only after Play has returned, so it is logged and the
    // end is still reported. Without one, as in the last check, Play itself throws.
    AgileManager::Mode2("Nobody", object)->Dely(0.1f).OnAllComplete([&] { ++ends; }).Play();
    AgileManager::Mode2("Step", object)->Dely(0.1f).OnAllComplete([&] { ++ends; }).Play();
    Run(0.4);
    EXPECT_EQ(ends, 2);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_THROW(AgileManager::Mode2("Nobody", object)->Play(), engine::Error);
}

TEST_F(AnimTest, FlyingObjectsComeFromThePoolAndGoBack) {
    // Move only supplies the record and its duration here. With MoveToTarget the way comes from
    // the builder's FromTo and ThenTo.
    Define("Fly", {[](AgileData& item) {
               Move({}, 0.2f)(item);
               item.posData->posType = TweenerData_Pos::MoveType::MoveToTarget;
           }});
    Object first, second;
    Vector3 end;
    const Object carried = MakeSprite("Carried");
    AgileManager::Mode1("Fly")
        ->Object(carried)
        .FromTo({10, 20}, {110, 20})
        .ThenTo({110, 220})
        .OnStart([&](Object object) { first = object; })
        .OnAllComplete([&] { end = first.Position(); })
        .Play();
    // The start is reported within Play when there is no delay, so first is already set here.
    EXPECT_EQ(carried.Parent(), first);
    Run(0.1);
    // Half of the way, measured along it.
    EXPECT_NEAR(first.Position().x, 110, 1);
    // The two legs are 100 and 200 long, so half of the 300 ends 50 up the second leg, at 20 + 50
    // = 70. At 1500 units a second a tiny shift in time moves it far, hence the wide tolerance.
    EXPECT_NEAR(first.Position().y, 70, 20);
    Run(0.2);
    EXPECT_NEAR(end.y, 220, 0.01);
    // The carried object is destroyed at the end, while the pooled one that carried it is only
    // switched off.
    EXPECT_FALSE(carried);
    EXPECT_FALSE(first.IsActive());

    // Hidden with everything else, it isn't handed out a second time.
    AgileManager::Mode1("Fly")->Object().FromTo({}, {50, 0}).OnStart([&](Object object) { first = object; }).Play();
    AgileManager::UIPanel().SetActive(false);
    // Only the clock and the pool go on, without a frame, so the hidden flight has had no chance
    // to end by itself.
    Timer::Advance(1);
    GameObjectPool::Instance().PoolUpdate();
    // No frame runs between these flights, so none gives its object back, and the pool has to
    // supply ten different ones. None may be the hidden one.
    for (int i = 0; i < 10; ++i) {
        AgileManager::Mode1("Fly")->Object().FromTo({}, {5, 0}).OnStart([&](Object object) { second = object; }).Play();
        EXPECT_NE(first, second);
    }
}

TEST_F(AnimTest, TheEndWaitsForTheClip) {
    // The item lasts 0.1 seconds and the clip 0.34. At 0.2 the item alone is over and no end may
    // be told; at 0.5 both are.
    Define("Land", {Move({10, 0}, 0.1f)});
    // Define has just created this animation, which is why it is the last entry.
    AgileScriptableObject::Instance->AgileNames.back()->animation =
        engine::Clip::Get("pieces/DropDown");  // 0.34 seconds
    int ends = 0;
    Object flying;
    const auto builder = AgileManager::Mode1("Land");
    builder->Image(AgileAtlas::GameElement, "Item1").SetStartPos({}).OnAllComplete([&] { ++ends; }).Play();
    flying = builder->GetTrans();
    Run(0.2);
    EXPECT_EQ(ends, 0);
    // The clip moves the picture, the item what carries it.
    EXPECT_EQ(flying.LocalScale(), Vector3(1, 1, 1));
    EXPECT_NE(flying.Child(0).LocalScale().y, 1);
    Run(0.3);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(flying.IsActive());
    // The clip's changes to the picture's place are undone, or the next user of the pooled object
    // would inherit them.
    EXPECT_EQ(flying.Child(0).LocalPosition(), Vector3());
}

TEST_F(AnimTest, CopiesPlayInThePlaceOfTheirObject) {
    Define("Step", {Move({10, 0}, 0.1f)});
    const Object star = MakeSprite("Star", {5, 5});
    Object copy;
    // Mode3 moves a copy and hides the original meanwhile. At the end the copy is destroyed and
    // the original shows again, unmoved by the 10 that the copy travelled.
    AgileManager::Mode3("Step", star)->OnStart([&](Object object) { copy = object; }).Play();
    EXPECT_FALSE(star.IsActive());
    EXPECT_TRUE(copy.Name().starts_with("Agile_Star"));
    Run(0.3);
    EXPECT_TRUE(star.IsActive());
    EXPECT_FALSE(copy);
    EXPECT_EQ(star.LocalPosition(), Vector3(5, 5));
}

TEST_F(AnimTest, MergedObjectsHangOnEachOther) {
    Define("Step", {Move({10, 0}, 0.2f)});
    const auto a = AgileManager::Mode1("Step"), b = AgileManager::Mode1("Step"), c = AgileManager::Mode1("Step");
    for (const auto& child : {a, b, c}) child->Object();
    const auto main = AgileManager::Mode1("Step");
    // Merge goes one level deeper each time, while MergeBrother hangs its object beside the one
    // merged before. So b shares main with a, and c lands under a, because a brother doesn't
    // become the one to hang the next on.
    main->Object().Merge(a).MergeBrother(b).Merge(c).Play();
    EXPECT_EQ(a->GetTrans().Parent(), main->GetTrans());
    EXPECT_EQ(b->GetTrans().Parent(), main->GetTrans());
    EXPECT_EQ(c->GetTrans().Parent(), a->GetTrans());
    Run(0.4);

    EXPECT_THROW(AgileManager::Mode4("Groups"), engine::Error);
    int items = 0, ends = 0;
    AgileManager::Mode4("+1StepInMerge")
        ->Image(AgileAtlas::UISingle, "StarBubble", {120, 120})
        .SetStartPos({30, 40})
        .OnSubItemComplete([&](int) { ++items; })
        .OnAllComplete([&] { ++ends; })
        .Play();
    Run(0.3);
    const Object bubble = engine::Scene::Find("AgileSprite_UISingle(Clone)");
    ASSERT_TRUE(bubble);
    EXPECT_EQ(bubble.Get<engine::Sprite>()->SpriteName(), "StarBubble");
    EXPECT_NEAR(bubble.Position().x, 30, 0.1);
    Run(0.6);
    EXPECT_EQ(items, 1);
    EXPECT_EQ(ends, 1);
    // A hidden parent counts too, so it doesn't matter whether the picture or its carrier was
    // switched off.
    EXPECT_FALSE(bubble.IsActiveInHierarchy());
}

TEST_F(AnimTest, TriggersStartOtherObjects) {
    Define("Step", {Move({10, 0}, 0.1f), Move({10, 0}, 0.1f)});
    Define("Ring", {Move({0, 7}, 0.1f)});
    const Object main = MakeSprite("Main"), bell = MakeSprite("Bell"), last = MakeSprite("Last");
    std::string rung;
    AgileManager::Mode2("Step", main)
        ->OpenStartTrigger()
        .SetTriggers("Ring", bell, false)
        .OpenEndTrigger()
        .SetTriggers("Ring", last, false)
        .OnTriggerComplete([&](const std::string& name) { rung += name; })
        .Play();
    Run(0.05);
    EXPECT_GT(bell.LocalPosition().y, 0);
    EXPECT_EQ(last.LocalPosition().y, 0);
    Run(0.4);
    EXPECT_NEAR(last.LocalPosition().y, 7, 0.01);
    // The callback gets the name of the animation that was triggered, once for each of the two.
    EXPECT_EQ(rung, "RingRing");

    // The second group has no item to go with, and doesn't wait for whoever flies next.
    AgileManager::Mode1("Ring")
        ->Object()
        .OpenEndTrigger()
        .SetTriggers("Ring", bell, false)
        .OpenEndTrigger()
        .SetTriggers("Ring", last, false)
        .Play();
    Run(0.4);
    const float rest = last.LocalPosition().y;
    // The objects come from a pool, so a later flight may get the very one that the leftover group
    // was set up with.
    for (int flight = 0; flight < 8; ++flight) {
        AgileManager::Mode1("Ring")->Object().Play();
        Run(0.3);
    }
    EXPECT_EQ(last.LocalPosition().y, rest);

    const auto builder = AgileManager::Mode1("Step");
    // A trigger needs an open group first.
    EXPECT_THROW(builder->SetTriggers("Ring", bell, false), engine::Error);
    builder->OpenStartTrigger().OpenEndTrigger();
    // The end group opened before is still empty. Above, where SetTriggers had filled the first
    // one, a second was accepted.
    EXPECT_THROW(builder->OpenEndTrigger(), engine::Error);
    // ThenTo continues a way, so it needs a FromTo before it, and a builder takes just one FromTo.
    EXPECT_THROW(builder->ThenTo({}), engine::Error);
    EXPECT_THROW(builder->FromTo({}, {}).FromTo({}, {}), engine::Error);
    EXPECT_THROW(builder->Image(AgileAtlas::Object, ""), engine::Error);
}

TEST_F(AnimTest, RecordsThatMoveNothingAreEmpty) {
    AgileData item;
    item.useScale = true;
    // The switch alone, without a record, still counts as a configuration, although there is
    // nothing to play.
    EXPECT_TRUE(item.HasConfig());
    EXPECT_FALSE(item.CanPlayScale());
    item.posData = std::make_shared<TweenerData_Pos>();
    item.posData->duration = 1;
    // A position record that leads nowhere doesn't count, however long it lasts. A shake does, as
    // it needs no destination.
    EXPECT_FALSE(item.HasConfig());
    item.posData->posType = TweenerData_Pos::MoveType::MoveToShake;
    EXPECT_TRUE(item.HasConfig());
    item.scaleData = std::make_shared<TweenerData_Scale>();
    item.scaleData->hanging = true;
    item.scaleData->dely = 0.5f;
    item.scaleData->duration = 2;
    // The longest record decides, its delay included: 0.5 + 2 for the scale against 1 for the
    // position. That the scale is hanging doesn't shorten it.
    EXPECT_EQ(item.GetMaxTime(), 2.5f);
}

TEST_F(AnimTest, ToolsMakeAndFindAnimations) {
    AgileScriptableObject all;
    const auto first = all.CreateAgile("Fly");
    // CreateAgile refuses a name that exists by returning null; further items come from
    // CreateAgileAnimation.
    EXPECT_EQ(all.CreateAgile("Fly"), nullptr);
    const auto second = all.CreateAgileAnimation("Fly");
    EXPECT_EQ(all.GetAgileDataNames("Fly"), (std::vector<std::string>{"_1", "_2"}));
    EXPECT_EQ(all.GetAgileAnimData("Fly", "_2"), second);
    all.RemoveAnims("Fly", "_1");
    // Numbers aren't reused: with _1 removed and _2 left, the next item is _3.
    EXPECT_TRUE(all.CreateAgileAnimation("Fly")->name.ends_with("Fly_3"));
    EXPECT_EQ(all.SearchAgileDataNames("FL"), (std::vector<std::string>{"Fly"}));
    // Contaions looks at the runtime data, which knows a new animation only after LoadRuntimeData.
    EXPECT_FALSE(all.Contaions("Fly"));
    all.LoadRuntimeData();
    EXPECT_TRUE(all.Contaions("Fly"));
    all.CreateAgile("Other");
    Move({1, 0}, 1)(*second);
    // Validate drops what moves nothing, so Other goes, and Fly stays because its second item has
    // a move.
    all.Validate(all.AgileDatas);
    EXPECT_EQ(all.AgileDatas.size(), 1u);
    EXPECT_EQ(all.GetAllAgileNames(), (std::vector<std::string>{"Fly"}));
}

// Into a copy of the game's own: what nobody has changed stays as people wrote it.
TEST_F(AnimTest, WhatToolsSaveIsReadAgain) {
    const std::filesystem::path copy = engine::InBuild("saved-animations");
    // A run that broke off may have left its copy behind, and copying onto existing files would
    // fail.
    std::filesystem::remove_all(copy);
    std::filesystem::create_directories(copy / "animations");
    std::filesystem::copy(engine::InProject("assets/animations/agile"), copy / "animations/agile");
    // Animations are looked for beside the folder of the windows, so this redirects both loading
    // and saving to the copy.
    engine::Templates::SetFolder(copy / "windows");
    AgileScriptableObject::Load();
    const auto textOf = [&](const char* name) {
        const std::filesystem::path file = StoredAnimation::FileOf("agile", name);
        // A file that is missing reads as an empty text, which is how the removal of StarFly is
        // checked.
        return std::filesystem::exists(file) ? engine::Files::ReadExisting(file) : "";
    };
    const std::string former = textOf("JamFly");

    // Taken after Load, so that the changes go to what was read from the copy.
    AgileScriptableObject& all = *AgileScriptableObject::Instance;
    all.RemoveAgile("StarFly");
    const auto item = all.CreateAgile("Fly");
    Move({1.5f, -20}, 0.25f)(*item);
    item->posData->curve = engine::Curve::OutBack();
    item->posData->effect = "Glow";
    item->posData->useCurve = true;
    Grow({1, 1, 1}, {2, 2, 1}, 0.1f)(*item);
    item->scaleData->scaleType = TweenerData_Scale::ScaleType::ScaleToAbsoluteValue;
    item->startTriggerObj = {"Bell"};
    item->startTriggerAgile = {"Ring"};
    item->startTriggerCount = 1;
    all.Save();
    EXPECT_EQ(textOf("JamFly"), former);
    EXPECT_EQ(textOf("StarFly"), "");
    // Values that were left alone, such as the ease of the scale, aren't written, and neither is
    // startTriggerCount: the element itself stands for the trigger.
    EXPECT_EQ(textOf("Fly"), R"(<animation>
    <item>
        <position ease="OutBack" duration="0.25" effect="Glow" to="1.5 -20 0" curved="true" />
        <scale duration="0.1" kind="Absolute" from="1 1 1" to="2 2 1" />
        <startTrigger object="Bell" animation="Ring" />
    </item>
</animation>
)");

    const auto merged = std::make_shared<AgileComplex>();
    merged->name = "Flock";
    merged->datas.resize(2, {"Fly", 0, "Item1", AgileAtlas::GameElement, 7, {30, 40}});
    MergeAgileScriptableObject::Instance->Save(merged);
    // Saving alone doesn't make the group playable; it has to be loaded again first.
    EXPECT_THROW(AgileManager::Mode4("Flock"), engine::Error);
    AgileScriptableObject::Load();
    // Both members are the same Fly, whose move of 0.25 seconds outlasts its scaling of 0.1.
    EXPECT_EQ(AgileManager::Mode4("Flock")->GetDuration(), 0.25f);
    EXPECT_EQ(MergeAgileScriptableObject::GetAgileComplex("Flock")->datas.back().depth, 7);
    EXPECT_EQ(AgileScriptableObject::Instance->GetDuration("Fly"), 0.25f);
    EXPECT_FALSE(AgileScriptableObject::Instance->Contaions("StarFly"));
    // The folder is static state, so it is set back before the copy is deleted.
    engine::Templates::SetFolder(engine::InProject("assets/windows"));
    std::filesystem::remove_all(copy);
}

// The angle is that of the way from the given point to the origin. From (0, -1) that is straight
// up and gives 0, from (1, 0) it is to the left and gives 90, and so on counterclockwise. Two
// equal points have no direction and give 90.
TEST_F(AnimTest, DirectionsBecomeAngles) {
    const struct {
        Vector3 from;
        float angle;
    } cases[] = {{{1, 0}, 90}, {{0, 1}, 180}, {{-1, 0}, 270}, {{0, -1}, 0}, {{0, 0}, 90}};
    for (const auto& one : cases) EXPECT_NEAR(AgileManager::angle_360(one.from, {}), one.angle, 0.001);
}
