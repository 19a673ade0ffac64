#include "cloud/HeadLoader.h"

#include "cloud/HestorHead.h"
#include "cloud/KiiHead.h"
#include "engine/base/Errors.h"

const HeadLoader& HeadLoader::Instance() {
    static const HeadLoader loader;
    return loader;
}

const IServerHead* HeadLoader::GetHeader(const HeadParameters& parameters) {
    static const KiiHead kiiHead;
    static const HestorHead hestorHead;
    if (parameters.ServerType == CloudServerType::Kii) return &kiiHead;
    return parameters.ServerType == CloudServerType::Hestor ? &hestorHead : nullptr;
}

void HeadLoader::Write(Kind kind, Request& request, const Values& values) const {
    const IServerHead* header = GetHeader(values);
    if (header == nullptr) throw engine::Error("there is no back end to send this to");
    header->Write(kind, request, values);
}
