// When an ad may be shown: whether it is open at all, from which stage on, how long after the last one, and how often a
// day. A network has such limits for each type of ad, and each of its placements has its own. These rules have none;
// those of the mediation service (CaldrixRules.h) do.
#pragma once

#include <array>
#include <memory>
#include <string>

#include "ads/AdTypes.h"
#include "core/BuildEnums.h"
#include "core/Stored.h"

struct AdNetwork;

enum class AdsRuleState : int {
    NotOpen,
    NotArrivedStage,
    NotArrivedStage_Sub,
    SpaceError,
    SpaceErrot_Sub,
    LimitPopCount,
    LimitPopCount_Sub,
    ADNotReady,
    Success,
};
std::string_view NameOf(AdsRuleState state);

// How often something was shown today, and when the last time. The device keeps both.
class ShowCount {
public:
    explicit ShowCount(const std::string& key) : m_count(key + "PopCount"), m_time(key + "Time") {}

    int Today();
    // Answers the new count. Before SetTime, today's first one would still be taken for yesterday's.
    int Add(int most);
    // The last time is now.
    void SetTime();
    // The first of all times where there was none.
    engine::DateTime LastTime();
    double SecondsSince();

private:
    Stored<int> m_count;
    Stored<engine::DateTime> m_time;
};

class SDKRule {
public:
    static constexpr int Unlimited = 999999;

    explicit SDKRule(const AdNetwork& network);
    virtual ~SDKRule() = default;

    virtual bool Open(AdType type) { return true; }
    virtual int getPopMaxcount(AdType type) { return Unlimited; }
    virtual int getPopSpace(AdType type) { return 0; }  // seconds
    virtual int getOpenStage(AdType type) { return 0; }
    virtual void Dump() { Log("Dump Base"); }

    // Of the network alone. A placement's check has its own way through these limits.
    AdsRuleState ConditionMatch(AdType type);
    int getPopCount(AdType type) { return Count(type).Today(); }
    double SecondsSince(AdType type) { return Count(type).SecondsSince(); }
    void ReducePopCount(AdType type);  // counts one more
    void SetPopTime(AdType type) { Count(type).SetTime(); }

protected:
    void Log(const std::string& message) const;

    const AdNetwork& m_network;

private:
    ShowCount& Count(AdType type) { return *m_counts[static_cast<size_t>(type)]; }

    std::array<std::unique_ptr<ShowCount>, AdTypeCount> m_counts;
};

class AdsRule {
public:
    AdsRule(const AdNetwork& network, AdType type, std::string id);
    virtual ~AdsRule() = default;

    virtual bool Open() { return true; }
    virtual int getPopMaxcount() { return SDKRule::Unlimited; }
    virtual int getPopSpace() { return 0; }  // seconds
    virtual int getOpenStage() { return 0; }
    // A number that the placement is configured with, such as its reward; 0 without one.
    virtual int GetData(const std::string& key) { return 0; }
    virtual void Dump();

    // Whether the placement may be shown now. What forbids it is logged.
    AdsRuleState ConditionMatch();
    int popCount() { return m_count.Today(); }
    // Whole seconds from now to the last show, so negative ones.
    int GetCD() { return -static_cast<int>(m_count.SecondsSince()); }
    void ReducePopCount();  // counts one more
    void SetPopTime() { m_count.SetTime(); }

protected:
    void Log(const std::string& message) const;
    SDKRule& NetworkRule() const;

    const AdNetwork& m_network;
    const AdType m_adtype;
    const std::string m_adId;

private:
    AdsRuleState Refuse(AdsRuleState state, const std::string& reason) const;

    ShowCount m_count;
};

namespace RuleFactory {

std::unique_ptr<SDKRule> CreateSDKRule(const AdNetwork& network, bool openRule);
std::unique_ptr<AdsRule> CreateADSRule(const AdNetwork& network, AdType type, const std::string& id, bool openRule);

}  // namespace RuleFactory
