// Friends and their messages, between this game and another player at a real back end.
#include "cloud/OnlineGame.h"
#include "core/ServerFlag.h"
#include "server/Backend.h"
#include "server/RecordTable.h"
#include "social/DailyGifts.h"
#include "social/FriendList.h"
#include "social/FriendNominations.h"
#include "social/Inbox.h"
#include "social/Likes.h"
#include "social/OtherPlayers.h"
#include "social/RiddleHelp.h"

namespace {

// Plays friendships, messages, hearts, help, nominations and likes through between one running
// game and other players, who act by direct requests to the same back end. The game's calls end in
// callbacks, so the helpers run it until an answer has come and return that. Load brings what
// others have written into the game: public data first, then the inbox. Count and Find look at the
// records on the server, so a test can compare what the game believes with what is stored there.
// Lost answers are made with SetLine and restarts with Kill. Server is declared before Game, which
// needs its address.
class FriendsTest : public testing::Test {
protected:
    FriendsTest() { LogIn(); }
    void LogIn() {
        EXPECT_TRUE(Game.LogIn());
        // The same player as the game's, but acting past it with the game's token. Taken anew
        // after each log-in, so that it fits the session that is running.
        me = {Server.Address(), CloudInitializing::Instance->Token, Record().UserId()};
    }
    // The game ends without a word, and starts again.
    void Kill() {
        // The old list and inbox go with all they held in memory, which is why both are optionals.
        // They are built anew before the log-in, so they are there when its answers come.
        Game.Begin();
        Friends.emplace();
        Messages.emplace();
        LogIn();
    }

    CloudGameUser& Record() const { return *Game.login->CurrentUser(); }
    int Hearts() { return Game.profile.Items().GetItemCount(PurchasedItem::Item_AddOneHeart); }

    FriendAnswer Agree(const std::string& id) {
        std::optional<FriendAnswer> answer;
        Friends->AgreeToBeFriend(id, engine::Free([&](FriendAnswer told) { answer = told; }));
        EXPECT_TRUE(Game.Until([&] { return answer.has_value(); }));
        // Without an answer value() throws and ends the test here, rather than handing on an
        // answer nobody gave.
        return answer.value();
    }
    ReadAnswer Read(const Inbox::Message& message) {
        std::optional<ReadAnswer> answer;
        Messages->Read(message, engine::Free([&](ReadAnswer told) { answer = told; }));
        EXPECT_TRUE(Game.Until([&] { return answer.has_value(); }));
        return answer.value();
    }
    void Load() {
        Game.profile.Pass(61);
        int loads = 0;
        // No callback is given for a failure, so a refresh that fails shows as Until giving up.
        // The inbox is refreshed after this has ended, because it would otherwise work on the
        // older data.
        CloudStore::RefreshPublicData(Game.login->CurrentUser(), engine::Free([&] { ++loads; }), {});
        EXPECT_TRUE(Game.Until([&] { return loads == 1; }));
        Messages->Refresh();
    }
    // What lies on the server.
    static size_t Count(const Backend::Player& owner, int dataType) {
        // The owner of a message is the one it is for: after the game asks Ben, the request counts
        // as his. Type 1 are messages, 2 the entries of friends, of which each side has its own,
        // and 6 a player's likes.
        return owner.Find("GameUserShareData", Both(Equal("_owner", owner.Id), Equal("DataType", dataType))).size();
    }

    Backend Server;
    OnlineGame Game{Server.Address()};
    std::optional<FriendList> Friends{std::in_place};
    std::optional<Inbox> Messages{std::in_place};
    OtherPlayers Others;
    Backend::Player me;
    Backend::Player ben = Server.Join('b');
};

}  // namespace

TEST_F(FriendsTest, OneWithADamagedRecordIsLeftOut) {
    const Backend::Player cora = Server.Join('c');
    for (const Backend::Player& other : {ben, cora}) {
        Agree(other.Id);
        EXPECT_EQ(other.BeFriends(me).Code, 201);
    }
    // Goes past the back end and writes to its database, to put a word into one field of Cora's
    // entry. Ben's stays whole, so the test sees that one bad record costs neither the load nor
    // the other friend.
    server::Database(Server.Place()).Write([&](server::Connection& connection) {
        server::RecordTable table(connection);
        const server::Bucket& bucket = server::OneBucket("GameUserShareData", 2);
        server::Record record = table.Select({.Buckets = {&bucket}, .Section = cora.Id, .Owner = me.Id}).at(0);
        record.Keys["Value13"] = "many";
        table.Store(bucket, record, {.Now = engine::Time::UtcNow()});
    });
    Load();
    ASSERT_EQ(FriendList::All().size(), 1u);
    EXPECT_EQ(FriendList::All()[0]->FriendUserId.Get(), ben.Id);
}

TEST_F(FriendsTest, BothHaveToWantIt) {
    int changes = 0;
    Friends->Changed.Add(engine::Free([&] { ++changes; }));
    // Ben hasn't asked yet, so this leaves a request with him and the list stays empty. The second
    // call, after he has accepted, finds the friendship made. Both together are one change of the
    // list, and the deletion is the second.
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Asked);
    EXPECT_TRUE(FriendList::All().empty());
    EXPECT_EQ(ben.BeFriends(me).Code, 201);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    ASSERT_EQ(FriendList::All().size(), 1);
    EXPECT_FALSE(FriendList::GetFriend(ben.Id)->Id().empty());
    EXPECT_EQ(changes, 1);

    int ends = 0;
    Friends->DeleteFriend(ben.Id, engine::Free([&] { ++ends; }), {});
    EXPECT_TRUE(Game.Until([&] { return ends == 1; }));
    EXPECT_TRUE(FriendList::All().empty());
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(Agree("0123456789abcdef01234567"), FriendAnswer::Nobody);
}

TEST_F(FriendsTest, WhoHasEndedTheFriendshipLeavesTheListWhenHeIsAsked) {
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    // Ben ends it at the server and the game isn't told, so he is still listed when he is asked
    // for a heart. The refusal is what removes him.
    ben.Call("del_friend", {{"id", me.Id}});
    int refusals = 0;
    Friends->Ask(FriendList::GetFriend(ben.Id), KiiMsgType::AskHeart, "", {}, engine::Free([&] { ++refusals; }));
    EXPECT_TRUE(Game.Until([&] { return refusals == 1; }));
    EXPECT_TRUE(FriendList::All().empty());

    // One who is still listed here can be asked anew.
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    ben.Call("del_friend", {{"id", me.Id}});
    // Being listed must not be taken for being friends: the answer is Asked, not Friends, and the
    // one message at Ben's shows that the request really went out.
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Asked);
    EXPECT_EQ(Count(ben, 1), 1);
}

TEST_F(FriendsTest, TheWishOfAPlayerWhoIsGoneGoes) {
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::AskHeart), me).Code, 201);
    Load();
    ASSERT_EQ(Inbox::Shown().size(), 1);
    ben.Call("clear_user", {{"userid", ben.Id}});
    // Nobody is left to get the heart. The wish still ends as Done, so that it doesn't stay in the
    // inbox for good, but it uses up none of the day's gifts.
    EXPECT_EQ(Read(Inbox::Shown()[0]), ReadAnswer::Done);
    EXPECT_EQ(DailyGifts::Gifts(), 0);
    ASSERT_TRUE(Game.Settle());
    Load();
    EXPECT_TRUE(Inbox::Shown().empty());
    EXPECT_TRUE(FriendList::All().empty());
}

TEST_F(FriendsTest, WhoComesBackAfterHoursSeesWhatHasCome) {
    const auto look = [&] {
        // Load, unlike Refresh, may decide that it has asked recently enough. The first look has
        // asked, so the second doesn't find the new request, while three hours later, at 10800
        // seconds, the third does.
        Messages->Load();
        EXPECT_TRUE(Game.Settle());
        return Inbox::Shown().size();
    };
    EXPECT_EQ(look(), 0);
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(look(), 0) << "it was asked a moment ago";
    Game.profile.Pass(3 * 3600);
    EXPECT_EQ(look(), 1);
}

TEST_F(FriendsTest, TheNextDayBringsNewHeartsAndLikesWithoutALogIn) {
    DailyGifts::CountHeart();
    LocalUser::Current.SentimentChance = 0;
    EXPECT_FALSE(DailyGifts::CanLike(ben.Id));
    EXPECT_EQ(DailyGifts::Hearts(), 1);
    // 86400 seconds are one whole day, so the date changes at whatever hour the test began. Both
    // counts must start again by that alone, as nothing here logs in.
    Game.profile.Pass(86'400);
    EXPECT_TRUE(DailyGifts::CanLike(ben.Id));
    EXPECT_EQ(DailyGifts::Hearts(), 0);
}

TEST_F(FriendsTest, ACountOfTheDayIsKnownToAllDevicesAndNoClockChangesIt) {
    DailyGifts::MergeWithCloud();
    DailyGifts::CountHeart();
    // With the line cut the new count can't reach the server and has to outlive the kill on the
    // device. The log-in with a working line must then pass it on, since the other device further
    // down learns its 1 from the server.
    engine::Http::SetLine({.IsCut = true, .Loses = {}});
    Game.login->UploadUserData();
    ASSERT_TRUE(Game.Settle());
    engine::Http::SetLine({});
    Kill();
    EXPECT_EQ(DailyGifts::Hearts(), 1);
    LocalUser::Current.SentimentChance = 0;

    engine::TimeSpan ahead;
    // The first function adds ahead, the last leaves it out: the clock of the device jumps while
    // the count of seconds runs on as before. ahead is captured by reference, so the loop can move
    // the clock without setting the source again.
    engine::Time::SetSource({[&] { return Game.profile.Now + ahead; },
                             [] { return engine::TimeSpan(); },
                             {},
                             [&] { return (Game.profile.Now - engine::DateTime()).TotalSeconds(); }});
    // A day ahead would bring new hearts if the clock were believed, and a day back could do the
    // same where days are compared for being different. The closing 0 sets the clock right again
    // for the rest of the test.
    for (const int days : {1, -1, 5, 0}) {
        ahead = engine::TimeSpan::FromDays(days);
        EXPECT_EQ(DailyGifts::Hearts(), 1) << days;
        EXPECT_FALSE(DailyGifts::CanLike(ben.Id)) << days;
    }
    Game.TakeOtherDevice();
    // The other device starts from nothing and knows no count before it has logged in.
    EXPECT_EQ(DailyGifts::Hearts(), 0);
    LogIn();
    EXPECT_EQ(DailyGifts::Hearts(), 1);
    Game.profile.Pass(86'400);
    EXPECT_EQ(DailyGifts::Hearts(), 0);
}

TEST_F(FriendsTest, AHeartComesOnceWhateverIsLost) {
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    Load();
    ASSERT_EQ(Inbox::Shown().size(), 1);
    EXPECT_EQ(Read(Inbox::Shown()[0]), ReadAnswer::Done);
    EXPECT_NE(FriendList::GetFriend(ben.Id), nullptr);
    EXPECT_TRUE(Inbox::Shown().empty());

    // He answers what he was asked for.
    const int hearts = Hearts();
    int sent = 0;
    // The wish has to go out first, as Ben's heart is the answer to it.
    Inbox::UploadGameMessage(ben.Id, KiiMsgType::AskHeart, "", engine::Free([&] { ++sent; }), {});
    EXPECT_TRUE(Game.Until([&] { return sent == 1; }));
    EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::SendGiftHeart), me).Code, 201);
    Load();
    ASSERT_EQ(Inbox::Shown().size(), 1);
    const Inbox::Message heart = Inbox::Shown()[0];
    // The answer to the request that names this message is lost, though the server has done its
    // part. The game can't tell whether the heart was taken, so it adds none yet.
    engine::Http::SetLine({.Loses = heart->Id()});
    EXPECT_EQ(Read(heart), ReadAnswer::NoAnswer);
    EXPECT_EQ(Hearts(), hearts);
    // While it comes after all, the player tries again.
    Messages->Refresh();
    // For the server the message was taken by the first try, so the second one gets Gone and adds
    // nothing. The heart comes with the refresh begun just before, which makes it one and not two.
    EXPECT_EQ(Read(heart), ReadAnswer::Gone);
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(Hearts(), hearts + 1);
    EXPECT_EQ(DailyGifts::Hearts(), 1);
    EXPECT_TRUE(Inbox::Shown().empty());
    // A further refresh must not find the same heart again.
    Messages->Refresh();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(Hearts(), hearts + 1);
}

TEST_F(FriendsTest, ADeviceThatStillRunsKnowsWhatAnotherHasTaken) {
    DailyGifts::MergeWithCloud();
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    Game.login->UploadUserData();
    ASSERT_TRUE(Game.Settle());
    const engine::Json record = me.Ask("GET", "users/" + me.Id).Body;
    // Plays the other device by writing to the player's record directly: all hearts of the day are
    // used up. The day and the version come from the record just read, so the count holds for
    // today; at() throws if the upload above hasn't put them there.
    const engine::Json taken{{"FriendHeart", DailyGifts::MostHearts},
                             {"FriendHeartDay", record.at("FriendHeartDay")},
                             {"DailyRewardedDay", 9},
                             {"_version", record.at("_version")}};
    EXPECT_EQ(me.Ask("POST", "users/" + me.Id, taken).Code, 200);
    Inbox::UploadGameMessage(ben.Id, KiiMsgType::AskHeart, "", {}, {});
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::SendGiftHeart), me).Code, 201);
    Load();
    // The game counted no heart itself and hasn't logged in again, yet it answers HeartsFull. The
    // rest of the record comes along, as the 9 below shows.
    EXPECT_EQ(Read(Inbox::Shown().at(0)), ReadAnswer::HeartsFull);
    EXPECT_EQ(LocalUser::Current.DailyRewardedDay, 9);
}

TEST_F(FriendsTest, AHeartForAFriendIsSentOnce) {
    ben.BeFriends(me);
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::AskHeart), me).Code, 201);
    Load();
    ASSERT_EQ(Inbox::Shown().size(), 1);
    const Inbox::Message wish = Inbox::Shown()[0];
    engine::Http::SetLine({.Loses = "GameUserShareData"});
    EXPECT_EQ(Read(wish), ReadAnswer::NoAnswer);
    // The line isn't set again, and this try gets its answer: Loses costs one answer, not all that
    // match. The first try had already sent the heart, so after two there is still one gift
    // counted and one message at Ben's.
    EXPECT_EQ(Read(wish), ReadAnswer::Done);
    EXPECT_EQ(DailyGifts::Gifts(), 1);
    EXPECT_EQ(Count(ben, 1), 1);

    while (DailyGifts::Gifts() < DailyGifts::MostGifts) DailyGifts::CountGift();
    ben.Write(static_cast<int>(KiiMsgType::AskHeart), me);
    Load();
    // With the day's gifts used up the wish is refused but not removed, so it can still be
    // answered later.
    EXPECT_EQ(Read(Inbox::Shown()[0]), ReadAnswer::GiftsFull);
    EXPECT_EQ(Inbox::Shown().size(), 1);
}

// Each step loses an answer and is done once more: by the same game, or by the next one after it was killed.
TEST_F(FriendsTest, NoFriendshipIsHalfAndNoHeartDoubled) {
    const auto readAll = [&] {
        for (const Inbox::Message& message : Inbox::Shown()) Read(message);
    };
    // The same callback serves for success and failure, because a try whose answer is lost has to
    // count as ended too.
    const auto part = [&] {
        int ends = 0;
        const auto end = engine::Free([&] { ++ends; });
        Friends->DeleteFriend(ben.Id, end, end);
        EXPECT_TRUE(Game.Until([&] { return ends == 1; }));
    };
    for (const bool isKilled : {false, true}) {
        SCOPED_TRACE(isKilled);
        // Does a step with a lost answer and then once more, after a restart if isKilled. Between
        // the two, both sides must have equally many entries, 0 and 0 or 1 and 1: a friendship
        // that stood on one side alone would show here.
        const auto twice = [&](const std::string& loses, const auto& step) {
            Load();
            engine::Http::SetLine({.Loses = loses});
            step();
            EXPECT_EQ(Count(me, 2), Count(ben, 2));
            if (isKilled) Kill();
            step();
        };
        twice("GameUserShareData", [&] { Agree(ben.Id); });
        EXPECT_EQ(Count(ben, 1), 1);
        EXPECT_EQ(ben.BeFriends(me).Code, 201);

        ben.Write(static_cast<int>(KiiMsgType::AskHeart), me);
        twice("GameUserShareData", readAll);
        // Ben's acceptance has used up the request counted above, so the one message is the heart.
        // Sent twice, it would make 2.
        EXPECT_EQ(Count(ben, 1), 1);

        Inbox::UploadGameMessage(ben.Id, KiiMsgType::AskHeart, "", {}, {});
        EXPECT_TRUE(Game.Settle());
        EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::SendGiftHeart), me).Code, 201);
        // Taken after the earlier steps and before the heart is read, so that the two tries and
        // the load after them may add exactly one.
        const int hearts = Hearts();
        twice("GameUserShareData", readAll);
        Load();
        EXPECT_TRUE(Game.Settle());
        EXPECT_EQ(Hearts(), hearts + 1);
        EXPECT_EQ(Count(me, 1), 0);

        twice("del_friend", part);
        EXPECT_EQ(Count(me, 2) + Count(ben, 2), 0);
        ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
        twice("GameUserShareData", readAll);
        // One entry on each side. A second try that made the friendship anew would give more.
        EXPECT_EQ(Count(me, 2) + Count(ben, 2), 2);
        EXPECT_EQ(Count(me, 1), 0);
        EXPECT_NE(FriendList::GetFriend(ben.Id), nullptr);

        // Leaves nothing for the next round, which expects exactly one message at Ben's after its
        // first step. The hearts and wishes still lying there would be counted with it.
        part();
        for (const engine::Json& message : ben.Find("GameUserShareData", Equal("DataType", 1)))
            ben.Ask("DELETE", "buckets/GameUserShareData/objects/" + message["_id"].get<std::string>());
    }
}

// What happens while the list of friends is on its way is newer than the list.
TEST_F(FriendsTest, AListThatComesLateTakesNothingBack) {
    const Backend::Player eve = Server.Join('e'), tom = Server.Join('c');
    for (const Backend::Player& other : {ben, eve, tom})
        other.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    EXPECT_EQ(Agree(eve.Id), FriendAnswer::Friends);

    bool isLoaded = false;
    CloudStore::RefreshPublicData(Game.login->CurrentUser(), engine::Free([&] { isLoaded = true; }), {});
    engine::Http::Wait(5);  // the answer is there, and nobody has heard it yet
    // Three changes the list on its way knows nothing of: Ben has just been asked, Eve is gone,
    // and Tom is new. Taken as it is, the list would bring Eve back, drop Tom and let Ben be asked
    // again.
    Friends->LetRest(ben.Id, KiiMsgType::AskHeart);
    Friends->Forget(eve.Id);
    const auto made = Record().CreatePublicData<CloudFriendData>();
    made->FriendUserId = tom.Id;
    Record().Friends.push_back(made);
    ASSERT_TRUE(Game.Until([&] { return isLoaded; }));

    ASSERT_EQ(FriendList::All().size(), 2u);
    EXPECT_FALSE(Friends->CanBeAsked(FriendList::GetFriend(ben.Id), KiiMsgType::AskHeart));
    // The very entry made above has to stay, not another one for the same player.
    EXPECT_EQ(FriendList::GetFriend(tom.Id), made);
}

TEST_F(FriendsTest, BothAcceptAtTheSameMoment) {
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(me.Write(static_cast<int>(KiiMsgType::SendFriendRequest), ben).Code, 201);
    std::optional<FriendAnswer> answer;
    // Only started here; Ben's acceptance is answered before the game is run on. Whichever the
    // server handles first, the other finds a friendship already made, and the sums must be one
    // entry each and no request left over.
    Friends->AgreeToBeFriend(ben.Id, engine::Free([&](FriendAnswer told) { answer = told; }));
    EXPECT_EQ(ben.BeFriends(me).Code, 201);
    EXPECT_TRUE(Game.Until([&] { return answer.has_value(); }));
    EXPECT_EQ(answer, FriendAnswer::Friends);
    EXPECT_EQ(Count(me, 2) + Count(ben, 2), 2);
    EXPECT_EQ(Count(me, 1) + Count(ben, 1), 0);
}

TEST_F(FriendsTest, AFriendsHelpIsHeardOnce) {
    // Stands in for the boxes of the riddles and writes down what it is told. Heard grows with
    // each call, so help that came twice would show as a doubled text.
    struct Boxes : RiddleHelp {
        bool FriendReduceTime(int riddle, int boxIndex, const std::string& userId) override {
            Heard += std::to_string(riddle) + "," + std::to_string(boxIndex) + userId;
            return true;
        }
        std::string Heard;
    } boxes;
    boxes.Take();
    ben.Write(static_cast<int>(KiiMsgType::SendFriendRequest), me);
    EXPECT_EQ(Agree(ben.Id), FriendAnswer::Friends);
    // Value2 holds the riddle and the box: "3,1" arrives as riddle 3 and box 1. The wish for help
    // is written first, so that Ben's message answers something.
    const engine::Json box{{"Value2", "3,1"}};
    EXPECT_EQ(me.Write(static_cast<int>(KiiMsgType::AskReduceRiddleTime), ben, box).Code, 201);
    EXPECT_EQ(ben.Write(static_cast<int>(KiiMsgType::SendReduceRiddleTime), me, box).Code, 201);
    Load();
    EXPECT_TRUE(Inbox::Shown().empty());
    EXPECT_TRUE(Game.Settle());
    EXPECT_EQ(boxes.Heard, "3,1" + ben.Id);
    EXPECT_EQ(Count(me, 1), 0);
    // The first load has used up the message without showing it in the inbox, so this one has
    // nothing to pass on.
    Load();
    EXPECT_TRUE(Game.Settle());
    EXPECT_EQ(boxes.Heard, "3,1" + ben.Id);
}

TEST_F(FriendsTest, PlayersAreFoundByTheirNumber) {
    const auto find = [&](int number) {
        // The optional keeps "no answer yet" apart from "nobody has this number", which is an
        // answer too and comes as a null player.
        std::optional<OtherPlayers::Player> found;
        Others.GetOtherUserInfo(number, engine::Free([&](const OtherPlayers::Player& player) { found = player; }));
        EXPECT_TRUE(Game.Until([&] { return found.has_value(); }));
        return *found;
    };
    EXPECT_EQ(find(static_cast<int>(ben.Number))->UserId(), ben.Id);
    EXPECT_EQ(find(99999), nullptr);
}

TEST_F(FriendsTest, WhoIsFarEnoughOnIsSuggestedToOthers) {
    ServerFlag::Instance().LoadServerFlag("FriendCount,20|FriendPassStage,10");
    Record().FinishedStageCount = 12;
    EXPECT_FALSE(FriendNominations::RefreshFriendsNomination());  // has no name yet
    LocalUser::Current.DisplayName = "Ann";
    BaseApplication::LastLoginDay = GlobalVars::TimeNow().Date();
    EXPECT_TRUE(FriendNominations::RefreshFriendsNomination());
    // Once a day is enough: with everything else unchanged, the second call sends nothing.
    EXPECT_FALSE(FriendNominations::RefreshFriendsNomination());
    ASSERT_TRUE(Game.Settle());

    std::vector<CloudFriendNomination> players;
    int none = 0;
    // Waits for either end, players found or none. Both live outside and keep their values, so
    // none must go back to 0 before the next look, or the wait would end at once.
    const auto look = [&] {
        FriendNominations::GetNominationFriends(
            engine::Free([&](const std::vector<CloudFriendNomination>& found) { players = found; }),
            engine::Free([&] { ++none; }));
        EXPECT_TRUE(Game.Until([&] { return !players.empty() || none > 0; }));
    };
    look();
    EXPECT_EQ(none, 1);  // nobody but the player
    // TotalStar is sent as text here and has to arrive as the number 41.
    const engine::Json entry{{"UserId", ben.Id}, {"DisplayName", "Ben"}, {"AvailabeStage", 20}, {"FriendCount", 0},
                             {"Reputation", 0},  {"HeadUrl", "2"},       {"TotalStar", "41"}};
    EXPECT_EQ(ben.Ask("POST", "buckets/" + FriendNominations::TodaysBucket() + "/objects", entry).Code, 201);
    none = 0;
    look();
    ASSERT_EQ(players.size(), 1);
    EXPECT_EQ(players[0].DisplayName, "Ben");
    EXPECT_EQ(players[0].TotalStar, 41);

    // They can be shown among the messages, where accepting one asks him.
    Messages->SuggestFriends(3);
    ASSERT_TRUE(Game.Until([] { return Inbox::Shown().size() == 1; }));
    // A suggestion isn't a message on the server, so a load has to leave it where it is.
    Load();
    ASSERT_EQ(Inbox::Shown().size(), 1u);
    EXPECT_EQ(Read(Inbox::Shown()[0]), ReadAnswer::Done);
    EXPECT_EQ(ben.Find("GameUserShareData", Equal("_owner", ben.Id)).at(0).at("Value1"), 6);
    Load();
    EXPECT_TRUE(Inbox::Shown().empty());
}

TEST_F(FriendsTest, ALikeCountsOnceWhateverIsLost) {
    ben.Ask("POST", "buckets/GameUserShareData/objects", {{"DataType", 6}, {"Value1", 0}});
    const auto likes = [&] {
        return ben.Find("GameUserShareData", Both(Equal("_owner", ben.Id), Equal("DataType", 6))).at(0).at("Value1");
    };
    LocalUser::Current.SentimentChance = 3;
    // The answer about the player's own record is lost. The chance is spent, 3 to 2, but the like
    // waits until the server has confirmed that, so Ben still has 0.
    engine::Http::SetLine({.Loses = "users/"});
    Likes::Give(ben.Id, {});
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(likes(), 0);
    EXPECT_EQ(LocalUser::Current.SentimentChance, 2);

    Kill();
    // Now the like itself arrives and its answer is lost: Ben has 1, and the game still keeps the
    // like as unsent.
    engine::Http::SetLine({.Loses = "GameUserShareData/objects"});
    Likes::SendKept();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(likes(), 1);

    Kill();
    // Sent again after the restart, the like must be recognised as the same one. After that
    // nothing is kept, so the last call starts no request.
    Likes::SendKept();
    ASSERT_TRUE(Game.Settle());
    EXPECT_EQ(likes(), 1);
    Likes::SendKept();
    EXPECT_EQ(engine::Http::Running(), 0);

    const int own = Record().PublicData->Sentiment;
    Likes::Receive(4);
    ASSERT_TRUE(Game.Settle());
    Load();
    EXPECT_EQ(Record().PublicData->Sentiment, own + 4);
}

// Somebody's profile is still loading when he is liked.
TEST_F(FriendsTest, ALikeWaitsForWhomItIsFor) {
    LocalUser::Current.SentimentChance = 3;
    int looks = 0;
    engine::HttpLine slow;
    slow.Delay = 0.2;
    engine::Http::SetLine(slow);
    Others.GetOtherUserInfo(ben.Id, true, engine::Free([&](const OtherPlayers::Player&) { ++looks; }));
    int frames = 0;
    // The 18 frames fit the delay of 0.2 set above: enough for the first answer and too few for
    // the second. Whoever changes one has to change the other.
    ASSERT_TRUE(Game.Until([&] { return ++frames >= 18; }));  // his record is there, his likes aren't
    EXPECT_EQ(looks, 0);
    engine::Http::SetLine({});
    int likes = 0;
    // Given in the middle of the loading, the like has to wait for the count it adds to. Both
    // callbacks must come, and the count told is 1.
    Likes::Give(ben.Id, {}, engine::Free([&](int count) { likes = count; }));
    EXPECT_TRUE(Game.Until([&] { return looks == 1 && likes == 1; }));
}
