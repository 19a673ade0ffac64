// What a back end refuses to do for one, so that all others don't notice him.
#include <gtest/gtest.h>

#include "engine/base/Place.h"
#include "server/Allowance.h"
#include "server/Backend.h"

using namespace engine;

// The numbers fit a store of 300 that refills by 5 a second. Two seconds bring 10, so 300 becomes
// 310. The 898 seconds up to 1000 would bring 4490 but fill it only to 300, which makes 610. A
// debt of 50 then takes 10 seconds: at 1010 the balance is exactly 0 and still refused, at 1011 it
// is 5.
TEST(Allowance, WhoeverAsksTooMuchWaitsAlone) {
    server::Allowance allowance;
    int taken = 0;
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 100);
    EXPECT_EQ(taken, 300);
    EXPECT_TRUE(allowance.Take("honest", 100));
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 102);
    EXPECT_EQ(taken, 310);
    for (int i = 0; i < 1000; ++i) taken += allowance.Take("greedy", 1000);
    EXPECT_EQ(taken, 610);
    allowance.Owe("greedy", 1000, 50);
    EXPECT_FALSE(allowance.Take("greedy", 1010));
    EXPECT_TRUE(allowance.Take("greedy", 1011));
}

namespace {

// As players meet it, on the machine's clock, with a social platform elsewhere.
class Strict : public testing::Test {
protected:
    // Nobody answers there, unless he takes the place of the platform.
    server::LoopbackSocket silence{0};
    Backend elsewhere;
    // Needs elsewhere to be declared above it, as members are initialised in that order.
    const std::string platform = elsewhere.Address() + "/v4.0/";

    struct Server {
        explicit Server(const std::string& platform)
            : Address("http://127.0.0.1:" + std::to_string(Socket.Port())),
              Service({.Database = (Folder / "backend.db").string(),
                       .Address = Address,
                       .Records = InProject("assets/backend"),
                       .Platform = platform,
                       .PlatformApp = "people"}),
              Http(Socket.Descriptor(), 1, [this](const server::HttpCall& call) { return Service.Handle(call); }) {}
        // The order of these members matters. Address needs the port of Socket, Service needs
        // Folder and Address, and Http needs Socket and Service. They end in reverse, so Http goes
        // before the Service that its handler calls. The handler holds this, so a Server has to
        // stay where it was made.
        TemporaryFolder Folder;
        server::LoopbackSocket Socket{0};
        std::string Address;
        server::Service Service;
        server::HttpServer Http;

        Backend::Player Join(const std::string& name) const {
            // One body serves both requests: registration reads loginName, the log-in reads
            // username.
            const Json account{{"loginName", name}, {"username", name}, {"password", std::string(64, 'p')}};
            Backend::Player player{Address};
            player.Ask("POST", "users", account);
            const Json answer = player.Ask("POST", "/api/oauth2/token", account).Body;
            player.Token = answer["access_token"];
            player.Id = answer["id"];
            return player;
        }
    };
};

}  // namespace

TEST_F(Strict, SizeCounts) {
    const Server server(platform);
    const Backend::Player greedy = server.Join(std::string(32, 'a')), honest = server.Join(std::string(32, 'b'));
    const Json large{{"note", std::string(250 << 10, 'x')}};
    // Each save is 256000 bytes, so few of them use up what is granted. The bounds are wide
    // because the allowance refills while the test runs, and the limit of 100 ends the loop if no
    // refusal comes.
    int saved = 0, code = 200;
    while ((code = greedy.Ask("POST", "users/" + greedy.Id, large).Code) == 200 && saved < 100) ++saved;
    EXPECT_EQ(code, 429);
    EXPECT_GT(saved, 5);
    EXPECT_LT(saved, 50);
    // Both players come from the same machine, yet only the greedy one is held back.
    EXPECT_EQ(honest.Ask("POST", "users/" + honest.Id, {{"Gold", 1}}).Code, 200);
}

TEST_F(Strict, WrongTriesInAPersonsNameDontKeepHimOut) {
    const Server server(platform);
    const Json person = Backend::Player{elsewhere.Address()}.Ask("POST", "/v4.0/login", {{"person", "ann"}}).Body;
    Backend::Player ann{server.Address};
    ann.SocialToken = person["access_token"];
    const Json account{{"loginName", person["id"]}, {"username", person["id"]}};
    EXPECT_EQ(ann.Ask("POST", "users", account).Code, 201);
    const auto logIn = [&](const std::string& token) {
        Backend::Player somebody{server.Address};
        somebody.SocialToken = token;
        return somebody.Ask("POST", "/api/oauth2/token", account).Code;
    };
    std::vector<int> codes;
    // Tries without any token use up the tries for this name: ten get 401 and the last two 429.
    for (int i = 0; i < 12; ++i) codes.push_back(logIn(""));
    EXPECT_EQ(std::ranges::count(codes, 401), 10);  // each counts once
    EXPECT_EQ(codes.back(), 429);
    // A token that the platform rejects is still answered with 401 after that, and ann's own token
    // still lets her in. Tries by others in her name thus can't lock her out.
    for (int i = 0; i < 12; ++i) EXPECT_EQ(logIn("made up"), 401);
    EXPECT_EQ(logIn(ann.SocialToken), 200);
}

TEST_F(Strict, OnlyWhoNeedsTheSocialPlatformWaitsForIt) {
    // The platform is the silent socket, so whatever has to ask it hangs until the server gives
    // up.
    const Server server("http://127.0.0.1:" + std::to_string(silence.Port()) + "/");
    Backend::Player ann = server.Join(std::string(32, 'a'));
    std::vector<std::shared_ptr<HttpRequest>> waiting;
    for (int i = 0; i < 10; ++i) {
        waiting.push_back(std::make_shared<HttpRequest>(server.Address + "/api/oauth2/token", HttpMethod::Post));
        waiting.back()->SetHeader("social-token", "made up");
        waiting.back()->Body = R"({"username": "17"})";
        waiting.back()->Send();
    }
    // Older games show their token each time.
    const auto save =
        std::make_shared<HttpRequest>(server.Address + "/api/apps/test/users/" + ann.Id, HttpMethod::Post);
    save->SetHeader("hestor-token", ann.Token);
    save->SetHeader("social-token", "made up");
    // The name is the one the account already has, so there is nothing to bind and no reason to
    // ask the platform about the token.
    save->Body = R"({"Gold": 1, "loginName": ")" + std::string(32, 'a') + R"("})";
    save->Send();
    // Short steps, so that the moment the save ends is noticed while the log-ins should still be
    // waiting.
    while (!save->Ended()) {
        Http::Wait(0.01);
        Http::Pump();
    }
    EXPECT_EQ(save->Answer()->StatusCode, 200);
    EXPECT_EQ(std::ranges::count_if(waiting, [](const auto& request) { return request->Ended(); }), 0);
    Http::Wait(20);
    Http::Pump();
    // 503 and not 401: nobody has judged these tokens, so the game must not take them for wrong.
    for (const auto& request : waiting) EXPECT_EQ(request->Answer()->StatusCode, 503);
}
