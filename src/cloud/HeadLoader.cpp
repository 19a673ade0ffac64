/*
 * Chooses between two header writers by the back end's type and passes each request on to the
 * chosen one.
 */
#include "cloud/HeadLoader.h"

#include "cloud/HestorHead.h"
#include "cloud/KiiHead.h"

const HeadLoader& HeadLoader::Instance() {
    static const HeadLoader loader;
    return loader;
}

// Both writers live until the program ends and hold no connection values, so one of each serves
// all requests. The caller must not delete the result.
const IServerHead* HeadLoader::GetHeader(const HeadParameters& parameters) {
    static const KiiHead kiiHead;
    static const HestorHead hestorHead;
    if (parameters.ServerType == CloudServerType::Kii) return &kiiHead;
    return parameters.ServerType == CloudServerType::Hestor ? &hestorHead : nullptr;
}

void HeadLoader::Write(Kind kind, Request& request, const Values& values) const {
    // Without a back end the request fails by itself (see CloudRequest::Address).
    if (const IServerHead* header = GetHeader(values)) header->Write(kind, request, values);
}
