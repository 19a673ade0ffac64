#include "cloud/CloudServerCodeEntry.h"

#include "cloud/CloudRequest.h"
#include "cloud/HeadLoader.h"

void CloudServerCodeEntry::Execute(const std::string& serverPoint, const engine::Json& parameters,
                                   const Callback& callback) const {
    const HeadParameters now = HeadParameters::Current();
    CloudRequest request(
        CloudRequest::Address("{0}/api/apps/{1}/server-code/versions/current/{2}", {now.Url, now.AppId, serverPoint}),
        engine::HttpMethod::Post);
    HeadLoader::Instance().SetServerEndPointHead(request.Http(), HeadPars);
    const auto answer = std::make_shared<engine::Json>();
    request.Send(parameters.is_null() ? "" : engine::PrintJson(parameters),
                 CloudRequest::ReadJson([answer](engine::Json document) { *answer = std::move(document); }),
                 [answer, callback](const CloudRequestState& state) { callback(*answer, state); });
}
