// The back end: turns a game's request into its answer.
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "server/Accounts.h"
#include "server/Allowance.h"
#include "server/Cleaner.h"
#include "server/Database.h"
#include "server/HttpServer.h"
#include "server/OperatorRecords.h"
#include "server/PlayedPlatform.h"
#include "server/Request.h"

namespace server {

class Service {
public:
    struct Settings {
        std::string Database;               // a file, or a connection string
        std::string Address;                // how players reach it: "https://play.example.org"
        std::filesystem::path Records;      // of the operator
        bool TakesClock = false;            // the time is what each request says; for runs on a clock of their own
        std::filesystem::path People = {};  // plays the social platform with them
        std::string Platform = {};          // else, where the social platform's requests begin
        std::string PlatformApp = {};       // and the game's id there
    };
    explicit Service(Settings settings);

    HttpReply Handle(const HttpCall& call);

private:
    Request Read(const HttpCall& call) const;
    Answer AnswerTo(const Request& request);

    Answer LogIn(const Request& request);
    Answer Register(const Request& request);
    // Runs the work where nobody else waits for it, if it takes a password, which is slow to check. Before that,
    // `admit` may refuse the request.
    std::string Enter(const Request& request, const Caller& caller, const std::function<void()>& admit,
                      const std::function<engine::Json()>& work) const;
    Answer AnswerUsers(const Request& request, const Caller& caller);
    Answer AnswerBucket(const Request& request, const Caller& caller);
    Answer AnswerRecord(const Request& request, const Caller& caller);
    Answer AnswerBody(const Request& request, const Caller& caller);
    Answer Find(const Request& request, const Caller& caller);
    Answer ShowPicture(const std::string& id);

    Caller CallerOf(const Request& request) const;
    // Before he has logged in.
    Caller StrangerOf(const Request& request) const;
    // Refuses who has asked too much.
    void TakeAllowance(const std::string& account, double requests) const;
    // Whom the social platform knows as the player; empty where the request has no token of it. Asking there counts as
    // a log-in of the account, if one is given.
    std::string PersonOf(const Request& request, const std::string& account = "") const;
    // The operator's records of a bucket, and the one that tells where pictures go.
    engine::Json OperatorRecordsFor(const std::string& bucket, const Request& request) const;

    const Settings m_settings;
    Database m_database;
    Accounts m_accounts;
    OperatorRecords m_operator;
    Cleaner m_cleaner;
    mutable Allowance m_allowance;
    std::unique_ptr<const SocialPlatform> m_platform;
    const PlayedPlatform* m_people = nullptr;  // the same, where it is played
};

}  // namespace server
