// A social platform as the back end needs it: it knows who holds a device by the token that it gave out there. Tokens
// are neither stored nor logged.
#pragma once

#include <string>

namespace server {

class SocialPlatform {
public:
    virtual ~SocialPlatform() = default;

    // The person's id; empty where the token is nobody's. Refuses where the platform doesn't answer, which may take
    // some seconds.
    virtual std::string OwnerOf(const std::string& token) const = 0;
};

// A platform that is asked over the network.
class DistantPlatform : public SocialPlatform {
public:
    // Where its requests begin, and the id that this game has there: tokens of other games prove nothing here.
    DistantPlatform(std::string address, std::string app);

    std::string OwnerOf(const std::string& token) const override;

private:
    // The "id" that an answer tells; empty where the platform refuses.
    std::string IdFrom(const std::string& path, const std::string& token) const;

    const std::string m_address, m_app;
};

}  // namespace server
