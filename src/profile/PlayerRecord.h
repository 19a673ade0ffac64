// All that is stored of the player, as one. After a roll-back to a backup, or when the account begins anew, every value
// may be another:
//
//     PlayerRecord::Replace([record] { for (StoredValue* value : StoredValue::InCloud()) … });
//
// The game reads it anew then, makes its managers anew, and shows what is there now.
#pragma once

#include <functional>

#include "engine/base/Event.h"

class PlayerRecord {
public:
    // Runs `change`, which writes to the stored values or to the key store, and begins anew with the result. While a
    // level or a festival's map is open it waits, in the order of the calls, and is forgotten with the run.
    static void Replace(std::function<void()> change);
    // Whether a change waits for the player on the road's map. What he wins until then is lost, so no other level may
    // begin.
    static bool WaitsForMap();
    // Replaces what has waited, once nothing stands in the way. Every frame.
    static void Update();

    // Single values were changed in place, as the merge with the cloud does.
    static void TellOfChanges();

    // The values of a replaced record are read: they are put in order before any manager sees them.
    static inline engine::Event<> WasRead;
    // The managers are made anew. What else is kept in memory for one player is forgotten.
    static inline engine::Event<> WasReplaced;
    // Whoever shows values of the player shows them anew.
    static inline engine::Event<> HasChanged;
};
