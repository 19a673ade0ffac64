/*
 * Decides whether an ad may be shown, from limits on two levels: SDKRule for a type of ad in a
 * network, AdsRule for a single placement. Both read their limits through virtual methods and keep
 * their history in a ShowCount, which stores a daily count and the last time.
 * AdsRule::ConditionMatch passes through the network's limits before its own, and the first
 * refusal ends the check. After a show the count has to be raised before the time is set, on both
 * levels. RuleFactory picks the rules with limits or those without.
 */
#include "ads/AdRules.h"

#include "ads/AdNetworks.h"
#include "ads/CaldrixRules.h"
#include "core/EnumHelper.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"
#include "engine/base/Log.h"
#include "play/LevelKind.h"

namespace {

std::string NameOfNetwork(const AdNetwork& network) {
    return std::string(NameOf(network.Platform));
}

// The stages count for nothing in a challenge.
bool IsStageReached(int openStage) {
    const bool isInRun = IsOfLevel(GlobalVars::CurAppFlow()) && LevelKind::Current().IsOfRun();
    // Outside such a run the stage itself is enough: with an open stage of 5, five available
    // stages pass and four don't.
    return isInRun || PlayerFacts::Current().StageAvailableCount() >= openStage;
}

std::string StageMissing(int openStage) {
    return "失败! 当前" + std::to_string(PlayerFacts::Current().StageAvailableCount()) + " 未达到指定关卡" +
           std::to_string(openStage);
}
std::string SpaceMissing(int space) {
    return "失败! 弹出间隔小于" + std::to_string(space) + "秒!";
}

bool HasOwnRules(const AdNetwork& network, bool openRule) {
    // The flag is given separately for a network and for its placements, and nothing here compares
    // the two.
    return openRule && network.Platform == AdPlatform::caldrix;
}

}  // namespace

std::string_view NameOf(AdsRuleState state) {
    static constexpr std::array<std::string_view, 9> Names{
        "NotOpen",       "NotArrivedStage",   "NotArrivedStage_Sub", "SpaceError", "SpaceErrot_Sub",
        "LimitPopCount", "LimitPopCount_Sub", "ADNotReady",          "Success"};
    return EnumHelper::NameIn(Names, state);
}

// A time that lies more than a day ahead comes from a clock that was set wrong, and would forbid ads until then.
engine::DateTime ShowCount::LastTime() {
    // The default time lies so far back that the wait counts as over and the count as one of an
    // earlier day. A time up to a day ahead is kept, and SecondsSince is negative until it has
    // passed.
    if ((m_time.Get() - GlobalVars::TimeNow()).TotalDays() > 1) m_time = engine::DateTime();
    return m_time;
}

int ShowCount::Today() {
    // The count is cleared on the first question of a later day. With 3 shows yesterday, Add
    // clears them and answers 1, then SetTime moves the date to today. The other way round, the
    // date would already be today's, and Add would carry the 3 on to 4.
    if (m_count > 0 && GlobalVars::TimeNow().Date() > LastTime().Date()) m_count = 0;
    return m_count;
}

int ShowCount::Add(int most) {
    // The count stops at the limit: at 5 of 5 it stays 5, and with a limit of 0 it never leaves 0.
    if (Today() < most) ++m_count;
    return m_count;
}

void ShowCount::SetTime() {
    m_time = GlobalVars::TimeNow();
}

double ShowCount::SecondsSince() {
    return (GlobalVars::TimeNow() - LastTime()).TotalSeconds();
}

SDKRule::SDKRule(const AdNetwork& network) : m_network(network) {
    // The names of network and type form the key, such as "admobVideoPopCount", so renaming either
    // begins a new history on the device.
    for (int type = 0; type < AdTypeCount; ++type)
        m_counts[type] =
            std::make_unique<ShowCount>(NameOfNetwork(network) + std::string(NameOf(static_cast<AdType>(type))));
}

void SDKRule::Log(const std::string& message) const {
    engine::Log::Info("sdk:" + NameOfNetwork(m_network) + " msg:" + message);
}

AdsRuleState SDKRule::ConditionMatch(AdType type) {
    const auto refuse = [this](AdsRuleState state, const std::string& reason) {
        Log(reason);
        return state;
    };
    // The order of the checks decides which reason is logged and returned when several apply.
    if (!Open(type)) return refuse(AdsRuleState::NotOpen, "失败! 未开启！");
    if (!IsStageReached(getOpenStage(type)))
        return refuse(AdsRuleState::NotArrivedStage, StageMissing(getOpenStage(type)));
    // The wait is over at exactly the given space: with 30 seconds, 29.9 is refused and 30 passes.
    if (SecondsSince(type) < getPopSpace(type))
        return refuse(AdsRuleState::SpaceError, SpaceMissing(getPopSpace(type)));
    const int count = getPopCount(type), most = getPopMaxcount(type);
    if (count < most) return AdsRuleState::Success;
    return refuse(AdsRuleState::LimitPopCount,
                  "失败! 弹出次数为" + std::to_string(count) + " 全局最大:" + std::to_string(most));
}

void SDKRule::ReducePopCount(AdType type) {
    const int count = Count(type).Add(getPopMaxcount(type));
    Log("已弹出" + std::to_string(count) + "次!");
}

// The count takes its key from m_adId, since `id` has been moved from by then; this relies on
// m_adId being declared before m_count. Placements without an id use the network's name alone, so
// those of one network share a stored count whatever their type.
AdsRule::AdsRule(const AdNetwork& network, AdType type, std::string id)
    : m_network(network),
      m_adtype(type),
      m_adId(std::move(id)),
      m_count(m_adId.empty() ? NameOfNetwork(network) : m_adId) {}

void AdsRule::Log(const std::string& message) const {
    engine::Log::Info("sdk:" + NameOfNetwork(m_network) + " adtype:" + std::string(NameOf(m_adtype)) +
                      " adid:" + m_adId + " msg:" + message);
}

SDKRule& AdsRule::NetworkRule() const {
    // SetAppId creates the network's rule before a placement can be registered for it, so there is
    // one to refer to.
    return *m_network.Rule;
}

void AdsRule::Dump() {
    NetworkRule().Dump();
    Log("Dump Base");
}

AdsRuleState AdsRule::Refuse(AdsRuleState state, const std::string& reason) const {
    Log(reason);
    return state;
}

AdsRuleState AdsRule::ConditionMatch() {
    SDKRule& global = NetworkRule();
    if (!global.Open(m_adtype)) return Refuse(AdsRuleState::NotOpen, "失败!全局开关 未开启！");
    // The network's count covers all its placements of this type, so one placement can be refused
    // because others were shown. The network's open stage isn't consulted here; only the
    // placement's own is.
    if (global.getPopCount(m_adtype) >= global.getPopMaxcount(m_adtype))
        return Refuse(AdsRuleState::LimitPopCount, "失败!达到全局广告弹出次数上限!");
    if (const int space = global.getPopSpace(m_adtype); global.SecondsSince(m_adtype) < space)
        return Refuse(AdsRuleState::SpaceError, "失败! 全局广告弹出间隔小于" + std::to_string(space) + "秒!");
    if (!Open()) return Refuse(AdsRuleState::NotOpen, "失败! 未开启！");
    if (!IsStageReached(getOpenStage())) return Refuse(AdsRuleState::NotArrivedStage, StageMissing(getOpenStage()));
    // This wait is measured from the placement's own last show, the one above from the network's
    // last of the type; both have to be over.
    if (m_count.SecondsSince() < getPopSpace()) return Refuse(AdsRuleState::SpaceError, SpaceMissing(getPopSpace()));
    const int count = popCount(), most = getPopMaxcount();
    if (count < most) return AdsRuleState::Success;
    return Refuse(AdsRuleState::LimitPopCount,
                  "失败! 弹出次数为" + std::to_string(count) + " 最大:" + std::to_string(most));
}

void AdsRule::ReducePopCount() {
    // Raises only the placement's count. The network's has its own ReducePopCount, and its limit
    // sees nothing of the show until that is called too.
    const int count = m_count.Add(getPopMaxcount());
    Log("已弹出" + std::to_string(count) + "次!");
}

std::unique_ptr<SDKRule> RuleFactory::CreateSDKRule(const AdNetwork& network, bool openRule) {
    if (HasOwnRules(network, openRule)) return std::make_unique<CaldrixSDKRule>(network);
    return std::make_unique<SDKRule>(network);
}

std::unique_ptr<AdsRule> RuleFactory::CreateADSRule(const AdNetwork& network, AdType type, const std::string& id,
                                                    bool openRule) {
    if (HasOwnRules(network, openRule)) return std::make_unique<CaldrixAdsRule>(network, type, id);
    return std::make_unique<AdsRule>(network, type, id);
}
