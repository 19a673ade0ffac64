// The outside services that are told what happens in the game. Each is an interface; the one that is there by default
// sends nothing. A title's build puts the real ones in their place.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

// Counts designed events, resources and progress.
class EventAnalytics {
public:
    struct Purchase {
        std::string Currency;
        int Amount = 0;  // in hundredths
        std::string ItemType{}, ItemId{}, CartType{};
        std::string Receipt{}, Signature{};  // empty where the store gave none
    };

    virtual ~EventAnalytics() = default;
    virtual void Start() {}
    virtual void DesignEvent(const std::string& name) {}
    virtual void DesignEvent(const std::string& name, float value) {}
    virtual void ResourceEvent(int flow, const std::string& currency, float amount, const std::string& itemType,
                               const std::string& itemId) {}
    virtual void ProgressionEvent(int status, const std::string& first, const std::string& second,
                                  const std::string& third) {}
    virtual void BusinessEvent(const Purchase& purchase) {}
    // 1 to 3.
    virtual void SetCustomDimension(int number, const std::string& value) {}
};

// Events with parameters, crash reports, and push messages.
class AppAnalytics {
public:
    struct Parameter {
        std::string Name;
        std::variant<std::string, int64_t, double> Value;

        std::string Text() const;
    };

    virtual ~AppAnalytics() = default;
    virtual void LogEvent(const std::string& name, const std::vector<Parameter>& parameters) {}
    virtual void SetUserProperty(const std::string& name, const std::string& value) {}
    virtual void StartMessaging(std::function<void(const std::string& message)> onMessage,
                                std::function<void()> onToken) {}

    virtual void SetCrashKey(const std::string& key, const std::string& value) {}
    // Ask for the id only where it is used: the device may have to unlock it.
    virtual void SetCrashUserId(const std::function<std::string()>& id) {}
};

// The engine's own analytics: named events with texts.
class EngineAnalytics {
public:
    using Parameters = std::vector<std::pair<std::string, std::string>>;

    virtual ~EngineAnalytics() = default;
    virtual void CustomEvent(const std::string& name, const Parameters& parameters = {}) {}
};

// Knows which campaign brought a player. It tells events apart by tokens of the title; Attribution.h finds them.
class InstallAnalytics {
public:
    virtual ~InstallAnalytics() = default;
    virtual void Start(const std::string& appToken, bool isProduction) {}
    virtual void TrackEvent(const std::string& token) {}
    virtual void TrackRevenue(const std::string& token, float price, const std::string& currency) {}
};

// The social platform's count of what the app's players do.
class SocialAnalytics {
public:
    using Parameter = AppAnalytics::Parameter;

    virtual ~SocialAnalytics() = default;
    virtual void LogEvent(const std::string& name, const std::vector<Parameter>& parameters = {}) {}
    virtual void LogEvent(const std::string& name, float value) {}
};

// The services in use; never null.
struct Analytics {
    // Whether any of them is more than the one that sends nothing.
    static bool IsHeard();

    static inline std::unique_ptr<EventAnalytics> Events = std::make_unique<EventAnalytics>();
    static inline std::unique_ptr<AppAnalytics> App = std::make_unique<AppAnalytics>();
    static inline std::unique_ptr<EngineAnalytics> Engine = std::make_unique<EngineAnalytics>();
    static inline std::unique_ptr<InstallAnalytics> Installs = std::make_unique<InstallAnalytics>();
    static inline std::unique_ptr<SocialAnalytics> Social = std::make_unique<SocialAnalytics>();
};
