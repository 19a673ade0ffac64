// Loads what a player shares with others: his friends, messages, invitations, backups and used codes, and the public
// record. The inbox is trimmed meanwhile, so that no kind of message piles up.
#pragma once

#include <memory>

#include "cloud/CloudGameUser.h"

namespace SharedRecords {

// Asks for all of them and sorts them into the record's lists, which keep what they had until then. One of the two runs
// in the end, where it is given.
void Load(const std::shared_ptr<CloudGameUser>& user, engine::Call onSuccess, engine::Call onError);

// Deletes the oldest messages of those kinds that have too many.
void ReduceMessageData(CloudGameUser& user);

}  // namespace SharedRecords
