// Plays the effects of the board: copies of templates in "Effects/", which are used again and again. A cascade starts
// hundreds of them, so playing one takes nothing from the heap.
#pragma once

#include <string>
#include <unordered_map>

#include "board/LevelCall.h"
#include "boardview/BoardEffect.h"
#include "engine/base/OrderedMap.h"

class BoardEffects {
public:
    // What is played, and where: places are those of the parent's space.
    struct Order {
        std::string_view name;
        engine::Vector3 from = {};
        engine::Vector3 to = {};
        std::string_view picture = {};
        std::string_view sound = {};
        float delay = 0;
        float speed = 1;
        LevelCall begins = {};  // after the delay
        LevelCall ends = {};
    };

    explicit BoardEffects(engine::Object parent);

    // Answers the copy that plays it, or null where there is no such effect, which is logged once.
    BoardEffect* Play(const Order& order);
    // Makes the call in so many seconds.
    void After(float seconds, const LevelCall& call) { m_calls.push_back({seconds, call}); }
    // Many pieces burst at the same moment, but a sound that has just begun isn't played again.
    void PlaySound(std::string_view name);
    // Makes copies ahead of time.
    void Preload(std::string_view name, int copies);

    void Update(float seconds);
    // Ends everything at once; no call is made any more.
    void Clear();

private:
    struct Kind {
        engine::Object original;  // none where the template is missing
        int color = 0;
        std::vector<engine::Ref<BoardEffect>> free;
    };
    struct Playing {
        engine::Ref<BoardEffect> effect;
        Kind* kind = nullptr;
        std::string sound;
        LevelCall begins, ends;
    };
    struct Waiting {
        float seconds = 0;
        LevelCall call;
    };
    struct TextHash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    Kind& KindOf(std::string_view name);
    engine::Ref<BoardEffect> Copy(Kind& kind) const;
    void Begin(size_t index);

    engine::Object m_parent;
    std::unordered_map<std::string, Kind, TextHash, std::equal_to<>> m_kinds;
    std::vector<Playing> m_playing;
    std::vector<Waiting> m_calls;
    engine::OrderedMap<std::string, double> m_soundTimes;  // when each began last, of the engine's time
};
