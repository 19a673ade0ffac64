#include "cloud/CloudObjectBody.h"

#include "cloud/CloudObject.h"
#include "cloud/HeadLoader.h"
#include "engine/base/Time.h"

using engine::HttpMethod;

std::shared_ptr<CloudObject> CloudObjectBody::Owner() const {
    std::shared_ptr<CloudObject> object = BelongObject.lock();
    if (!object) throw engine::Error("the record of a body is gone");
    return object;
}

CloudRequest CloudObjectBody::Ask(HttpMethod method, SetHead setHead, const char* tail) const {
    const std::shared_ptr<CloudObject> object = Owner();
    const CloudBucket& bucket = *object->BelongBucket;
    if (bucket.Scope == BucketScope::Group) throw engine::Error("records of groups have no address");
    const std::string pattern = bucket.Scope == BucketScope::User
                                    ? "{0}/api/apps/{1}/users/me/buckets/{2}/objects/{3}/body"
                                    : "{0}/api/apps/{1}/buckets/{2}/objects/{3}/body";
    const HeadParameters& values = bucket.HeadPars;
    CloudRequest request(CloudRequest::Address(pattern + tail, {values.Url, values.AppId, bucket.Name, object->Id()}),
                         method);
    (HeadLoader::Instance().*setHead)(request.Http(), values);
    return request;
}

void CloudObjectBody::DownLoadText(const TextCallback& callback) const {
    const auto text = std::make_shared<std::string>();
    Ask(HttpMethod::Get, &IServerHead::SetDownLoadHead)
        .Send(
            "", [text](const engine::HttpAnswer& answer) { *text = answer.Data; },
            [object = Owner(), text, callback](const CloudRequestState& state) {
                callback(state.ResponseSuccess ? object.get() : nullptr, *text, state);
            });
}

void CloudObjectBody::DownLoadImg(const ImageCallback& callback) const {
    const auto image = std::make_shared<engine::TexturePtr>();
    Ask(HttpMethod::Get, &IServerHead::SetDownLoadHead)
        .Send("", CloudRequest::ReadPicture([image](const engine::TexturePtr& picture) { *image = picture; }),
              [object = Owner(), image, callback](const CloudRequestState& state) {
                  callback(state.ResponseSuccess ? object.get() : nullptr, *image, state);
              });
}

void CloudObjectBody::Upload(const std::string& bytes, SetHead setHead, const SavedCallback& callback) const {
    Ask(HttpMethod::Put, setHead).Send(bytes, {}, [object = Owner(), callback](const CloudRequestState& state) {
        callback(state.ResponseSuccess ? object.get() : nullptr, state);
    });
}

void CloudObjectBody::UploadImgBody(const std::string& bytes, const SavedCallback& callback) const {
    Upload(bytes, &IServerHead::SetUploadLoadImgHead, callback);
}

void CloudObjectBody::UploadTextBody(const std::string& text, const SavedCallback& callback) const {
    Upload(text, &IServerHead::SetUploadLoadTextHead, callback);
}

void CloudObjectBody::Publish(const engine::Callback<void(const std::string& url)>& callback) const {
    constexpr int Months = 50 * 12;
    const engine::Json body{{"expiresAt", engine::Time::Now().AddMonths(Months).Ticks}};
    const auto url = std::make_shared<std::string>();
    Ask(HttpMethod::Post, &IServerHead::SetPublishHead, "/publish")
        .Send(engine::PrintJson(body), CloudRequest::ReadJson([url](const engine::Json& answer) {
                  *url = engine::GetMember<std::string>(answer, "url");
              }),
              [url, callback](const CloudRequestState&) { callback(*url); });
}
