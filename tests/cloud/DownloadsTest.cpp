// Files that come without a new client.
#include <atomic>

#include <gtest/gtest.h>

#include "cloud/DownloadedConfig.h"
#include "cloud/NetResourceManager.h"
#include "core/BaseApplication.h"
#include "core/DB.h"
#include "core/TestFacts.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"
#include "engine/services/Codec.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"
#include "server/HttpServer.h"
#include "server/LoopbackSocket.h"

namespace {

class Downloads : public testing::Test {
protected:
    Downloads() {
        engine::Files::SetProfile(m_folder.Path());
        DB::DeleteAll();
    }
    ~Downloads() override { DB::DeleteAll(); }

    // One list for all runs: the file that is there, one whose content has changed, and rows that name no file.
    void Run() {
        const std::string address = "http://127.0.0.1:" + std::to_string(m_socket.Port());
        const std::string digest = engine::Codec::Md5("content");
        m_backEnd.Texts["NetResource"] = "// key type md5 url\nGood png " + digest + " " + address + "/good\n" +
                                         "Wrong png " + m_wrongDigest + " " + address + "/wrong\n" + "../Evil png " +
                                         digest + " " + address + "/evil\n" + "Short png\n" + "Local png " + digest +
                                         " file:///etc/hostname\n";
        Manager.LoadConfig();
        Manager.StartDownload();
        while (Manager.IsDownloading()) {
            engine::Jobs::Wait(1);
            engine::Http::Wait(1);
            engine::Jobs::Pump();
            engine::Http::Pump();
            BaseApplication::RunCompletions();
            engine::Time::Advance(0.01);
            engine::Routines::Step();
        }
    }
    std::string Stored(const std::string& key) {
        const std::string path = Manager.GetLocalPath(key);
        return path.empty() ? "" : engine::Files::Read(path).value_or("");
    }

    NetResourceManager& Manager = NetResourceManager::Singleton();
    std::string m_wrongDigest = std::string(32, '0');
    std::atomic<int> m_asked = 0;

private:
    engine::TemporaryFolder m_folder;
    TestTexts m_backEnd;
    server::LoopbackSocket m_socket{0};
    server::HttpServer m_server{m_socket.Descriptor(), 1, [this](const server::HttpCall&) {
                                    ++m_asked;
                                    return server::HttpReply{200, "content", {}};
                                }};
};

}  // namespace

TEST_F(Downloads, OnlyWhatTheListPromisesIsKept) {
    DownloadedConfig::Version = 7;
    Run();
    EXPECT_EQ(Stored("Good"), "content");
    EXPECT_EQ(Stored("Wrong"), "");
    EXPECT_EQ(Manager.GetUrl("../Evil") + Manager.GetUrl("Short") + Manager.GetUrl("Local"), "");
    EXPECT_EQ(m_asked, 2);
    EXPECT_FALSE(DB::HasKey("DownloadedNetResource")) << "the next run tries again";

    m_wrongDigest = engine::Codec::Md5("content");
    Run();
    EXPECT_EQ(m_asked, 3) << "only what is missing is fetched";
    EXPECT_EQ(DB::GetInt("DownloadedNetResource"), 7);
    Run();
    EXPECT_EQ(m_asked, 3);
}
