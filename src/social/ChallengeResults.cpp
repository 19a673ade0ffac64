/*
 * Brings the player's challenge results to the back end and reads rooms, rankings and rivals from
 * it. A result is first kept in stored fields, where a day that isn't empty marks it as present;
 * Send then drops it if it is worthless, finds a room if the player has none, and books it. The
 * answer either clears the kept result or leaves it for another try, which the player or a timer
 * starts. Answers arrive later, when somebody else may be logged in or nobody, so they look up the
 * player again before they change anything. Rankings and rivals go into the player's record and
 * the current ChallengeRun.
 */
#include "social/ChallengeResults.h"

#include <algorithm>

#include "cloud/CloudBucket.h"
#include "cloud/CloudLog.h"
#include "cloud/CloudServerCodeEntry.h"
#include "cloud/HeadPictures.h"
#include "core/GA.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"
#include "engine/scene/Localization.h"
#include "engine/services/JsonRecord.h"
#include "play/ChallengeRun.h"
#include "profile/LocalUser.h"
#include "rewards/PetManager.h"
#include "social/Player.h"
#include "ui/UIMessageBox.h"

namespace {

using engine::Json;

// Booked scores hold both parts of a result, level * LevelUnit + points. Send drops a result with
// more than MostPoints.
constexpr int LevelUnit = CloudChallenge::LevelUnit, MostPoints = 10'000'000;
constexpr int PlacesInNewRoom = 1000;

// A value, or the text that holds it.
Json Unpacked(const Json* value) {
    if (value == nullptr) return {};
    return value->is_string() ? engine::ParseJson(value->get<std::string>()) : *value;
}

// Without those that can't be read.
template <typename Read>
auto ReadRows(const Json& rows, Read read) {
    // Each row has its own Guard, so a bad one is left out and the others stay. Something that
    // isn't a list at all throws instead, since an empty result would look like an empty ranking.
    std::vector<decltype(read(rows))> records;
    if (!rows.is_array()) throw engine::JsonError("a list of the challenge is missing");
    for (const Json& row : rows) engine::Guard("row of a ranking", [&] { records.push_back(read(row)); });
    return records;
}

std::vector<CloudChallenge> ReadEntries(const Json& rows) {
    return ReadRows(rows, engine::ReadRecord<CloudChallenge>);
}

CloudRoom ReadRoom(const Json& record) {
    CloudRoom room{.RoomId = engine::GetMember<int>(record, "RoomId"),
                   .EmptyPosition = engine::GetMember<int>(record, "EmptyPosition"),
                   .UserCount = engine::GetMember<int>(record, "UserCount"),
                   .ChallengeUserCount = engine::GetMember<int>(record, "ChallengeUserCount"),
                   .Area = engine::GetMember<int>(record, "Area"),
                   .State = engine::GetMember<int>(record, "State"),
                   .ChallengeDay = engine::GetMember<std::string>(record, "ChallengeDay"),
                   .Area1 = engine::GetMember<std::string>(record, "Area1"),
                   .RoomName = engine::GetMember<std::string>(record, "RoomName")};
    // Guarded on its own: a room whose best players can't be read stays usable, with an empty
    // Top3.
    engine::Guard("best players of a room", [&] {
        if (const Json best = Unpacked(engine::FindMember(record, "Top3User")); !best.is_null())
            room.Top3 = ReadEntries(best);
    });
    return room;
}

// What a function of the back end has returned, where it says that all went well.
const Json* Returned(const Json& answer) {
    // The result points into `answer` and is valid only as long as that. Null stands for a missing
    // value, a missing code and any code but 1001 alike.
    const Json* const returned = engine::FindMember(answer, "returnedValue");
    const Json* const code = returned == nullptr ? nullptr : engine::FindMember(*returned, "code");
    return code != nullptr && engine::JsonText(*code) == "1001" ? returned : nullptr;
}

// What it has changed in the player's record.
bool TakeChanges(const Json& answer) {
    const Json* const returned = Returned(answer);
    CloudGameUser* const player = Player();
    if (returned == nullptr || player == nullptr) return false;
    // Both the returned value and the record inside it may come as text, so each is unpacked by
    // itself.
    const Json changes = Unpacked(engine::FindMember(*returned, "return"));
    player->LoadFrom(Unpacked(engine::FindMember(changes, "_customInfo")));
    return true;
}

// Sending the same again would bring the same answer.
bool IsRefusal(int code) {
    // With 403 a kept result is given up, as it would be refused again. With 429, or with 500, it
    // stays kept and is sent later.
    constexpr int Passing[] = {401, 408, 409, 429};  // not logged in, late, without a room, too many requests
    return code >= 400 && code < 500 && std::ranges::find(Passing, code) == std::end(Passing);
}

// Puts the room and the day in front of the caller's own conditions, all of which must hold. The
// day is the one being ranked, which may be earlier than today.
CloudClause OfRoomToday(const CloudGameUser& player, std::vector<CloudClause> more) {
    more.insert(more.begin(), {CloudClause::Equals("RoomId", player.ChallengeRoomId.Get()),
                               CloudClause::Equals("ChallengeDay", ChallengeResults::DayToRank(player))});
    return CloudClause::And(more);
}

// The player's result of that day, as rankings have it; 0 for none.
int EarlierResult(const CloudGameUser& player) {
    // DayToRank falls back to today where the stored day can't be read. The texts differ then, and
    // the result doesn't count.
    const bool isOfDay = player.ChallengeDay.Get() == TypeExtend::ToChallengeDay(ChallengeResults::DayToRank(player));
    return isOfDay && player.ChallengeLevel >= 0 ? player.ChallengeScore + player.ChallengeLevel * LevelUnit : 0;
}

// Equal scores rise by their place, so that no two are the same.
void AddPlaces(std::vector<CloudChallenge>& entries) {
    int place = 0;
    for (CloudChallenge& entry : entries) entry.ChallengeScore += place++;
}

}  // namespace

ChallengeResults::ChallengeResults() {
    Instance = this;
}
ChallengeResults::~ChallengeResults() {
    Instance = nullptr;
}

std::optional<engine::DateTime> ChallengeResults::ReadDay(std::string day) {
    if (day.empty()) return std::nullopt;
    // 2026_12_22 becomes 2026-12-22. If Parse throws all the same, the Guard leaves `date` without
    // a value.
    std::ranges::replace(day, '_', '-');
    std::optional<engine::DateTime> date;
    engine::Guard("day of a challenge", [&] { date = engine::DateTime::Parse(day); });
    return date;
}

// A level below 0 means that no result is booked. With a result of the 22nd still in the record,
// this stays the 22nd on the 23rd.
engine::DateTime ChallengeResults::DayToRank(const CloudGameUser& player) {
    const engine::DateTime today = player.ServerTime().Date();
    return player.ChallengeLevel < 0 ? today : ReadDay(player.ChallengeDay).value_or(today);
}

std::string ChallengeResults::PresentDay() {
    const CloudGameUser* const player = Player();
    return TypeExtend::ToChallengeDay(player == nullptr ? GlobalVars::ServerTime() : DayToRank(*player));
}

// A better one that has not arrived yet stays, also that of an earlier day.
void ChallengeResults::KeepResult(int score, int level, const std::string& day) {
    // Comes first, or a good result of a day that is over could keep out the new one.
    ForgetOutdated();
    // Result compares the level before the score, so 3 levels with 5 points beat 2 levels with
    // 900. An equal result is not worse and replaces the kept one, with its day.
    const bool isWorse = HasKeptResult() && Result{level, score} < Result{m_level, m_score};
    if (score == 0 || isWorse) return;
    m_score = score;
    m_level = level;
    m_day = day;
}

// Sends what is kept afterwards, which can be a better earlier result instead of these values.
void ChallengeResults::UploadChallengeData(int score, int level) {
    KeepResult(score, level);
    Send(true);
}

void ChallengeResults::SendKeptResult() {
    // The answer under way decides about the kept result; a second request would book it twice.
    if (m_isCommiting) return;
    ForgetOutdated();
    Send(false);
}

// The kept result's day is over, and a later one has begun for the player: it would count for that.
void ChallengeResults::ForgetOutdated() {
    // Compared as text, which follows the calendar because year, month and day come in this order
    // with fixed widths. Without a player there is nothing to compare with, and the result stays.
    if (HasKeptResult() && Player() != nullptr && Player()->ChallengeDay.Get() > m_day.Get()) m_day = "";
}

void ChallengeResults::Send(bool asksPlayer) {
    const CloudGameUser* const player = Player();
    if (player == nullptr || !HasKeptResult()) return;
    // A copy, because a new run may change the kept result before the answer comes.
    const Result result{m_level, m_score};
    GA::LogEvent({"Challenge_Complete", std::to_string(result.Level)});
    if (player->ChallengeLevel >= 0) GA::LogEvent({"Challenge_Again_", std::to_string(result.Level)});
    // A result equal to the booked one still goes out; only a better one in the record makes it
    // worthless.
    if (result.Score > MostPoints || Result{player->ChallengeLevel, player->ChallengeScore} > result) {
        m_day = "";
        return;
    }
    m_isCommiting = true;
    // Without a room, one is joined first. ChangeChallengeRoom has taken the new room into the
    // player's record by the time it reports success, and Book reads it from there.
    if (player->ChallengeRoomId != 0) return Book(result, asksPlayer);
    // Nothing counts outside a room.
    AutoJoinRoom(Tied([=, this] { Book(result, asksPlayer); }), Tied([=, this] { EndUnsent(asksPlayer); }));
}

void ChallengeResults::Book(const Result& result, bool asksPlayer) {
    // Not null here: Send has checked it, and joining a room succeeds only while there is a
    // player.
    const CloudGameUser* const player = Player();
    if (player->ChallengeLevel >= 0) GA::LogEvent({"Challange_AgainWin", std::to_string(result.Level)});
    const Json parameters{{"challengescore", result.Score + result.Level * LevelUnit},
                          {"challengelevel", result.Level},
                          {"useraccount", CloudLoginManager::Instance->Account()},
                          {"emptypos", PlacesInNewRoom},
                          {"roomid", player->ChallengeRoomId.Get()},
                          {"gameuserid", player->UserId()}};
    CloudServerCodeEntry().Execute(
        "add_challengeData", parameters,
        Tied([=, this, id = player->UserId()](const Json& answer, const CloudRequestState& state) {
            // The kept result belongs to the account that sent it, so under another player only
            // the waiting ends.
            if (!IsPlayer(id)) return StopWaiting();
            const bool isOver = state.ResponseSuccess || IsRefusal(state.ResponseCode);
            // If a run has kept something else since the request left, that has not been sent yet
            // and must survive this answer.
            if (isOver && result == Result{m_level, m_score}) m_day = "";
            if (!isOver) return EndUnsent(asksPlayer);
            m_isCommiting = false;
            if (state.ResponseSuccess) return TakeBooked(result.Level, answer);
            GA::LogEvent("Challenge:UploadFailed");
        }));
}

// While the player is being asked, m_isCommiting stays set, which keeps SendKeptResult from
// sending behind the open box. Without a question it is cleared at once and the timer takes over.
void ChallengeResults::EndUnsent(bool asksPlayer) {
    GA::LogEvent("Challenge:UploadFailed");
    if (asksPlayer) return AskToTryAgain();
    m_isCommiting = false;
    SendLater();
}

// The network may come back any time. A run that has begun meanwhile ends first.
void ChallengeResults::SendLater() {
    constexpr double Pause = 30;
    // One timer is enough, however many attempts fail meanwhile.
    if (std::exchange(m_isToBeSent, true)) return;
    Timer::AddDelayFunc(Pause, Tied([this] {
                            // Cleared before SendLater is called again, which would otherwise
                            // return at once and set no timer. As a failed SendKeptResult leads
                            // back here, the attempts go on every 30 seconds until the result is
                            // booked or dropped.
                            m_isToBeSent = false;
                            if (GlobalVars::CurAppFlow() == TAppFlow::GameMode_Challenge) return SendLater();
                            SendKeptResult();
                        }));
}

void ChallengeResults::AskToTryAgain() {
    constexpr double BoxDelay = 0.41;
    // The result stays kept, so a later SendKeptResult can still deliver it.
    const auto giveUp = Tied([this] {
        m_isCommiting = false;
        UIWindow::ClosePopUp();
    });
    const auto again = Tied([this] {
        // Send sets this again if it does send. If the result has been dropped meanwhile, Send
        // returns early, and the flag would stay set for good.
        m_isCommiting = false;
        Send(true);
        UIWindow::ClosePopUp();
    });
    Timer::AddDelayFunc(BoxDelay, engine::Free([=] {
                            UIMessageBox::ShowConfirm(engine::Localization::Get("ChallengeNetError"), true, giveUp,
                                                      again, engine::Localization::Get("Cancel"),
                                                      engine::Localization::Get("Confirm"));
                        }));
}

void ChallengeResults::TakeBooked(int level, const Json& answer) {
    // A request can succeed and still bring a code other than 1001. Nothing is counted in the
    // statistics then.
    if (!TakeChanges(answer)) return CloudLog::LogError("the back end refuses a result of the challenge");
    if (StatisticsData* statistics = LocalUser::Current.GameStatistics.get()) statistics->FinishedChallengeStage(level);
    CloudLog::Log("[kii cloud]Challenge result commited");
    GA::LogEvent("Challenge:UploadedResult");
}

// The query has no condition and so asks for rooms of every state; EmptiestRoom sorts out the
// closed ones. Rooms that can't be read are missing from the list.
void ChallengeResults::QueryChallengeRooms(const RoomsFound& onSuccess, const engine::Call& onError) {
    const auto take = [=](const std::vector<Json>& records, const CloudObjects&, const CloudRequestState& state) {
        if (state.ResponseSuccess)
            onSuccess(ReadRows(records, ReadRoom));
        else
            onError();
    };
    CloudBucket("GameChallengeRooms").Query<Json>(CloudQuery(), engine::Free(take));
}

void ChallengeResults::ChangeChallengeRoom(int roomId, const engine::Call& onSuccess, const engine::Call& onError) {
    if (Player() == nullptr) return onError();
    // Remembered to recognise the player when the answer comes; a change for somebody who has left
    // must not go into another's record.
    const std::string id = Player()->UserId();
    CloudServerCodeEntry().Execute(
        "change_challengeRoom", {{"gameuserid", id}, {"roomid", roomId}, {"emptypos", PlacesInNewRoom}},
        Tied([=](const Json& answer, const CloudRequestState&) {
            bool hasMoved = false;
            // Unreadable changes throw inside TakeChanges. The Guard leaves hasMoved false then,
            // so that onError still runs. A failed request ends there as well, since it brings no
            // code 1001.
            engine::Guard("change of the room", [&] { hasMoved = IsPlayer(id) && TakeChanges(answer); });
            (hasMoved ? onSuccess : onError)();
        }));
}

// Ten free places are too few, eleven will do. Of rooms with equally many the first wins: with 10,
// 40 and 40 places it is the second room. The result points into `rooms` and must not outlive the
// list.
const CloudRoom* ChallengeResults::EmptiestRoom(const RoomList& rooms, bool isForActivity) {
    constexpr int LeastPlaces = 10;
    const CloudRoom* emptiest = nullptr;
    for (const CloudRoom& room : rooms) {
        const bool isOpen = room.State != 0 && room.EmptyPosition > LeastPlaces;
        const bool fits = isOpen && (isForActivity || !room.IsOfActivity());
        if (fits && (emptiest == nullptr || room.EmptyPosition > emptiest->EmptyPosition)) emptiest = &room;
    }
    return emptiest;
}

void ChallengeResults::AutoJoinRoom(const RoomList& rooms, const engine::Call& onSuccess, const engine::Call& onError) {
    // Rooms of an activity count here, too, next to the ordinary ones.
    if (const CloudRoom* room = EmptiestRoom(rooms, true))
        ChangeChallengeRoom(room->RoomId, onSuccess, onError);
    else
        onError();
}

void ChallengeResults::AutoJoinRoom(const engine::Call& onSuccess, const engine::Call& onError) {
    // A failed query goes straight to onError; after a good one the other overload runs one of the
    // two.
    QueryChallengeRooms(Tied([=, this](const RoomList& rooms) { AutoJoinRoom(rooms, onSuccess, onError); }), onError);
}

void ChallengeResults::GetChallengeList(const RankingFound& onSuccess, const engine::Call& onError) {
    const CloudGameUser* const asking = Player();
    if (asking == nullptr) return onError();
    const auto take = [=, this](const Json& answer, const CloudRequestState& state) {
        if (!state.ResponseSuccess) return onError();
        Ranking ranking;
        // A missing member throws and makes the whole ranking count as unread. The entries are
        // read only if there are users, so an empty ranking may come without its list.
        const bool isRead = engine::Guard("ranking of the challenge", [&] {
            const Json& returned = answer.at("returnedValue");
            ranking = {.UserCount = engine::JsonAs<int>(returned.at("usercount")),
                       .Rank = engine::JsonAs<int>(returned.at("rank")),
                       .Rooms = ReadRows(Unpacked(&returned.at("list2")), ReadRoom)};
            if (ranking.UserCount >= 1) ranking.Entries = ReadEntries(Unpacked(&returned.at("list1")));
        });
        CloudGameUser* const player = Player();
        if (!isRead || player == nullptr) return onError();
        player->ChallengeRank = ranking.Rank;
        // Highest first; equal scores keep the order in which the back end sent them.
        std::ranges::stable_sort(ranking.Entries, std::greater(), &CloudChallenge::ChallengeScore);
        // The player's own row shows his present name and picture instead of those that were
        // booked with the result.
        for (CloudChallenge& entry : ranking.Entries)
            if (entry.UserId == player->UserId()) {
                entry.ChallengeName = LocalUser::Current.GetDisplayName();
                entry.HeadUrl = HeadPictures::GetUserHeadStr();
            }
        // Set before the action runs, which may already look at the rooms.
        ChallengeRooms = ranking.Rooms;
        onSuccess(ranking);
    };
    CloudServerCodeEntry().Execute("query_challengeList",
                                   {{"gameuserid", asking->UserId()}, {"roomid", asking->ChallengeRoomId.Get()}},
                                   Tied(take));
}

void ChallengeResults::GetMyChallengeRankByScore(int level, int score, const engine::Call& callback) {
    const CloudGameUser* const player = Player();
    if (player == nullptr) return;
    const int result = score + level * LevelUnit;
    // The count takes in the player's own booked result where that is higher. With 4 above, one of
    // them his own, the rank is 4 - 1 + 1 = 4.
    const int own = EarlierResult(*player) > result ? 1 : 0;  // nobody competes with himself
    const auto take = [=](int count, const CloudRequestState& state) {
        if (!state.ResponseSuccess || Player() == nullptr) return;
        ChallengeRun& run = ChallengeRun::Current();
        // Whoever begins comes from behind the last one of the room, in which he may stand already.
        const int last = run.CurrChallengeUserCount + (Player()->ChallengeRank == 0 ? 1 : 0);
        // With 40 in the room and no rank yet, he starts from 41; arriving at 35 is a rise of 6.
        // Later calls measure from the rank found before, and a fall shows as 0.
        const int before = run.CurrChallengeRank == 0 ? last : run.CurrChallengeRank;
        run.CurrChallengeRank = run.SavedCurrChallengeRank = count - own + 1;
        run.CurrChallengeRankChange = std::max(0, before - run.CurrChallengeRank);
        callback();
        if (PetManager::Instance != nullptr) PetManager::Instance->OnChallengeRankChanged(run.CurrChallengeRank);
    };
    CloudBucket("GameChallenge")
        .Count(CloudQuery(OfRoomToday(*player, {CloudClause::GreaterThan("ChallengeScore", result)})), Tied(take));
}

void ChallengeResults::GetChallengeLevelScoreRankList(int level, int minScore, bool clearList) {
    constexpr int MostRivals = 200;
    const CloudGameUser* const player = Player();
    if (player == nullptr) return;
    // Level 1 takes in those who have passed none as well, and minScore plays no part there.
    std::vector<CloudClause> clauses{CloudClause::LessThanOrEqual("ChallengeLevel", 1)};
    if (level != 1)
        clauses = {CloudClause::Equals("ChallengeLevel", level), CloudClause::GreaterThan("ChallengeScore", minScore)};
    CloudQuery query(OfRoomToday(*player, clauses));
    query.SortByDesc("ChallengeScore");
    query.SetLimit(MostRivals);
    if (clearList) {
        // Answers to requests for the former list are recognised by their older number and
        // dropped, or they would fill the new list with rivals of another level.
        ++m_rivalLists;
        ChallengeRun::Current().CurrLevelChallengeRankList.clear();
    }
    // Takes the number after it was raised. A request that doesn't clear the list shares the
    // number and adds its rivals to it.
    const auto take = [=, this, asked = m_rivalLists](const std::vector<Json>& records, const CloudObjects&,
                                                      const CloudRequestState& state) {
        if (!state.ResponseSuccess || Player() == nullptr || asked != m_rivalLists) return;
        std::vector<CloudChallenge> rivals = ReadEntries(records);
        AddPlaces(rivals);
        // The day's results include the player's own, and he is no rival of himself.
        std::erase_if(rivals, [](const CloudChallenge& one) { return one.UserId == Player()->UserId(); });
        std::vector<CloudChallenge>& list = ChallengeRun::Current().CurrLevelChallengeRankList;
        list.insert(list.end(), rivals.begin(), rivals.end());
    };
    CloudBucket("GameChallenge").Query<Json>(query, Tied(take));
}
