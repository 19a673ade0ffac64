#include <gtest/gtest.h>

#include "engine/services/Codec.h"
#include "server/Backend.h"
#include "server/RecordTable.h"
#include "server/SqliteConnection.h"

using namespace engine;

namespace {

class Queries : public testing::Test {
protected:
    Json Ask(const Json& clause, const Json& more = Json::object(), const Json& page = Json::object()) const {
        Json query{{"clause", clause}};
        query.update(more);
        Json document{{"bucketQuery", query}};
        document.update(page);
        const Backend::Reply reply = ann.Ask("POST", "buckets/ChallengeComment/query", document);
        return reply.Code == 200 ? reply.Body : Json(reply.Code);
    }
    static std::string Scores(const Json& answer) {
        std::string scores;
        for (const Json& record : answer["results"]) scores += record["Score"].dump() + " ";
        return scores;
    }
    static Json OfRoom(int room, const std::string& day = "2026-12-22T00:00:00Z") {
        return Both(Equal("RoomId", room), Equal("ChallengeDay", day));
    }

    void SetUp() override {
        for (const int score : {20, 50, 10, 40, 30})
            for (const int room : {1, 2})
                ann.Ask("POST", "buckets/ChallengeComment/objects",
                        {{"DisplayName", "Ann"},
                         {"HeadUrl", "1"},
                         {"Comment", ""},
                         {"CommentState", 0},
                         {"Sentiment", 0},
                         {"Rank", score / 10},
                         {"Score", score},
                         {"RoomId", room},
                         {"ChallengeDay", "2026-12-22T00:00:00"}});
    }
    Backend backend;
    const Backend::Player ann = backend.Join('a');
};

// Collects how a file would find what is asked for.
class Plans : public server::Connection {
public:
    explicit Plans(const std::string& file) : m_file(file) {}
    int64_t Run(const std::string& sql, const server::Parameters& parameters, const Reader&) override {
        return m_file.Run("EXPLAIN QUERY PLAN " + sql, parameters, [&](const server::Row& row) {
            Text += row.Text(3) + "\n";
            return true;
        });
    }
    void Hold(const std::string&) override {}
    bool Works() const override { return true; }

    std::string Text;

private:
    server::SqliteConnection m_file;
};

}  // namespace

TEST_F(Queries, ConditionsOrderAndPages) {
    EXPECT_EQ(Scores(Ask(OfRoom(1))), "50 40 30 20 10 ");
    EXPECT_EQ(Scores(Ask(OfRoom(3))), "");
    EXPECT_EQ(Scores(Ask(OfRoom(1, "2026-12-23T00:00:00Z"))), "");
    EXPECT_EQ(Scores(Ask(Both(OfRoom(1), Above("Score", 30)))), "50 40 ");
    EXPECT_EQ(Scores(Ask(Both(OfRoom(1), Above("Rank", 3)))), "50 40 ");
    EXPECT_EQ(Scores(Ask(Both(OfRoom(1), Equal("Rank", 3)))), "30 ");
    EXPECT_EQ(Scores(Ask(OfRoom(1), {{"orderBy", "Score"}, {"descending", false}})), "10 20 30 40 50 ");
    const Json page{{"paginationKey", "2/2"}, {"bestEffortLimit", 2}};
    EXPECT_EQ(Scores(Ask(OfRoom(1), Json::object(), page)), "30 20 ");
    EXPECT_EQ(Scores(Ask(Both(OfRoom(1), Above("Rank", 1)), Json::object(), page)), "30 20 ");
}

TEST_F(Queries, Counts) {
    const Json counting{{"aggregations", Json::array({{{"type", "COUNT"}, {"putAggregationInto", "count_field"}}})}};
    EXPECT_EQ(Ask(Both(OfRoom(1), Above("Score", 30)), counting)["aggregations"]["count_field"], 2);
    EXPECT_EQ(Ask(Both(OfRoom(1), Above("Rank", 1)), counting)["aggregations"]["count_field"], 4);
}

TEST(Plans, APlayersRecordsAreFoundByTheirOwner) {
    const TemporaryFolder folder;
    const std::string file = folder.Path() / "backend.db";
    server::Database{file};
    for (const std::optional<std::string>& section : {std::optional<std::string>(), {"2026357"}}) {
        Plans plans(file);
        server::RecordTable(plans).Select(
            {.Buckets = {&server::OneBucket("GameFriendNomination")}, .Section = section, .Owner = "somebody"});
        EXPECT_NE(plans.Text.find("records_of_owner"), std::string::npos) << plans.Text;
    }
}

TEST_F(Queries, WhatNoIndexAnswersIsRefused) {
    EXPECT_EQ(Ask(All()), 400);
    EXPECT_EQ(Ask(Equal("RoomId", 1)), 400);
    EXPECT_EQ(Ask(OfRoom(1), {{"orderBy", "Rank"}, {"descending", true}}), 400);
    EXPECT_EQ(Ask({{"type", "prefix"}, {"field", "Comment"}, {"prefix", "a"}}), 400);
    EXPECT_EQ(Ask(OfRoom(1), Json::object(), {{"paginationKey", "10/1000000"}}), 400);
    EXPECT_EQ(ann.Ask("POST", "buckets/ChallengeComment/query", Json::object()).Code, 400);
}

TEST_F(Queries, TheOperatorsRecordsComeWithPackedBodies) {
    const Json records = ann.Find("GameInfoBucket", All());
    ASSERT_EQ(records.size(), 1u);
    EXPECT_NE(records[0]["ServerExtend"].get<std::string>().find("OpenHalloween,1"), std::string::npos);
    const std::string path = "buckets/GameInfoBucket/objects/" + records[0]["_id"].get<std::string>() + "/body";
    const Json body = ParseJson(Codec::Gunzip(Codec::FromBase64(ann.Ask("GET", path).Text)));
    EXPECT_TRUE(body["RewardCodes"].is_array());
    EXPECT_EQ(ann.Find("NewGiftBags", All()).size(), 0u);
    EXPECT_EQ(ann.Find("FileServerBucket", All())[0]["Token"], ann.Token);
}
