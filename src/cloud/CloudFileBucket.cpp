#include "cloud/CloudFileBucket.h"

#include "cloud/CloudLog.h"
#include "cloud/CloudObject.h"

namespace {

// The record holds a token.
class FileServerBucket : public CloudBucket {
public:
    FileServerBucket() : CloudBucket("FileServerBucket") { m_isSecret = true; }
};

}  // namespace

CloudFileBucket::CloudFileBucket(std::string name, BucketScope scope) : CloudBucket(std::move(name), scope) {
    if (!m_fileServer) return;
    HeadPars = {m_fileServer->Get<std::string>("Token"), m_fileServer->Get<std::string>("AppId"),
                m_fileServer->Get<std::string>("AppKey"), CloudServerType::Kii, m_fileServer->Get<std::string>("Url")};
}

void CloudFileBucket::LoadFileServerInfo() {
    const FileServerBucket bucket;
    if (m_fileServer && m_askedWith == bucket.HeadPars.Token) return;
    m_askedWith = bucket.HeadPars.Token;
    m_fileServer.reset();
    bucket.Query(CloudQuery(),
                 engine::Free([token = m_askedWith](const CloudObjects& objects, const CloudRequestState& state) {
                     if (token != m_askedWith) return;  // another account has logged in meanwhile
                     if (!state.ResponseSuccess)
                         CloudLog::Log("load file server faile!");
                     else if (objects.empty())
                         CloudLog::LogError("you didn't config file server!");
                     else
                         m_fileServer = objects.front();
                 }));
}
