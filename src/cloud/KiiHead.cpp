/*
 * Looks up the kind of request in a fixed table and writes the content type, token and accepted
 * answer that it names, and the two application headers in every case.
 */
#include "cloud/KiiHead.h"

#include <map>

namespace {

struct Format {
    // Null in this field or the next means that the header isn't written.
    const char* ContentType = nullptr;
    const char* Accept = nullptr;
    // False for registration and log-in, which come before there is a token.
    bool HasToken = true;
};

}  // namespace

void KiiHead::Write(Kind kind, Request& request, const Values& values) const {
    static const std::map<Kind, Format> Formats{
        {Kind::Register, {"application/vnd.kii.RegistrationRequest+json", nullptr, false}},
        {Kind::Login, {"application/json", nullptr, false}},
        {Kind::LoginToken, {}},
        {Kind::Refresh, {}},
        {Kind::Query, {"application/vnd.kii.QueryRequest+json"}},
        {Kind::UpdateUser, {"application/vnd.kii.UserUpdateRequest+json"}},
        {Kind::UpdateObject, {"application/json"}},
        {Kind::Delete, {}},
        {Kind::ServerEndPoint, {"application/json"}},
        {Kind::DownLoad, {nullptr, "*/*"}},
        {Kind::UploadImage, {"image/jpeg"}},
        {Kind::UploadText, {"text/plain"}},
        {Kind::Publish,
         {"application/vnd.kii.ObjectBodyPublicationRequest+json",
          "application/vnd.kii.ObjectBodyPublicationResponse+json"}},
    };
    // Throws for a kind without an entry, so each value of Kind needs one, even an empty one such
    // as Delete's.
    const Format& format = Formats.at(kind);
    if (format.ContentType != nullptr) request.SetHeader("Content-Type", format.ContentType);
    if (format.HasToken) request.SetHeader("Authorization", "Bearer " + values.Token);
    request.SetHeader("x-kii-appid", values.AppId);
    request.SetHeader("x-kii-appkey", values.Appkey);
    if (format.Accept != nullptr) request.SetHeader("Accept", format.Accept);
}
