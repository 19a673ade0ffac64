#include "cloud/CloudFixture.h"

#include "cloud/CloudServerCodeEntry.h"
#include "core/GameEnviroment.h"
#include "engine/base/Errors.h"
#include "engine/base/Life.h"
#include "engine/scene/Scene.h"
#include "engine/services/Http.h"
#include "engine/services/Jobs.h"

using engine::Free;

Connection::Connection(CloudServerType type, const std::string& address) {
    GameEnviroment& build = GameEnviroment::Instance();
    build = {};
    build.CloudServerType = type;
    build.CloudIsDebug = true;  // the log holds as much as it ever can
    build.EnableAsyncOperation = false;
    for (const char* site : {"Kii us", "Hestor international"}) build.CloudAddresses.Set(site, address);
    engine::Scene::Reset();
    engine::Object::Create("Connection").Add<CloudInitializing>();
}

Connection::~Connection() {
    engine::Scene::Reset();
    GameEnviroment::Instance() = {};
}

void Answer::Await(const std::function<bool()>& isThere) {
    for (int i = 0; i < 100 && !isThere(); ++i) {
        if (!engine::Http::Wait(10)) break;
        engine::Http::Pump();
        engine::Jobs::Wait(10);  // a long answer is parsed there
        engine::Jobs::Pump();
    }
    if (isThere()) return;
    engine::Http::Shutdown();  // no late answer may look for the caller
    throw engine::Error("no answer came");
}

Gamer::Gamer(std::string address, char digit) : m_address(std::move(address)), m_digit(digit) {
    CloudInitializing& settings = *CloudInitializing::Instance;
    settings.Url = m_address;
    settings.Token = "";
    m_user = std::make_shared<CloudGameUser>();
    m_user->SetAccount(std::string(32, digit));
    m_user->SetPassward(Password());
    m_user->SetDisplayName(std::string(4, digit));
    m_user->HeadUrl = "2";
    int code = 0;
    m_user->Register(Free([&](int answer, const CloudRequestState&) { code = answer; }));
    Answer::Await([&] { return code != 0; });
    int logIns = 0;
    m_user->Login(Free([&](CloudUser* user, const CloudRequestState&) { logIns += user == nullptr ? 100 : 1; }));
    Answer::Await([&] { return logIns != 0; });
    EXPECT_EQ(code, 201);
    EXPECT_EQ(logIns, 1);
    m_token = settings.Token;
}

CloudGameUser& Gamer::Play() {
    CloudInitializing::Instance->Url = m_address;
    CloudInitializing::Instance->Token = m_token;
    return *m_user;
}

bool Gamer::Save(const std::shared_ptr<CloudObject>& object) {
    int answers = 0;
    bool isSaved = false;
    object->Save(Free([&](CloudObject* saved, const CloudRequestState&) {
        ++answers;
        isSaved = saved != nullptr;
    }));
    Answer::Await([&] { return answers > 0; });
    return isSaved;
}

bool Gamer::Delete(const std::shared_ptr<CloudObject>& object) {
    int code = 0;
    object->Delete(Free([&](CloudObject*, const CloudRequestState& state) { code = state.ResponseCode; }));
    Answer::Await([&] { return code != 0; });
    return code == 200;
}

CloudObjects Gamer::Find(const std::string& bucket, const CloudClause& clause) {
    Play();
    CloudObjects found;
    int answers = 0;
    CloudBucket(bucket).Query(CloudQuery(clause), Free([&](const CloudObjects& objects, const CloudRequestState&) {
                                  found = objects;
                                  ++answers;
                              }));
    Answer::Await([&] { return answers > 0; });
    return found;
}

int Gamer::Count(const std::string& bucket, const CloudClause& clause) {
    Play();
    int found = -1;
    CloudBucket(bucket).Count(CloudQuery(clause), Free([&](int count, const CloudRequestState&) { found = count; }));
    Answer::Await([&] { return found >= 0; });
    return found;
}

engine::Json Gamer::Call(const std::string& function, const engine::Json& parameters) {
    Play();
    engine::Json returned;
    int answers = 0;
    CloudServerCodeEntry().Execute(
        function, parameters, Free([&](const engine::Json& answer, const CloudRequestState& state) {
            returned = state.ResponseSuccess ? answer.at("returnedValue") : engine::Json(state.ResponseCode);
            ++answers;
        }));
    Answer::Await([&] { return answers > 0; });
    return returned;
}

bool Gamer::Update() {
    int answers = 0;
    bool isSaved = false;
    Play().Update(Free([&](CloudUser* user, const CloudRequestState&) {
        ++answers;
        isSaved = user != nullptr;
    }));
    Answer::Await([&] { return answers > 0; });
    return isSaved;
}
