/*
 * Takes each HTTP call of a game to the code that answers it. Handle has Read make a Request of
 * the call, lets AnswerTo choose by path and method, and turns refusals and JSON errors into
 * answers. Apart from registering, requests for users, buckets and server code are answered only
 * after CallerOf has found the player by the token and taken from his allowance; a Bill then
 * charges the bytes moved. Work on the database runs inside Read or Write, with objects made for
 * that one connection.
 */
#include "server/Service.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/services/PictureFile.h"
#include "server/Bodies.h"
#include "server/ChallengeRooms.h"
#include "server/Friends.h"
#include "server/Ids.h"
#include "server/Query.h"
#include "server/RecordChanges.h"
#include "server/ServerFunctions.h"

namespace server {

namespace {

using Reason = Refusal::Reason;

// Games know by the word "kii" that a picture lies on the back end.
constexpr const char *PictureFolder = "kii-heads", *ClockHeader = "game-clock";

// As the "date" header has it.
std::string HttpDate(engine::DateTime now) {
    // HTTP wants these names in English, whatever the machine's language. Days count from Sunday
    // as 0, but months from 1, hence the subtraction.
    constexpr const char* Days[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* Months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                      "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    return std::string(Days[now.DayOfWeek()]) + now.Format(", dd ") + Months[now.Month() - 1] +
           now.Format(" yyyy HH:mm:ss ") + "GMT";
}

// The parts of a path after those that all have: "api", "apps" and the game's id.
constexpr size_t FirstOwnPart = 3;

// For api/apps/G/buckets/B/objects/R, place 0 is "buckets", 1 is "B" and 3 is "R". A place past
// the end gives an empty text that lives as long as the program, so callers may keep the reference
// and needn't ask for the length.
const std::string& Part(const Request& request, size_t place) {
    static const std::string none;
    return place + FirstOwnPart < request.Path.size() ? request.Path[place + FirstOwnPart] : none;
}

// Of somebody who has yet to show who he is.
engine::Json AccountIn(const Request& request) {
    constexpr size_t Largest = 16 << 10;
    // 16 << 10 is 16,384 bytes. The size is checked before parsing, so that a larger body costs no
    // further work.
    if (request.Body.size() > Largest) throw Refusal(Reason::TooLarge, "an account too large");
    return request.Document();
}

// What stands before the server limits requests by their addresses. So one that it reads in another way is none: it
// leaves out empty parts and dots, and takes an encoded slash for one.
bool IsPlain(const std::string& part) {
    return !part.empty() && part != "." && part != ".." && part.find('/') == std::string::npos;
}

// At the end of a player's request, what it has sent, and what has been read and written for it, counts by its size.
class Bill {
public:
    Bill(Allowance& allowance, const Caller& caller, const Request& request)
        : m_allowance(allowance), m_player(caller.Player), m_sent(request.Body.size()) {}
    // Runs however the request ends, also when a refusal is thrown. The work is done by then, so
    // the charge can't stop this request.
    ~Bill() {
        const size_t bytes = m_sent + Connection::Moved() - m_movedBefore;
        m_allowance.Owe(m_player, engine::Time::RealTime(), Allowance::Size(bytes));
    }
    Bill(const Bill&) = delete;
    Bill& operator=(const Bill&) = delete;

private:
    Allowance& m_allowance;
    const std::string m_player;
    // Taken when the bill is made, so that only what moves during its life counts: 1,000 before
    // and 5,000 after, with a body of 200, make 4,200.
    const size_t m_sent, m_movedBefore = Connection::Moved();
};

}  // namespace

Service::Service(Settings settings)
    : m_settings(std::move(settings)),
      m_database(m_settings.Database),
      m_accounts(m_database),
      m_operator(m_settings.Records),
      m_cleaner(m_database) {
    // If people are set, the platform is played here and the setting for a distant one is ignored.
    // m_platform owns the object and m_people only points to it, so the pointer is taken before
    // the move. With neither setting both stay null, and PersonOf refuses social tokens.
    if (!m_settings.People.empty()) {
        auto people = std::make_unique<PlayedPlatform>(m_settings.People, m_settings.Address);
        m_people = people.get();
        m_platform = std::move(people);
    } else if (!m_settings.Platform.empty()) {
        m_platform = std::make_unique<DistantPlatform>(m_settings.Platform, m_settings.PlatformApp);
    }
    const Caller nobody{.Now = engine::Time::UtcNow()};
    m_database.Write([&](Connection& connection) { ChallengeRooms(connection, nobody).OpenEnough(); });
}

HttpReply Service::Handle(const HttpCall& call) {
    Answer answer;
    // Stands outside the try, so an error thrown while reading isn't made into an answer here.
    // Errors of other kinds than the two caught below pass on to the caller as well.
    const Request request = Read(call);
    try {
        answer = AnswerTo(request);
    } catch (const Refusal& refusal) {
        answer = Answer::Of(refusal);
    } catch (const engine::JsonError& error) {
        answer = Answer::Of(Refusal(Reason::Malformed, error.what()));
    }
    // For a game on a clock of its own, nothing runs out by the machine's.
    if (!m_settings.TakesClock || !call.Header(ClockHeader).empty()) m_cleaner.Note(request.Now);
    return {answer.Code,
            std::move(answer.Body),
            {{"Content-Type", answer.Type}, {"Date", HttpDate(request.Now)}, {"X-Content-Type-Options", "nosniff"}}};
}

Request Service::Read(const HttpCall& call) const {
    Request request;
    request.Call = &call;
    const bool changes = call.Method == "POST" && call.Header("X-HTTP-Method-Override") == "PATCH";
    request.Method = changes ? "PATCH" : call.Method;
    request.Path = call.Path;
    request.Body = call.Body;
    request.AppKey = call.Header("x-kii-appkey");
    request.SocialToken = call.Header("social-token");
    constexpr std::string_view Scheme = "Bearer ";
    if (const std::string proof = call.Header("Authorization"); proof.starts_with(Scheme))
        request.Bearer = proof.substr(Scheme.size());
    request.Speaks = call.Header("x-kii-appid").empty() ? Dialect::Second : Dialect::First;
    // One rule for both dialects: what stands before the server limits players by the same token.
    request.Token = call.Header("hestor-token");
    if (request.Token.empty()) request.Token = request.Bearer;
    // Set first, so that the machine's time stands when no clock is taken or sent.
    request.Now = engine::Time::UtcNow();
    if (m_settings.TakesClock)
        engine::Guard("a request's clock", [&] {
            if (const std::string clock = call.Header(ClockHeader); !clock.empty())
                request.Now = engine::DateTime::Parse(clock);
        });
    return request;
}

Caller Service::CallerOf(const Request& request) const {
    // The player is looked up first, since the allowance is counted by player: several tokens of
    // one player share it. An unknown token never gets as far as a Bill if PlayerOf throws.
    const std::string player = m_accounts.PlayerOf(request.Token);
    TakeAllowance(player, 1);
    Caller caller = StrangerOf(request);
    caller.Player = player;
    caller.Device = HashToken(request.Token);
    return caller;
}

// The player stays empty until CallerOf fills it in. The last value is where the addresses of
// published pictures begin; AnswerBody appends the id to it.
Caller Service::StrangerOf(const Request& request) const {
    return {"", request.Speaks, request.Now, m_settings.Address + "/" + PictureFolder + "/"};
}

// The account is any text that keeps the counts apart: a player's id, or a digest that LogIn makes
// of the name or person.
void Service::TakeAllowance(const std::string& account, double requests) const {
    // A game on a clock of its own may play a day in a second.
    if (!m_settings.TakesClock && !m_allowance.Take(account, engine::Time::RealTime(), requests))
        throw Refusal(Reason::TooMany, "too many requests");
}

std::string Service::PersonOf(const Request& request, const std::string& account) const {
    if (request.SocialToken.empty()) return "";
    if (!m_platform) throw Refusal(Reason::Away, "no social platform is known here");
    // Without an account nothing is taken here. LogIn does its own counting once it knows the
    // person.
    const auto admit = [&] {
        if (!account.empty()) TakeAllowance(account, Allowance::LogIn);
    };
    const auto ask = [this, token = request.SocialToken] { return m_platform->OwnerOf(token); };
    // Asking a platform can take long, so it goes through Await. The work holds a copy of the
    // token, not a reference to the request.
    const std::string person = request.Call->Await(HttpCall::Long::Waiting, ask, admit);
    if (person.empty()) throw Refusal(Reason::Unknown, "the social platform knows nobody by this token");
    return person;
}

Answer Service::AnswerTo(const Request& request) {
    const std::vector<std::string>& path = request.Path;
    const auto holdsZero = [](const std::string& part) { return part.find('\0') != std::string::npos; };
    // Comes ahead of all branches, so that no part of a path with U+0000 reaches the database.
    if (std::ranges::any_of(path, holdsZero)) throw Refusal(Reason::Malformed, "an address with U+0000");
    // Games ask this to learn whether the back end can be reached.
    if (path.empty() && request.Method == "GET") return {200, "The back end answers.", "text/plain;charset=utf-8"};
    if (path.size() == 2 && path[0] == PictureFolder && request.Method == "GET") return ShowPicture(path[1]);
    if (m_people != nullptr && !path.empty() && path[0] == PlayedPlatform::Folder) return m_people->AnswerTo(request);
    if (path == std::vector<std::string>{"api", "oauth2", "token"} && request.Method == "POST") return LogIn(request);
    if (path.size() <= FirstOwnPart || path[0] != "api" || path[1] != "apps" || !std::ranges::all_of(path, IsPlain))
        throw Refusal(Reason::Missing, "no such address");
    // Has to come before CallerOf, as somebody who registers has no token yet. A POST to users/ID
    // has one part more and goes on to AnswerUsers.
    if (Part(request, 0) == "users" && path.size() == FirstOwnPart + 1 && request.Method == "POST")
        return Register(request);

    const Caller caller = CallerOf(request);
    // Needs a name: an unnamed object would end with this line and charge nothing for the work
    // below.
    const Bill bill(m_allowance, caller, request);
    if (Part(request, 0) == "users") return AnswerUsers(request, caller);
    if (Part(request, 0) == "buckets") return AnswerBucket(request, caller);
    // The function's name stands three places after "server-code". A call without a body counts as
    // one with an empty object.
    if (Part(request, 0) == "server-code" && request.Method == "POST")
        return Answer::Of(
            {{"returnedValue", ServerFunctions::Call(Part(request, 3),
                                                     request.Body.empty() ? engine::Json::object() : request.Document(),
                                                     caller, m_database)}});
    throw Refusal(Reason::Missing, "no such address");
}

Answer Service::LogIn(const Request& request) {
    const engine::Json account = AccountIn(request);
    Caller caller = StrangerOf(request);
    caller.Person = PersonOf(request);
    // Whoever has proved who he is isn't kept out by those who try his name. Digests, as anybody can send names of any
    // length.
    const std::string tries = caller.Person.empty() ? HashToken(engine::GetMember<std::string>(account, "username"))
                                                    : "person " + HashToken(caller.Person);
    // The prefix "person " in the account keeps the tries of persons apart from those of names.
    const auto admit = [&] { TakeAllowance(tries, Allowance::LogIn); };
    return {200, Enter(request, caller, admit, [=, this] { return m_accounts.LogIn(account, caller); })};
}

Answer Service::Register(const Request& request) {
    const engine::Json record = AccountIn(request);
    Caller caller = StrangerOf(request);
    caller.Person = PersonOf(request);
    const auto admit = [] {};  // a new name has been tried by nobody
    return {201, Enter(request, caller, admit, [=, this] { return m_accounts.Register(record, caller); })};
}

std::string Service::Enter(const Request& request, const Caller& caller, const std::function<void()>& admit,
                           const std::function<engine::Json()>& work) const {
    const auto print = [work] { return engine::PrintJson(work()); };
    // Only those without a proved person go through Await as a long calculation. For the others
    // admit comes first, so that a refusal ends the request before the work begins.
    if (caller.Person.empty()) return request.Call->Await(HttpCall::Long::Calculating, print, admit);
    admit();
    return print();
}

Answer Service::AnswerUsers(const Request& request, const Caller& caller) {
    const std::string& who = Part(request, 1);
    if (request.Method == "GET")
        return Answer::Of(who == "me" ? m_accounts.LogInAgain(caller) : m_accounts.Read(who, caller));
    if (request.Method == "POST") {
        const engine::Json keys = request.Document();
        Caller self = caller;
        // Only a new name asks for the person, and with a social token it costs the player the
        // allowance of a log-in. The person goes into a copy, as the caller itself is const.
        if (m_accounts.Renames(keys, caller)) self.Person = PersonOf(request, caller.Player);
        return Answer::Of(m_accounts.Update(who, keys, self));
    }
    // Deleting works by "me" alone, so no id can name another's account.
    if (request.Method == "DELETE" && who == "me") {
        m_database.Write([&](Connection& connection) { Friends(connection, caller).RemoveAccount(); });
        return Answer::Of(engine::Json::object());
    }
    throw Refusal(Reason::Missing, "no such address");
}

// buckets/NAME/query, buckets/NAME/objects, buckets/NAME/objects/ID, and that record's body
Answer Service::AnswerBucket(const Request& request, const Caller& caller) {
    const std::string& what = Part(request, 2);
    if (what == "query" && request.Method == "POST") return Find(request, caller);
    if (what != "objects") throw Refusal(Reason::Missing, "no such address");
    return Part(request, 4) == "body" ? AnswerBody(request, caller) : AnswerRecord(request, caller);
}

Answer Service::Find(const Request& request, const Caller& caller) {
    const std::string& bucket = Part(request, 1);
    // These two kinds have their own sources, so they must be caught before Query gets the name.
    if (OperatorRecords::Has(bucket)) return Answer::Of({{"results", OperatorRecordsFor(bucket, request)}});
    if (bucket == "GameChallengeRooms") return Answer::Of({{"results", ChallengeRooms::List(m_database, caller)}});
    engine::Json found;
    m_database.Read([&](Connection& connection) { found = Query(bucket, request.Document(), caller).Run(connection); });
    return Answer::Of(found);
}

Answer Service::AnswerRecord(const Request& request, const Caller& caller) {
    const std::string &bucket = Part(request, 1), &id = Part(request, 3);
    if (request.Method == "POST" && id.empty()) {
        // Tried in a read first: if this gives an answer, the request ends without a writing
        // transaction. Otherwise Create starts afresh in the transaction below, and nothing is
        // carried over from here.
        std::optional<engine::Json> unplaced;
        m_database.Read([&](Connection& connection) {
            unplaced = RecordChanges(connection, caller).TellUnplaced(bucket, request.Document());
        });
        if (unplaced) return Answer::Of(*unplaced, 201);
    }
    // Delete leaves this as it is, so the game gets an empty object.
    engine::Json told = engine::Json::object();
    if (request.Method == "GET") {
        m_database.Read([&](Connection& connection) { told = RecordChanges(connection, caller).Read(bucket, id); });
        return Answer::Of(told);
    }
    m_database.Write([&](Connection& connection) {
        RecordChanges changes(connection, caller);
        if (request.Method == "POST" && id.empty())
            told = changes.Create(bucket, request.Document());
        else if (request.Method == "PATCH")
            told = changes.Change(bucket, id, request.Document());
        else if (request.Method == "DELETE")
            changes.Delete(bucket, id);
        else
            throw Refusal(Reason::Missing, "no such address");
    });
    return Answer::Of(told, request.Method == "POST" ? 201 : 200);
}

Answer Service::AnswerBody(const Request& request, const Caller& caller) {
    const std::string &bucket = Part(request, 1), &id = Part(request, 3);
    std::optional<std::string> body;
    // The operator's bodies can only be read. Other methods leave the body unset and end in the
    // same 404 as a missing one.
    if (OperatorRecords::Has(bucket)) {
        if (request.Method == "GET") body = m_operator.Body(bucket, id);
        if (!body) throw Refusal(Reason::Missing, "no such body");
        return {200, *body, "text/plain;charset=utf-8"};
    }
    const bool isPublishing = Part(request, 5) == "publish" && request.Method == "POST";
    // Refused before a transaction is opened. The work below relies on this: what is left is
    // publishing, PUT or GET.
    if (!isPublishing && request.Method != "PUT" && request.Method != "GET")
        throw Refusal(Reason::Missing, "no such address");
    const auto work = [&](Connection& connection) {
        // The hold must come before the check, or the record could go between CheckPicture and the
        // change that follows. Reading takes no hold.
        if (request.Method != "GET") connection.Hold(caller.Player);  // the record must not go meanwhile
        RecordChanges(connection, caller).CheckPicture(bucket, id);
        Bodies bodies(connection);
        if (isPublishing) bodies.Publish(id);
        if (request.Method == "PUT") bodies.Store(caller.Player, id, request.Body);
        if (request.Method == "GET") body = bodies.Load(id);
    };
    if (request.Method == "GET")
        m_database.Read(work);
    else
        m_database.Write(work);
    if (isPublishing) return Answer::Of({{"url", caller.Pictures + id}});
    if (request.Method == "PUT") return Answer::Of(engine::Json::object());
    // Only GET comes this far, so an unset body means that Load found none.
    if (!body) throw Refusal(Reason::Missing, "no such body");
    return {200, *body, "application/octet-stream"};
}

Answer Service::ShowPicture(const std::string& id) {
    std::optional<std::string> picture;
    // A text that is no id never reaches the database, and gets the same 404 as an unknown
    // picture.
    if (IsId(id)) m_database.Read([&](Connection& connection) { picture = Bodies(connection).LoadPublished(id); });
    if (!picture) throw Refusal(Reason::Missing, "no such picture");
    return {200, *picture, engine::PictureType(*picture)};
}

engine::Json Service::OperatorRecordsFor(const std::string& bucket, const Request& request) const {
    // This one bucket is made up for each request: the game gets back its own id, key and token,
    // with this server's address. The id lies at index 2 of the path, which AnswerTo has made sure
    // exists.
    if (bucket != "FileServerBucket") return m_operator.All(bucket);
    // Pictures go to this same server, and each player may put only his own there.
    return engine::Json::array({{{"_id", "fileserver"},
                                 {"AppId", request.Path[FirstOwnPart - 1]},
                                 {"AppKey", request.AppKey},
                                 {"Token", request.Token},
                                 {"Url", m_settings.Address}}});
}

}  // namespace server
