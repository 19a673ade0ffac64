// The back end as the program that runs beside the game.
#include <csignal>
#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "cloud/CloudFixture.h"
#include "cloud/LocalServer.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"
#include "engine/services/Files.h"

namespace {

// The process that this one has started; 0 where there is none.
pid_t Child() {
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
        pid_t child = 0;
        if (std::ifstream(thread.path() / "children") >> child) return child;
    }
    return 0;
}

class BesideTheGame : public testing::Test {
protected:
    BesideTheGame() { engine::Files::SetProfile(folder.Path()); }
    ~BesideTheGame() override { LocalServer::Stop(); }
    engine::TemporaryFolder folder;
};

}  // namespace

TEST_F(BesideTheGame, WhatItHasAcknowledgedSurvivesItsDeath) {
    Connection connection(CloudServerType::Hestor, "");
    const std::string address = connection.Settings().Url;
    Gamer players[] = {{address, 'a'}, {address, 'b'}};
    int sent = 0, answered = 0;
    std::vector<std::shared_ptr<CloudObject>> saved;
    const auto send = [&] {
        players[sent % 2].Play();
        const auto object = CloudBucket("AdsSource").CreateNewObj();
        object->Set("source", std::to_string(sent++));
        object->Save(engine::Free([&, object](CloudObject* made, const CloudRequestState&) {
            ++answered;
            if (made != nullptr) saved.push_back(object);
        }));
    };
    for (int deaths = 0; deaths < 3; ++deaths) {
        for (int i = 0; i < 60; ++i) send();
        const size_t enough = saved.size() + 15;
        Answer::Await([&] { return saved.size() >= enough || answered == sent; });
        kill(Child(), SIGKILL);
        Answer::Await([&] { return answered == sent; });
    }
    EXPECT_EQ(LocalServer::Address(), address);
    std::set<std::string> ids;
    for (Gamer& player : players)
        for (const std::shared_ptr<CloudObject>& object : player.Find("AdsSource", CloudClause()))
            ids.insert(object->Id());
    EXPECT_GT(saved.size(), 45u);
    for (const std::shared_ptr<CloudObject>& object : saved) EXPECT_TRUE(ids.contains(object->Id()));
}

TEST_F(BesideTheGame, ItLivesByTheGamesClockAndEndsWithTheGame) {
    engine::Time::SetSource({[] { return engine::DateTime::From(2030, 5, 1, 12); }, {}, {}});
    Connection connection(CloudServerType::Kii, "");
    const std::string address = connection.Settings().Url;
    Gamer ann(address, 'a');
    EXPECT_EQ(ann.Play().ServerTime(), engine::DateTime::From(2030, 5, 1, 12));
    LocalServer::Stop();
    EXPECT_EQ(Child(), 0);
    EXPECT_EQ(LocalServer::Address(), address);
    engine::Time::SetSource({});
}

TEST_F(BesideTheGame, ADamagedFileMakesRoomForANewOne) {
    Connection connection(CloudServerType::Hestor, "");
    const std::string address = connection.Settings().Url;
    const std::filesystem::path file = folder / "backend.db";
    for (const size_t damaged : {0, 8192}) {  // the first page tells what the file is
        Gamer(address, 'a');
        LocalServer::Stop();
        std::string bytes = engine::Files::ReadExisting(file);
        bytes.replace(damaged, 4096, 4096, 'x');
        engine::Files::Write(file, bytes);
        EXPECT_EQ(LocalServer::Address(), address);
    }
    Gamer(address, 'a');
    for (const char* kept : {"backend.db.damaged", "backend.db.damaged2"})
        EXPECT_TRUE(engine::Files::Exists(folder / kept)) << kept;
}
