/*
 * Sends queries, counts and deletions for a bucket and hands the results to callbacks. Queries go
 * through Ask, which makes the objects while the answer is read and passes them on when the
 * request has ended; AskForPages repeats it with the key of the next page. The callbacks hold
 * copies of the bucket and shared pointers, so the bucket that sent a request may be gone before
 * its answer comes.
 */
#include "cloud/CloudBucket.h"

#include "cloud/CloudInitializing.h"
#include "cloud/CloudObject.h"
#include "cloud/CloudRequest.h"
#include "cloud/HeadLoader.h"

using engine::HttpMethod;
using engine::Json;

CloudBucket::CloudBucket(std::string name, BucketScope scope)
    : HeadPars(HeadParameters::Current()), Name(std::move(name)), Scope(scope) {}

const char* CloudBucket::UrlPattern() const {
    switch (Scope) {
        case BucketScope::Application:
            return "{0}/api/apps/{1}/buckets/{2}/{3}";
        case BucketScope::Group:
            return "{0}/api/apps/{1}/groups/{2}/buckets/{3}/{4}";
        case BucketScope::User:
            return "{0}/api/apps/{1}/users/me/buckets/{2}/{3}";
    }
    return "";
}

std::string CloudBucket::CreateUrl(BucketOpt operation) const {
    const engine::Ref<CloudInitializing> settings = CloudInitializing::Instance;
    const bool isKii = settings && settings->ServerType == CloudServerType::Kii;
    if (isKii && Scope == BucketScope::Group) return "";
    // To delete an application's bucket on Kii, the address names the bucket itself, so the last
    // place stays empty; otherwise it is "query".
    const bool isWhole = isKii && Scope == BucketScope::Application && operation == BucketOpt::Delete;
    return CloudRequest::Address(UrlPattern(), {HeadPars.Url, HeadPars.AppId, Name, isWhole ? "" : "query"});
}

void CloudBucket::Ask(const CloudQuery& query, const ReadAnswer& read, const FoundCallback& callback) const {
    CloudRequest request(CreateUrl(BucketOpt::Query), HttpMethod::Post);
    HeadLoader::Instance().SetQueryHead(request.Http(), HeadPars);
    if (m_isSecret) request.HideFromLog();
    // Shared by the two functions below: the first fills it from the answer, the second hands it
    // on.
    const auto objects = std::make_shared<CloudObjects>();
    request.Send(query.ToString(), CloudRequest::ReadJson([bucket = *this, objects, read](const Json& answer) {
                     for (const Json& result : answer.at("results")) {
                         if (!result.is_object()) continue;
                         objects->push_back(bucket.CreateNewObj());
                         objects->back()->LoadFromJson(result, bucket);
                     }
                     if (read) read(answer);
                 }),
                 [objects, callback](const CloudRequestState& state) {
                     // A failed request gives an empty list, even if some objects had been read by
                     // then.
                     callback(state.ResponseSuccess ? *objects : CloudObjects(), state);
                 });
}

void CloudBucket::Query(const CloudQuery& query, const FoundCallback& callback) const {
    Ask(query, {}, callback);
}

void CloudBucket::QueryAll(const CloudQuery& query, const FoundCallback& callback) const {
    AskForPages(query, {}, callback);
}

void CloudBucket::AskForPages(const CloudQuery& query, CloudObjects found, const FoundCallback& callback) const {
    // Belongs to this one page. It stays empty when the answer names no further page, which ends
    // the chain.
    const auto next = std::make_shared<std::string>();
    Ask(
        query, [next](const Json& answer) { *next = engine::GetMember<std::string>(answer, "nextPaginationKey"); },
        engine::Free([=, bucket = *this](const CloudObjects& page, const CloudRequestState& state) mutable {
            // The pages are gathered and the callback is called once: pages of 100, 100 and 30
            // objects arrive as 230. If the third fails, the first two are dropped as well and the
            // list is empty.
            found.insert(found.end(), page.begin(), page.end());
            if (!state.ResponseSuccess || next->empty())
                return callback(state.ResponseSuccess ? found : CloudObjects(), state);
            // A copy that differs only in its page key, so that each page is asked for with the
            // same conditions.
            CloudQuery following = query;
            following.NextPaginationKey = *next;
            bucket.AskForPages(following, std::move(found), callback);
        }));
}

void CloudBucket::Count(const CloudQuery& query, const CountCallback& callback) const {
    CloudRequest request(CreateUrl(BucketOpt::Query), HttpMethod::Post);
    HeadLoader::Instance().SetQueryHead(request.Http(), HeadPars);
    Json counting = query.toJson();
    // Adds an aggregation to the ordinary query, so that the back end counts the matches and
    // answers with a number under "count_field".
    counting["bucketQuery"]["aggregations"] = Json::array({{{"type", "COUNT"}, {"putAggregationInto", "count_field"}}});
    const auto count = std::make_shared<int>(0);
    request.Send(
        engine::PrintJson(counting), CloudRequest::ReadJson([count](const Json& answer) {
            *count = engine::JsonAs<int>(answer.at("aggregations").at("count_field"));
        }),
        [count, callback](const CloudRequestState& state) { callback(state.ResponseSuccess ? *count : 0, state); });
}

void CloudBucket::Delete(const DeletedCallback& callback) const {
    CloudRequest request(CreateUrl(BucketOpt::Delete), HttpMethod::Delete);
    HeadLoader::Instance().SetQueryHead(request.Http(), HeadPars);
    request.Send("", {}, [bucket = *this, callback](const CloudRequestState& state) { callback(bucket, state); });
}

std::shared_ptr<CloudObject> CloudBucket::CreateNewObj() const {
    return CloudObject::Make(UrlPattern(), *this);
}
