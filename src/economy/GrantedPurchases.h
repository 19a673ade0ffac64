// The transactions whose goods the player has. A store that hasn't heard that one is complete tells of it again: after
// each start, and on every device of the player's account. So his record in the cloud knows them, too.
#pragma once

#include <string>

namespace GrantedPurchases {

bool Contains(const std::string& transactionId);
void Add(const std::string& transactionId);

// The device's and the record's are put together.
void MergeWithCloud();

}  // namespace GrantedPurchases
