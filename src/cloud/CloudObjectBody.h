// The file that a record can carry: a player's picture, or a long text of the operator.
#pragma once

#include <memory>
#include <string>

#include "cloud/CloudRequest.h"
#include "cloud/IServerHead.h"
#include "engine/base/Life.h"
#include "engine/render/Texture.h"

class CloudObject;

class CloudObjectBody {
public:
    // Where the request fails, all but the state is empty.
    using TextCallback =
        engine::Callback<void(CloudObject* object, const std::string& text, const CloudRequestState& state)>;
    using ImageCallback = engine::Callback<void(CloudObject* object, const std::shared_ptr<engine::Texture>& image,
                                                const CloudRequestState& state)>;
    using SavedCallback = engine::Callback<void(CloudObject* object, const CloudRequestState& state)>;

    explicit CloudObjectBody(const std::shared_ptr<CloudObject>& object) : BelongObject(object) {}

    // Whose body it is. The record owns this; once it is gone, requests throw.
    std::weak_ptr<CloudObject> BelongObject;

    void DownLoadText(const TextCallback& callback) const;
    void DownLoadImg(const ImageCallback& callback) const;
    void UploadImgBody(const std::string& bytes, const SavedCallback& callback) const;
    void UploadTextBody(const std::string& text, const SavedCallback& callback) const;
    // Opens the body to everybody; the callback gets its address, or an empty text.
    void Publish(const engine::Callback<void(const std::string& url)>& callback) const;
    // For uploads that go on where they broke off. Does nothing.
    void BreakpointUpload() const {}

private:
    using SetHead = void (IServerHead::*)(engine::HttpRequest& request, const HeadParameters& values) const;
    // A request about this body, at its address with `tail` behind it.
    CloudRequest Ask(engine::HttpMethod method, SetHead setHead, const char* tail = "") const;
    void Upload(const std::string& bytes, SetHead setHead, const SavedCallback& callback) const;
    std::shared_ptr<CloudObject> Owner() const;
};
