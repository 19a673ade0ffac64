// Friends who shorten the wait for a riddle's box: whom the player has asked about it, and who has helped.
#include <map>

#include "core/GlobalVars.h"
#include "core/LogOut.h"
#include "core/TextValues.h"
#include "modes/RiddleManager.h"
#include "modes/UIRiddleReduceTime.h"
#include "profile/LocalUser.h"
#include "ui/UIWindowManager.h"

namespace {

Stored<std::string> s_helped{LogOut::GoesWithPlayer("RiddleRecievedHelpFriends")};

// A text "31|ann,31|bob," holds two friends of the second box of riddle 3.
using Helpers = std::map<int, RiddleManager::FriendIds>;

// The second box of riddle 3 has index 1 and the key 31. The index must stay below 10: with 10,
// riddle 3 would get 40, the key of riddle 4's first box.
int KeyOf(int riddle, int boxIndex) {
    constexpr int Boxes = 10;
    return riddle * Boxes + boxIndex;
}

// The last comma leaves an empty piece, which Pieces::Filled drops. Each entry has its own guard,
// so that one with an unreadable number doesn't cost the others; one without exactly two parts is
// skipped.
Helpers Read(const std::string& text) {
    Helpers helpers;
    for (const std::string_view entry : Split(text, ",", Pieces::Filled))
        engine::Guard("a friend of a riddle's box", [&] {
            const std::vector<std::string_view> parts = Split(entry, "|", Pieces::All);
            if (parts.size() == 2) helpers[ReadInt(parts[0])].emplace(parts[1]);
        });
    return helpers;
}

// False where the friend is there already.
bool Add(Stored<std::string>& stored, int key, const std::string& userId) {
    // The text is read, changed and written as a whole, sorted by key and then by id. An id must
    // contain neither a comma nor a bar, which separate the entries and their parts.
    Helpers helpers = Read(stored);
    if (!helpers[key].insert(userId).second) return false;
    std::string text;
    for (const auto& [box, friends] : helpers)
        for (const std::string& id : friends) text += std::to_string(box) + "|" + id + ",";
    stored = text;
    return true;
}

}  // namespace

// Null once the player's progress has passed the last rule; callers must check.
const RiddleRuleData* RiddleManager::RuleOfNextBox(int riddle) const {
    const auto box = static_cast<size_t>(GetCurrentRewardProgress(riddle));
    return box < m_rules.size() ? &m_rules[box] : nullptr;
}

void RiddleManager::ShowBox() {
    if (GlobalVars::CurAppFlow() == TAppFlow::RiddleScreen && GetLevelState(CurStageNum) == LevelState::OPENING)
        UIWindowManager::Singleton->GetUIWindow<UIRiddleReduceTime>()->PopUp(true);
}

// What was taken off by videos counts, too, and goes on from box to box.
bool RiddleManager::CanAskFriendReduceTime(int riddle) const {
    // With a helpFriendCount of 3, counts from 0 to 2 still let a friend help.
    const RiddleRuleData* rule = RuleOfNextBox(riddle);
    return rule != nullptr && GetLevelState(riddle) == LevelState::OPENING &&
           LocalUser::Current.RiddleAskFriendCount[static_cast<size_t>(riddle - 1)] < rule->helpFriendCount;
}

bool RiddleManager::FriendReduceTime(int riddle, int boxIndex, const std::string& userId) {
    // Add comes last because it writes: the checks before it must have passed, or a refused friend
    // would be stored as one who has helped. It also refuses a second help by the same friend for
    // this box.
    if (boxIndex != GetCurrentRewardProgress(riddle) || !GetAskedHelpFriends(riddle).contains(userId) ||
        !CanAskFriendReduceTime(riddle) || !Add(s_helped, KeyOf(riddle, boxIndex), userId))
        return false;
    // The rule can't be null here, since CanAskFriendReduceTime has just found it.
    MoveStart(riddle, RuleOfNextBox(riddle)->reduceTimePerFriend);
    return true;
}

void RiddleManager::AddAskedHelpFriends(int riddle, const std::string& userId) {
    Add(LocalUser::Current.RiddleAskedHelpFriends, KeyOf(riddle, GetCurrentRewardProgress(riddle)), userId);
}

// The lookup works on a temporary map, so a box nobody was asked about gives an empty set and
// stores nothing. The key follows the progress: once a box is taken, the next one starts without
// friends.
RiddleManager::FriendIds RiddleManager::GetAskedHelpFriends(int riddle) const {
    return Read(LocalUser::Current.RiddleAskedHelpFriends)[KeyOf(riddle, GetCurrentRewardProgress(riddle))];
}
RiddleManager::FriendIds RiddleManager::GetRecievedHelpFriends(int riddle) const {
    return Read(s_helped)[KeyOf(riddle, GetCurrentRewardProgress(riddle))];
}
