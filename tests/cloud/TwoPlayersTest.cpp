// What players do with each other, from game to back end, in both ways of speaking.

#include <gtest/gtest.h>

#include "cloud/CloudFileBucket.h"
#include "cloud/CloudFixture.h"
#include "core/TypeExtend.h"
#include "engine/base/Time.h"
#include "engine/services/Picture.h"
#include "server/Backend.h"

// In the names of the tests.
void PrintTo(CloudServerType type, std::ostream* out) {
    *out << NameOf(type);
}

namespace {

constexpr const char* Shared = "GameUserShareData";

class TwoPlayers : public testing::TestWithParam<CloudServerType> {
protected:
    void TearDown() override {
        EXPECT_NE(log.Text.find("[Cloud]"), std::string::npos);
        for (const Gamer& gamer : {ann, bob})
            for (const std::string& secret : {gamer.Token(), gamer.Password()})
                EXPECT_EQ(log.Text.find(secret), std::string::npos);
    }

    template <typename Record>
    std::shared_ptr<Record> Make(Gamer& gamer) {
        gamer.Play().SetShareDataBucket(CloudBucket(Shared));
        return gamer.Play().CreatePublicData<Record>();
    }
    std::shared_ptr<CloudMessageData> Message(Gamer& from, Gamer& to, KiiMsgType type) {
        const auto message = Make<CloudMessageData>(from);
        message->MsgType = type;
        message->FromUserId = from.Play().UserId();
        message->DisplayName = from.Play().DisplayName();
        message->HeadUrl = from.Play().HeadUrl;
        message->SetOwner(to.Play().UserId());
        from.Play();
        return message;
    }
    static std::shared_ptr<CloudObject> New(Gamer& gamer, const std::string& bucket) {
        gamer.Play();
        return CloudBucket(bucket).CreateNewObj();
    }

    Logged log;
    Backend backend;
    Connection connection{GetParam(), backend.Address()};
    Gamer ann{backend.Address(), 'a'}, bob{backend.Address(), 'b'};
};

std::shared_ptr<CloudObject> ScoreOf(Gamer& gamer, const std::shared_ptr<CloudObject>& row, int score) {
    row->Set("Score", score);
    row->Set("StarNum", 1);
    row->Set("Head", gamer.Play().HeadUrl.Get());
    row->Set("DisplayName", gamer.Play().DisplayName());
    row->Set("UserId", gamer.Play().UserId());
    row->Set("Level", 7);
    row->Set("Tag", "Stage");
    return row;
}

}  // namespace

TEST_P(TwoPlayers, MeetSendHeartsAndLikeEachOther) {
    const std::string anns = ann.Play().UserId(), bobs = bob.Play().UserId();
    EXPECT_EQ(anns.find('-') != std::string::npos, GetParam() == CloudServerType::Kii);
    ann.Play().AvailabeStage = 12;
    ann.Play().Stars = {3, 2, 1};
    EXPECT_TRUE(ann.Update());

    // Bob finds Ann by her number, and asks her.
    bob.Play();
    const auto found = std::make_shared<CloudGameUser>();
    found->SetNumberId(ann.Play().NumberId());
    int answers = 0;
    bob.Play();
    found->Refresh(engine::Free([&](CloudUser*, const CloudRequestState&) { ++answers; }));
    Answer::Await([&] { return answers > 0; });
    EXPECT_EQ(found->UserId(), anns);
    EXPECT_EQ(found->AvailabeStage, 12);
    EXPECT_EQ(found->Account(), "");
    EXPECT_TRUE(bob.Save(Message(bob, ann, KiiMsgType::SendFriendRequest)));

    // She accepts, and both have a friend.
    const CloudObjects inbox = ann.Find(Shared, CloudClause::Equals("DataType", 1));
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox[0]->Get<std::string>("Value4"), bobs);
    const auto mine = Make<CloudFriendData>(ann);
    mine->FriendUserId = bobs;
    EXPECT_TRUE(ann.Save(mine));
    EXPECT_TRUE(ann.Find(Shared, CloudClause::Equals("DataType", 1)).empty());

    const engine::Json friends = bob.Call("syncfriends", {{"ids", {anns}}})["friends"];
    ASSERT_EQ(friends.size(), 1u);
    EXPECT_EQ(friends[0]["Value7"], 12);
    EXPECT_EQ(friends[0]["Value13"], 6);

    EXPECT_FALSE(bob.Save(Message(bob, ann, KiiMsgType::SendGiftHeart)));
    EXPECT_TRUE(ann.Save(Message(ann, bob, KiiMsgType::AskHeart)));
    EXPECT_TRUE(bob.Save(Message(bob, ann, KiiMsgType::SendGiftHeart)));
    EXPECT_EQ(ann.Find(Shared, CloudClause::Equals("DataType", 1)).size(), 1u);

    const auto likes = CloudClause::And({CloudClause::Equals("_owner", anns), CloudClause::Equals("DataType", 6)});
    for (const std::shared_ptr<CloudObject>& record : bob.Find(Shared, likes)) {
        record->Set("Value1", record->Get<int>("Value1") + 1);
        EXPECT_TRUE(bob.Save(record));
    }
    EXPECT_EQ(ann.Find(Shared, likes).at(0)->Get<int>("Value1"), 1);

    bob.Call("del_friend", {{"id", anns}});
    EXPECT_TRUE(ann.Find(Shared, CloudClause::Equals("DataType", 2)).empty());
}

TEST_P(TwoPlayers, ComeBackWithTheirToken) {
    ann.Play().AvailabeStage = 12;
    EXPECT_TRUE(ann.Update());
    ann.Play();
    const auto again = std::make_shared<CloudGameUser>();
    int answers = 0;
    again->LoginWithToken(ann.Token(), engine::Free([&](CloudUser* user, const CloudRequestState&) {
                              answers += user == nullptr ? 100 : 1;
                          }));
    Answer::Await([&] { return answers > 0; });
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(again->UserId(), ann.Play().UserId());
    EXPECT_EQ(again->AvailabeStage, 12);
    const engine::DateTime now = engine::Time::UtcNow();
    EXPECT_LT(std::abs((again->ServerTime() - now).TotalMinutes()), 1);
    EXPECT_LT(std::abs((again->LoginTime() - now).TotalMinutes()), 1);
}

TEST_P(TwoPlayers, PlayForRanksAndADayOfTheChallenge) {
    EXPECT_TRUE(ann.Save(ScoreOf(ann, New(ann, "NewGameLevel"), 10'000'100)));
    const auto board = CloudClause::And({CloudClause::Equals("Level", 7), CloudClause::Equals("Tag", "Stage")});
    // Bob's game replaces the lowest row with his own.
    const std::shared_ptr<CloudObject> row = bob.Find("NewGameLevel", board).at(0);
    EXPECT_TRUE(bob.Save(ScoreOf(bob, row, 10'000'200)));
    EXPECT_EQ(row->Owner(), bob.Play().UserId());
    const CloudObjects rows = ann.Find("NewGameLevel", board);
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_EQ(rows[0]->Get<int>("Score"), 10'000'200);
    EXPECT_EQ(rows[1]->Get<std::string>("UserId"), ann.Play().UserId());

    const auto play = [](Gamer& gamer, int points) {
        const engine::Json own{{"gameuserid", gamer.Play().UserId()}, {"roomid", 10001}};
        engine::Json result = own;
        result.update({{"challengescore", 10'000'000 + points}, {"challengelevel", 1}});
        EXPECT_EQ(gamer.Call("change_challengeRoom", own)["code"], "1001");
        const engine::Json booked = gamer.Call("add_challengeData", result);
        gamer.Play().LoadFrom(booked["return"]["_customInfo"]);
        return gamer.Call("query_challengeList", own);
    };
    EXPECT_EQ(play(ann, 500)["rank"], 1);
    EXPECT_EQ(play(bob, 400)["rank"], 2);
    EXPECT_EQ(ann.Play().ChallengeScore, 500);
    const auto better =
        CloudClause::And({CloudClause::Equals("RoomId", 10001), CloudClause::GreaterThan("ChallengeScore", 10'000'400),
                          CloudClause::Equals("ChallengeDay", engine::Time::UtcNow().Date())});
    EXPECT_EQ(bob.Count("GameChallenge", better), 1);
}

TEST_P(TwoPlayers, ShareAPicture) {
    ann.Play();
    CloudFileBucket::LoadFileServerInfo();  // as her log-in did, before Bob's
    Answer::Await([] { return engine::Http::Running() == 0; });
    engine::Http::Pump();
    const auto picture = CloudFileBucket("HeadBucket").CreateNewObj();
    ASSERT_TRUE(ann.Save(picture));
    std::string url;
    int answers = 0;
    engine::Pixels noise{64, 64, std::vector<uint8_t>(size_t{4} * 64 * 64, 255)};  // long enough for a job
    for (size_t i = 0; i < noise.Bytes.size(); ++i) noise.Bytes[i] = static_cast<uint8_t>(i * i >> 3);
    noise.Bytes[1] = 20;
    noise.Bytes[3] = 255;
    picture->Body->UploadImgBody(engine::EncodePng(noise),
                                 engine::Free([&](CloudObject* object, const CloudRequestState&) {
                                     object->Body->Publish(engine::Free([&](const std::string& published) {
                                         url = published;
                                         ++answers;
                                     }));
                                 }));
    Answer::Await([&] { return answers > 0; });
    EXPECT_NE(url.find("kii"), std::string::npos);
    ann.Play().HeadUrl = url;
    EXPECT_TRUE(ann.Update());

    const auto request = std::make_shared<engine::HttpRequest>(url);
    request->Send();
    Answer::Await([&] { return request->Ended(); });
    EXPECT_EQ(engine::DecodePicture(request->Answer()->Data).Bytes[1], 20);
    int width = 0;
    picture->Body->DownLoadImg(engine::Free(
        [&](CloudObject*, const engine::TexturePtr& image, const CloudRequestState&) { width = image->Width(); }));
    Answer::Await([&] { return width > 0; });
    EXPECT_EQ(width, 64);
}

TEST_P(TwoPlayers, AThirdOneGetsNowhere) {
    Gamer eve{backend.Address(), 'e'};
    const auto code = Make<CloudUserUseCode>(ann);
    code->RewordCode = "SWEET";
    code->UseDate = ann.Play().ServerTime();
    EXPECT_TRUE(ann.Save(code));
    EXPECT_TRUE(ann.Save(ScoreOf(ann, New(ann, "NewGameLevel"), 10'000'100)));

    EXPECT_TRUE(eve.Find(Shared, CloudClause::And({CloudClause::Equals("_owner", ann.Play().UserId()),
                                                   CloudClause::Equals("DataType", 3)}))
                    .empty());
    eve.Play();
    const auto stolen = CloudBucket(Shared).CreateNewObj();
    stolen->Set("_id", code->Id());
    stolen->Set("Value1", "MINE");
    EXPECT_FALSE(eve.Save(stolen));
    EXPECT_FALSE(eve.Delete(stolen));
    EXPECT_FALSE(eve.Save(ScoreOf(ann, New(eve, "NewGameLevel"), 10'000'900)));
    const auto forged = Message(bob, ann, KiiMsgType::SendGiftHeart);
    const auto letter = New(eve, Shared);
    letter->LoadFromCloudObject(*forged, false);
    letter->BelongBucket = CloudBucket(Shared);
    EXPECT_FALSE(eve.Save(letter));
    EXPECT_EQ(eve.Call("clear_user", {{"userid", ann.Play().UserId()}}), 403);
    eve.Play().SetUserId(ann.Play().UserId());
    eve.Play().Set("Gold", 0);
    EXPECT_FALSE(eve.Update());
}

INSTANTIATE_TEST_SUITE_P(Dialects, TwoPlayers, testing::Values(CloudServerType::Kii, CloudServerType::Hestor),
                         [](const auto& type) { return std::string(NameOf(type.param)); });
