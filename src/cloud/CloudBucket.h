// A named collection of records on the back end. It is light: whoever sends a request makes one for it.
//
//     CloudBucket("StageComment").Query(query, Tied([this](const CloudObjects& comments, const auto& state) { … }));
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cloud/CloudQuery.h"
#include "cloud/CloudRequestState.h"
#include "cloud/HeadParameters.h"
#include "engine/base/Life.h"
#include "engine/services/JsonRecord.h"

class CloudObject;
class CloudUser;
using CloudObjects = std::vector<std::shared_ptr<CloudObject>>;

enum class BucketScope : int { Application, Group, User };
enum class BucketOpt : int { Add, Edit, Query, Delete };

class CloudBucket {
public:
    using FoundCallback = engine::Callback<void(const CloudObjects& objects, const CloudRequestState& state)>;
    using CountCallback = engine::Callback<void(int count, const CloudRequestState& state)>;
    using DeletedCallback = engine::Callback<void(const CloudBucket& bucket, const CloudRequestState& state)>;
    template <typename Item>
    using RecordsCallback = engine::Callback<void(const std::vector<Item>& records, const CloudObjects& objects,
                                                  const CloudRequestState& state)>;

    explicit CloudBucket(std::string name, BucketScope scope = BucketScope::Application);

    HeadParameters HeadPars;
    std::string Name;
    BucketScope Scope;
    std::weak_ptr<CloudUser> BelongUser;  // of a user's bucket

    // The records that match, up to a page of them; none when the request fails, which the state tells.
    void Query(const CloudQuery& query, const FoundCallback& callback) const;
    // The same, page after page until there are no more.
    void QueryAll(const CloudQuery& query, const FoundCallback& callback) const;
    // The same, also as records of the caller's own type.
    template <typename Item>
    void Query(const CloudQuery& query, const RecordsCallback<Item>& callback) const {
        if (!callback) return Ask(query, {}, {});
        const auto records = std::make_shared<std::vector<Item>>();
        Ask(
            query, [records](const engine::Json& answer) { engine::ReadJson(answer.at("results"), *records); },
            engine::Free([records, callback](const CloudObjects& objects, const CloudRequestState& state) {
                callback(state.ResponseSuccess ? *records : std::vector<Item>(), objects, state);
            }));
    }
    void Count(const CloudQuery& query, const CountCallback& callback) const;
    void Delete(const DeletedCallback& callback) const;

    // A new, empty record of this bucket.
    std::shared_ptr<CloudObject> CreateNewObj() const;

    std::string CreateUrl(BucketOpt operation) const;
    // Where its records lie: places for the base address, the game, the bucket and what follows.
    const char* UrlPattern() const;

protected:
    // The log keeps what these answers say to itself.
    bool m_isSecret = false;

private:
    using ReadAnswer = std::function<void(const engine::Json& answer)>;
    void Ask(const CloudQuery& query, const ReadAnswer& read, const FoundCallback& callback) const;
    void AskForPages(const CloudQuery& query, CloudObjects found, const FoundCallback& callback) const;
};
