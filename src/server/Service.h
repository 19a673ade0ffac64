// The back end: turns a game's request into its answer.
#pragma once

#include <filesystem>
#include <string>

#include "server/Accounts.h"
#include "server/Cleaner.h"
#include "server/Database.h"
#include "server/HttpServer.h"
#include "server/OperatorRecords.h"
#include "server/Request.h"

namespace server {

class Service {
public:
    struct Settings {
        std::string Database;           // a file, or a connection string
        std::string Address;            // how players reach it: "https://play.example.org"
        std::filesystem::path Records;  // of the operator
        bool TakesClock = false;        // the time is what each request says; for runs on a clock of their own
    };
    explicit Service(Settings settings);

    HttpReply Handle(const HttpCall& call);

private:
    Request Read(const HttpCall& call) const;
    Answer AnswerTo(const Request& request);

    Answer AnswerUsers(const Request& request, const Caller& caller);
    Answer AnswerBucket(const Request& request, const Caller& caller);
    Answer AnswerRecord(const Request& request, const Caller& caller);
    Answer AnswerBody(const Request& request, const Caller& caller);
    Answer Find(const Request& request, const Caller& caller);
    Answer ShowPicture(const std::string& id);

    Caller CallerOf(const Request& request) const;
    // The operator's records of a bucket, and the one that tells where pictures go.
    engine::Json OperatorRecordsFor(const std::string& bucket, const Request& request) const;

    const Settings m_settings;
    Database m_database;
    Accounts m_accounts;
    OperatorRecords m_operator;
    Cleaner m_cleaner;
};

}  // namespace server
