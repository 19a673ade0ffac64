// Named count-downs that go on while the game is closed. Until it has been loaded, the manager knows none and starts
// none.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Stored.h"
#include "engine/base/DateTime.h"
#include "engine/base/OrderedMap.h"

class CountDownManager {
public:
    // The clock against which a count-down runs.
    enum class CountDownType : int { Local, LocalUTC, Server };

    static inline CountDownManager* Instance = nullptr;
    // Seconds from this device's clock to the back end's. What is set here counts from the next Load.
    static inline Stored<int> ServerAhead{"ServerTimeToLocalInterval"};

    // There is one; a second one throws.
    CountDownManager();
    ~CountDownManager() { Instance = nullptr; }
    CountDownManager(const CountDownManager&) = delete;
    CountDownManager& operator=(const CountDownManager&) = delete;

    // Takes what is stored in place of the present count-downs.
    void Load();
    void Save() const;

    // Starts a count-down, or starts it again; false before loading. A name with '_' throws.
    bool StartCountDown(const std::string& name, int seconds, CountDownType clock);
    // Whether time is left.
    bool CountDown(std::string_view name, CountDownType clock) const;
    // The time left at the last fixed step: "51:04:05"; "00:00:00" where there is no such count-down.
    std::string GetCountDownStr(std::string_view name, CountDownType clock) const;
    // The same as a span, negative after the end; the lowest of all spans where there is no such count-down.
    engine::TimeSpan GetCountDownValue(std::string_view name, CountDownType clock) const;

    // Refreshes the times left. The fixed step calls it.
    void Update();

private:
    struct Entry {
        CountDownType clock = CountDownType::Local;
        engine::DateTime end;
        engine::TimeSpan length, left;
    };

    engine::DateTime Now(CountDownType clock) const;
    const Entry* Find(std::string_view name, CountDownType clock) const;

    bool m_needInit = true;
    int m_serverToLocalInterval = 0;                      // seconds
    engine::OrderedMap<std::string, Entry> m_countDowns;  // by name, '_' and clock
};
