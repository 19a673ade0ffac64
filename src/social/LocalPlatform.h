// The social platform that our own back end plays, for play and tests: one of its made-up people holds the device. What
// a platform's SDK keeps of a log-in lies in a file of the profile.
#pragma once

#include <filesystem>

#include "core/SocialPlatform.h"

class LocalPlatform : public SocialPlatform, public engine::Living {
public:
    // What becomes of a log-in, and of all requests.
    enum class Outcome { Succeeds, Cancelled, Fails, Silent };
    static inline Outcome Next = Outcome::Succeeds;

    LocalPlatform(std::string person, std::filesystem::path file);

    bool Exists() const override { return !ApiUrl().empty(); }
    std::string ApiUrl() const override;
    void Start(const Settings& settings, engine::Call onStarted, engine::Callback<void(bool)> onHidden) override;
    bool IsStarted() const override { return m_isStarted; }
    void LogIn(const std::vector<std::string>& permissions, engine::Callback<void(const LoginResult&)> answer) override;
    void LogOut() override;
    std::optional<AccessToken> CurrentToken() const override { return m_token; }
    void Get(const std::string& request, engine::Callback<void(const Answer&)> answer) override;

private:
    void Ask(std::string_view request, const std::string& body, engine::Callback<void(const Answer&)> answer) const;
    void TakeToken(const std::string& told);

    const std::string m_person;
    const std::filesystem::path m_file;
    std::optional<AccessToken> m_token;
    bool m_isStarted = false;
};
