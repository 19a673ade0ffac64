// Writes the headers of requests in the way of one back end, by the kind of request.
#pragma once

#include "cloud/HeadParameters.h"
#include "engine/services/Http.h"

// Offers one public setter for each kind of request and leads them all to a single protected
// Write, so that a back end is added by overriding one method. The request is changed in place,
// and the connection values come with each call, so a writer needs no state of its own. A new kind
// needs an enumerator, a setter and an entry in KiiHead's table, which throws for a kind that it
// doesn't know.
class IServerHead {
public:
    virtual ~IServerHead() = default;

    using Request = engine::HttpRequest;
    using Values = HeadParameters;
    void SetRegisterHead(Request& request, const Values& values) const { Write(Kind::Register, request, values); }
    void SetLoginHead(Request& request, const Values& values) const { Write(Kind::Login, request, values); }
    void SetLoginTokenHead(Request& request, const Values& values) const { Write(Kind::LoginToken, request, values); }
    void SetRefreshHead(Request& request, const Values& values) const { Write(Kind::Refresh, request, values); }
    void SetQueryHead(Request& request, const Values& values) const { Write(Kind::Query, request, values); }
    void SetUpdateUserHead(Request& request, const Values& values) const { Write(Kind::UpdateUser, request, values); }
    void SetUpdateObjectHead(Request& request, const Values& values) const {
        Write(Kind::UpdateObject, request, values);
    }
    void SetDeleteHead(Request& request, const Values& values) const { Write(Kind::Delete, request, values); }
    void SetServerEndPointHead(Request& request, const Values& values) const {
        Write(Kind::ServerEndPoint, request, values);
    }
    void SetDownLoadHead(Request& request, const Values& values) const { Write(Kind::DownLoad, request, values); }
    void SetUploadLoadImgHead(Request& request, const Values& values) const {
        Write(Kind::UploadImage, request, values);
    }
    void SetUploadLoadTextHead(Request& request, const Values& values) const {
        Write(Kind::UploadText, request, values);
    }
    void SetPublishHead(Request& request, const Values& values) const { Write(Kind::Publish, request, values); }

protected:
    // Protected, so that code outside names a kind by calling its setter.
    enum class Kind {
        Register,
        Login,
        LoginToken,
        Refresh,
        Query,
        UpdateUser,
        UpdateObject,
        Delete,
        ServerEndPoint,
        DownLoad,
        UploadImage,
        UploadText,
        Publish,
    };
    // HeadLoader calls Write on another writer through a pointer to this base, which being derived
    // from it doesn't permit for a protected method.
    friend class HeadLoader;
    virtual void Write(Kind kind, Request& request, const Values& values) const = 0;
};
