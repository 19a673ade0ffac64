/*
 * Keeps named count-downs as end times, each against its own clock, so that they need no running
 * program. Load turns the stored text into entries and sets the server offset; StartCountDown adds
 * an entry and saves the lot. Update works out the time left, which GetCountDownStr and
 * GetCountDownValue hand out as it stood then, while CountDown compares the end with the clock
 * itself. Load must come first, since Find, StartCountDown and Update do nothing useful while
 * m_needInit is set.
 */
#include "core/CountDownManager.h"

#include <algorithm>
#include <array>
#include <limits>

#include "core/ConfigOperator.h"
#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "core/TypeExtend.h"
#include "engine/base/Errors.h"

namespace {

// Whoever logs out and in again still waits for the next video.
const std::string StoreKey = LogOut::Keeps("CountDownString");
// In the order of CountDownType: EntryKey takes the name by the clock's number, and Load turns the
// place found back into the clock. The names are part of the stored keys, so a renamed one makes
// Load skip older entries.
constexpr std::array<std::string_view, 3> ClockNames{"Local", "LocalUTC", "Server"};

// "gift" against the server's clock gives "gift_Server"; one name can thus run once per clock.
std::string EntryKey(const std::string& name, CountDownManager::CountDownType clock) {
    return name + "_" + std::string(ClockNames[static_cast<size_t>(clock)]);
}

}  // namespace

CountDownManager::CountDownManager() {
    if (Instance != nullptr) throw engine::Error("重复的单例!");
    Instance = this;
}

engine::DateTime CountDownManager::Now(CountDownType clock) const {
    switch (clock) {
        case CountDownType::LocalUTC:
            return GlobalVars::TimeUtcNow();
        case CountDownType::Server:
            return GlobalVars::TimeNow().AddSeconds(m_serverToLocalInterval);
        default:
            return GlobalVars::TimeNow();
    }
}

void CountDownManager::Load() {
    // Comes before the entries are read, since Now uses the offset for those that run on the
    // server's clock.
    m_serverToLocalInterval = ServerAhead;
    if (DB::HasKey(StoreKey)) {
        // Without a stored text, the entries in memory stay as they are.
        m_countDowns.Clear();
        const std::string stored = DB::GetString(StoreKey);
        // An entry reads "gift_Local|5000|300": key, end and length, both in ticks. One without a
        // length takes the time left now as its length.
        for (const std::string_view piece : Split(stored, ",", Pieces::Filled)) {
            const auto parts = Split(piece, "|", Pieces::Filled);
            const auto names = parts.size() < 2 ? parts : Split(parts[0], "_", Pieces::Filled);
            if (parts.size() < 2 || names.size() < 2) continue;
            const auto clock = std::ranges::find(ClockNames, names[1]);
            if (clock == ClockNames.end()) continue;
            // Numbers that can't be read cost this one entry; the loop goes on with the next.
            engine::Guard("stored count-down", [&] {
                const auto type = static_cast<CountDownType>(clock - ClockNames.begin());
                const engine::DateTime end{TypeExtend::ToInt64(parts[1])};
                const engine::TimeSpan left = end - Now(type);
                const engine::TimeSpan length =
                    parts.size() > 2 ? engine::TimeSpan{TypeExtend::ToInt64(parts[2])} : left;
                m_countDowns.Set(std::string(parts[0]), {type, end, length, left});
            });
        }
    }
    // Must precede Update, which returns at once while the flag is set.
    m_needInit = false;
    Update();
}

void CountDownManager::Save() const {
    std::string text;
    for (const auto& [key, countDown] : m_countDowns)
        text += (text.empty() ? "" : ",") + key + "|" + std::to_string(countDown.end.Ticks) + "|" +
                std::to_string(countDown.length.Ticks);
    DB::SetString(StoreKey, text);
}

bool CountDownManager::StartCountDown(const std::string& name, int seconds, CountDownType clock) {
    // Find and Load take what stands before the first '_' as the name, so it can't hold one
    // itself.
    if (name.find('_') != std::string::npos) throw engine::Error("key can not use '_' !");
    if (m_needInit) return false;
    const engine::TimeSpan length = engine::TimeSpan::FromSeconds(seconds);
    m_countDowns.Remove(EntryKey(name, clock));
    m_countDowns.Add(EntryKey(name, clock), {clock, Now(clock) + length, length, length});
    Save();
    return true;
}

const CountDownManager::Entry* CountDownManager::Find(std::string_view name, CountDownType clock) const {
    if (m_needInit) return nullptr;
    // Windows ask in every frame, and make no text for it.
    for (const auto& [key, countDown] : m_countDowns)
        if (countDown.clock == clock && std::string_view(key).substr(0, key.find('_')) == name) return &countDown;
    return nullptr;
}

bool CountDownManager::CountDown(std::string_view name, CountDownType clock) const {
    const Entry* countDown = Find(name, clock);
    return countDown != nullptr && countDown->end > Now(clock);
}

std::string CountDownManager::GetCountDownStr(std::string_view name, CountDownType clock) const {
    const Entry* countDown = Find(name, clock);
    return countDown == nullptr ? "00:00:00" : StringHelper::GetTimeCountDownString(countDown->left);
}

engine::TimeSpan CountDownManager::GetCountDownValue(std::string_view name, CountDownType clock) const {
    const Entry* countDown = Find(name, clock);
    return countDown == nullptr ? engine::TimeSpan{std::numeric_limits<int64_t>::min()} : countDown->left;
}

// Example: a count-down of 300 seconds ends at 1000 and the clock is put back to 400. The 600
// seconds left exceed its length, so 300 are left and the end moves to 700. Finished entries stay
// in the map, their time left falling below zero.
void CountDownManager::Update() {
    if (m_needInit) return;
    bool wasPutBack = false;
    for (auto& [key, countDown] : m_countDowns) {
        const engine::DateTime now = Now(countDown.clock);
        countDown.left = countDown.end - now;
        if (countDown.left <= countDown.length) continue;
        // None lasts longer than it was meant to, though the clock has been put back.
        countDown.left = countDown.length;
        countDown.end = now + countDown.length;
        wasPutBack = true;
    }
    // The next start must not begin them again.
    if (wasPutBack) Save();
}
