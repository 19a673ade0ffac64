#include "cloud/HestorHead.h"

void HestorHead::Write(Kind kind, Request& request, const Values& values) const {
    if (kind == Kind::UploadImage || kind == Kind::Publish) return;  // pictures go to a server of the other kind
    request.SetHeader("hestor-token", values.Token);
    request.SetHeader("Content-Type",
                      kind == Kind::UploadText ? "text/plain;charset=utf-8" : "application/json;charset=utf-8");
    request.AddHeader("hestor-appid", values.AppId);
}
