// One record of a bucket, as the game knows it: its keys, its bucket and its body. It lives in a shared pointer, so
// that it is there when an answer comes:
//
//     const auto comment = CloudBucket("StageComment").CreateNewObj();
//     comment->Set("Comment", text);
//     comment->Save(Tied([this](CloudObject* saved, const CloudRequestState& state) { … }));
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "cloud/CloudBucket.h"
#include "cloud/CloudObjectBody.h"
#include "cloud/CloudRecord.h"
#include "engine/base/DateTime.h"
#include "engine/services/JsonRecord.h"

class CloudObject : public CloudRecord, public std::enable_shared_from_this<CloudObject> {
public:
    // `object` is null where the request failed.
    using Callback = engine::Callback<void(CloudObject* object, const CloudRequestState& state)>;

    // A record that belongs to no bucket yet.
    CloudObject() = default;
    // One of a bucket, without a body; Make gives it one.
    CloudObject(std::string url, const CloudBucket& bucket);
    static std::shared_ptr<CloudObject> Make(const std::string& url, const CloudBucket& bucket);

    std::optional<CloudBucket> BelongBucket;
    std::shared_ptr<CloudObjectBody> Body;
    bool CoverIdWithUserId = false;  // asks for the player's id as the id of a new record

    // What the back end keeps of every record. Empty, or throwing where a time is missing.
    std::string Id() const { return Get<std::string>("_id"); }
    std::string Owner() const { return Get<std::string>("_owner"); }
    void SetOwner(const std::string& user) { Set("_owner", user); }
    engine::DateTime CreateTime() const { return TimeOf("_created"); }
    engine::DateTime ModifyTime() const { return TimeOf("_modified"); }
    // Throws where a value isn't of its key's kind. In a list, one such record would stop whoever reads them all.
    virtual void Check() const {}
    // The record's address in the back end's own notation.
    std::string Url() const;

    // Takes over keys: those of a record that the bucket holds, or others.
    void LoadFromJson(const engine::Json& json, const CloudBucket& bucket);
    void LoadFromJObject(const engine::Json& json);
    // Takes over another record's keys, address and body; with `coverHead` also its bucket.
    void LoadFromCloudObject(const CloudObject& other, bool coverHead);

    std::string CreateUrl() const;

    // Makes the record on the back end, or changes it there. The maker's own back end gets only what it doesn't know.
    // While one save runs, the next changes wait for its answer: none makes a second record or overtakes another.
    void Save(const Callback& callback = {});
    // Sends a record of the caller's own type in place of the keys.
    template <typename Item>
    void Save(const Item& item,
              const engine::Callback<void(const Item& item, const CloudRequestState& state)>& callback) {
        if (m_isSaving) return m_waiting.push_back([=, this] { Save(item, callback); });
        Send(engine::WriteJson(item),
             engine::Free([item, callback](CloudObject* object, const CloudRequestState& state) {
                 callback(object == nullptr ? Item() : item, state);
             }));
    }
    void Refresh(const Callback& callback);
    // The callback gets the record whatever the answer was.
    void Delete(const Callback& callback = {});

private:
    bool IsOnHestor() const;
    engine::DateTime TimeOf(const std::string& key) const;
    std::string GetBucketOptString(const std::string& id) const;
    engine::Json KeysToSend() const;
    void Send(const engine::Json& keys, const Callback& callback);
    void TakeIdentity(const engine::Json& answer);
    void TakeAnswer(const engine::Json& answer, const engine::Json& before);
    void EndSave(const Callback& callback, const CloudRequestState& state);

    std::string m_url;
    bool m_isSaving = false;
    std::vector<std::function<void()>> m_waiting;  // changes that came meanwhile
};
