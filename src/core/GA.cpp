#include "core/GA.h"

#include "core/Analytics.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/PlayerFacts.h"

namespace {

struct CoinRange {
    int most;
    const char* name;
};

// The names are those that the reports have always used, the second and third one too.
constexpr CoinRange CoinRanges[] = {
    {0, "Coins0"},
    {90, "Coins1-89"},
    {150, "Coins90-150"},
    {200, "Coins151-200"},
    {250, "Coins201-250"},
    {300, "Coins251-300"},
    {350, "Coins301-350"},
    {400, "Coins351-400"},
    {450, "Coins401-450"},
    {500, "Coins451-500"},
    {550, "Coins501-550"},
    {600, "Coins551-600"},
    {650, "Coins601-650"},
    {700, "Coins651-700"},
    {750, "Coins701-750"},
    {800, "Coins751-800"},
    {850, "Coins801-850"},
    {900, "Coins851-900"},
    {1000, "Coins901-1000"},
    {1500, "Coins1001-1500"},
    {2000, "Coins1501-2000"},
    {2500, "Coins2001-2500"},
    {3000, "Coins2501-3000"},
};

std::string CoinDimension(int coins) {
    if (coins >= 0)
        for (const CoinRange& range : CoinRanges)
            if (coins <= range.most) return range.name;
    return "Coins3001-99999";
}

// Empty for a stage that has no range.
std::string StageDimension(int stage) {
    constexpr int LastStage = 1320, Width = 40;
    if (stage < 1 || stage > LastStage) return "";
    if (stage <= 20) return "Stage1-20";
    if (stage <= 40) return "Stage21-40";
    // Two ranges of the reports overlap.
    if (stage > 640 && stage <= 680) return "Stage641-720";
    if (stage > 680 && stage <= 760) return "Stage721-760";
    const int first = (stage - 1) / Width * Width + 1;
    return "Stage" + std::to_string(first) + "-" + std::to_string(first + Width - 1);
}

}  // namespace

void GA::Init() {
    Analytics::Events->Start();
}
void GA::LogEvent(const std::string& name) {
    Analytics::Events->DesignEvent(name);
}
void GA::LogEvent(const std::string& name, int value) {
    LogEvent(name, static_cast<float>(value));
}
void GA::LogEvent(const std::string& name, float value) {
    Analytics::Events->DesignEvent(name, value);
}

void GA::LogBoth(const std::string& name) {
    if (!GameEnviroment::Instance().EnableGA) return;
    LogEvent(name);
    Analytics::Engine->CustomEvent(name);
}

void GA::LogResource(Flow flow, const std::string& currency, float amount, const std::string& itemType,
                     const std::string& itemId) {
    Analytics::Events->ResourceEvent(static_cast<int>(flow), currency, amount, itemType, itemId);
}

void GA::LogStage(Status status, const std::string& progression01, const std::string& progression02,
                  const std::string& progression03) {
    Analytics::Events->ProgressionEvent(static_cast<int>(status), progression01, progression02, progression03);
}

void GA::ResetCustomDimensions() {
    Analytics::Events->SetCustomDimension(1, GlobalVars::ABTest != 0 ? "UserB" : "UserA");
    Analytics::Events->SetCustomDimension(2, CoinDimension(PlayerFacts::Current().Coins()));
    const std::string stage = StageDimension(PlayerFacts::Current().StageAvailableCount());
    if (!stage.empty()) Analytics::Events->SetCustomDimension(3, stage);
}
