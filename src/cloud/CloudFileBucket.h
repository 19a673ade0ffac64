// A bucket of the server that holds players' pictures. Where that one stands, a record of the main back end tells, once
// an account; until then pictures go to the main one.
#pragma once

#include "cloud/CloudBucket.h"

class CloudFileBucket : public CloudBucket {
public:
    explicit CloudFileBucket(std::string name, BucketScope scope = BucketScope::Application);

    // Asks for that record, unless it is known. Every log-in does; the record can hold a token of the account's own.
    static void LoadFileServerInfo();

private:
    static inline std::shared_ptr<CloudObject> m_fileServer;
    static inline std::string m_askedWith;  // the token
};
