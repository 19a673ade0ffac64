// Players like each other: three times a day, and each player once. It brings the one who likes two pet points.
#pragma once

#include <string>

#include "engine/base/Life.h"
#include "engine/scene/Object.h"

namespace Likes {

// The like is spent at once, for this player. The points fly from that object, and `landed` runs when they have come to
// their counter; `counted` gets his likes once the back end has told them.
void Give(const std::string& userId, engine::Object from, const engine::Callback<void(int likes)>& counted = {},
          const engine::Call& landed = {});
// More likes for the player himself, who is logged in.
void Receive(int count);
// After a log-in: those of today that haven't arrived.
void SendKept();

}  // namespace Likes
