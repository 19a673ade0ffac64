#include "cloud/CloudObject.h"

#include "cloud/CloudRequest.h"
#include "cloud/HeadLoader.h"
#include "engine/services/Codec.h"

using engine::HttpMethod;
using engine::Json;

std::shared_ptr<CloudObject> CloudObject::Make(const std::string& url, const CloudBucket& bucket) {
    const auto object = std::make_shared<CloudObject>(url, bucket);
    object->Body = std::make_shared<CloudObjectBody>(object);
    return object;
}

CloudObject::CloudObject(std::string url, const CloudBucket& bucket) : BelongBucket(bucket), m_url(std::move(url)) {}

bool CloudObject::IsOnHestor() const {
    return BelongBucket && BelongBucket->HeadPars.ServerType == CloudServerType::Hestor;
}

engine::DateTime CloudObject::TimeOf(const std::string& key) const {
    const double milliseconds = engine::JsonAs<double>(Item(key));
    return engine::DateTime::FromUnixSeconds(0) + engine::TimeSpan::FromSeconds(milliseconds / 1000);
}

std::string CloudObject::Url() const {
    return "kiicloud://buckets/" + BelongBucket->Name + "/objects/" + Id();
}

void CloudObject::LoadFromJson(const Json& json, const CloudBucket& bucket) {
    BelongBucket = bucket;
    LoadFromJObject(json);
    if (IsOnHestor()) m_serverKeys.update(json);
}

void CloudObject::LoadFromJObject(const Json& json) {
    m_keys.update(json);
}

void CloudObject::LoadFromCloudObject(const CloudObject& other, bool coverHead) {
    m_keys.update(other.m_keys);
    if (other.IsOnHestor())
        for (const auto& [key, value] : other.m_keys.items()) m_serverKeys[key] = other.m_serverKeys.value(key, Json());
    if (coverHead) BelongBucket = other.BelongBucket;
    m_url = other.m_url;
    Body = other.Body;
}

std::string CloudObject::GetBucketOptString(const std::string& id) const {
    return id.empty() ? "objects" : "objects/" + engine::Codec::ToAddressPart(id);
}

std::string CloudObject::CreateUrl() const {
    if (!BelongBucket) throw engine::Error("a record without a bucket has no address");
    const HeadParameters& values = BelongBucket->HeadPars;
    if (values.ServerType == CloudServerType::Kii && BelongBucket->Scope == BucketScope::Group) return "";
    const std::string pattern = m_url.substr(0, m_url.rfind('{')) + GetBucketOptString(Id());
    return CloudRequest::Address(pattern, {values.Url, values.AppId, BelongBucket->Name});
}

Json CloudObject::KeysToSend() const {
    if (!IsOnHestor()) return m_keys;
    Json changed = Changes();
    if (CoverIdWithUserId && Id().empty()) changed["coverid"] = 1;
    for (const char* fixed : {"_id", "_modified", "_created", "_version"}) changed.erase(fixed);
    return changed;
}

void CloudObject::Save(const Callback& callback) {
    if (m_isSaving) return m_waiting.push_back([this, callback] { Save(callback); });
    const Json keys = KeysToSend();
    if (IsOnHestor() && keys.empty()) return callback(this, CloudRequestState());
    Send(keys, callback);
}

void CloudObject::Send(const Json& keys, const Callback& callback) {
    const bool isNew = Id().empty();
    CloudRequest request(CreateUrl(), HttpMethod::Post);
    HeadLoader::Instance().SetUpdateObjectHead(request.Http(), BelongBucket->HeadPars);
    if (!isNew) request.Http().SetHeader("X-HTTP-Method-Override", "PATCH");
    const std::shared_ptr<CloudObject> self = shared_from_this();
    request.Send(engine::PrintJson(keys),
                 CloudRequest::ReadJson([self, keys, isNew, before = m_keys](const Json& answer) {
                     if (isNew) self->TakeIdentity(answer);
                     if (isNew && self->IsOnHestor()) self->m_serverKeys.update(keys);
                     // The back end may have put more into the record.
                     if (!isNew || self->IsOnHestor()) self->TakeAnswer(answer, before);
                 }),
                 [self, callback](const CloudRequestState& state) { self->EndSave(callback, state); });
    m_isSaving = true;
}

void CloudObject::TakeIdentity(const Json& answer) {
    const std::string id = engine::JsonText(answer.at("objectID")), created = engine::JsonText(answer.at("createdAt"));
    if (IsOnHestor()) m_keys["_modified"] = engine::JsonText(answer.at("modifiedAt"));
    m_keys["_created"] = created;
    m_keys["_id"] = id;
}

// What has changed since `before`, when it was sent, is newer than the answer, and goes with the next save.
void CloudObject::TakeAnswer(const Json& answer, const Json& before) {
    for (const auto& [key, value] : answer.items()) {
        if (m_keys.value(key, Json()) == before.value(key, Json())) m_keys[key] = value;
        if (IsOnHestor()) m_serverKeys[key] = value;
    }
}

void CloudObject::EndSave(const Callback& callback, const CloudRequestState& state) {
    m_isSaving = false;
    const std::vector<std::function<void()>> waiting = std::exchange(m_waiting, {});
    engine::Guard("saved record", [&] { callback(state.ResponseSuccess ? this : nullptr, state); });
    for (const std::function<void()>& change : waiting) engine::Guard("next change of a record", change);
}

void CloudObject::Refresh(const Callback& callback) {
    CloudRequest request(CreateUrl(), HttpMethod::Get);
    HeadLoader::Instance().SetUpdateObjectHead(request.Http(), BelongBucket->HeadPars);
    const std::shared_ptr<CloudObject> self = shared_from_this();
    request.Send(
        "", CloudRequest::ReadJson([self](const Json& answer) { self->LoadFromJson(answer, *self->BelongBucket); }),
        [self, callback](const CloudRequestState& state) {
            callback(state.ResponseSuccess ? self.get() : nullptr, state);
        });
}

void CloudObject::Delete(const Callback& callback) {
    if (m_isSaving) return m_waiting.push_back([this, callback] { Delete(callback); });
    CloudRequest request(CreateUrl(), HttpMethod::Delete);
    HeadLoader::Instance().SetDeleteHead(request.Http(), BelongBucket->HeadPars);
    request.Send(
        "", {}, [self = shared_from_this(), callback](const CloudRequestState& state) { callback(self.get(), state); });
}
