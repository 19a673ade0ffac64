#include "app/PlayerCommands.h"

#include <limits>

#include "core/BaseManager.h"
#include "core/DB.h"
#include "core/GlobalVars.h"
#include "core/Stored.h"
#include "core/TypeExtend.h"
#include "economy/GameUserItemManager.h"
#include "economy/HeartManager.h"
#include "economy/RewardGranter.h"
#include "economy/UINewItem.h"
#include "engine/app/Driver.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/services/Resources.h"
#include "leveldata/CapsConfig.h"
#include "modes/RiddleManager.h"
#include "profile/LocalUser.h"
#include "profile/PlayerRecord.h"
#include "rewards/DailyTasksManager.h"
#include "rewards/UIGiftGuide.h"
#include "tutorial/FtueManager.h"

namespace {

using engine::Driver::Words;

int Number(Words words, size_t index) {
    const std::optional<int> number = index < words.size() ? engine::ParseNumber<int>(words[index]) : std::nullopt;
    if (!number) throw engine::Error("expected a whole number");
    return *number;
}

// With a number, the value takes it; the answer is what it is then.
std::string SetOrTell(Words words, Stored<int>& value) {
    if (!words.empty()) value = Number(words, 0);
    return std::to_string(value.Get());
}

PurchasedItem ItemOf(Words words) {
    for (int item = 0; item < PurchasedItemCount; ++item)
        if (!words.empty() && NameOf(static_cast<PurchasedItem>(item)) == words[0])
            return static_cast<PurchasedItem>(item);
    throw engine::Error("expected an item, such as ItemInGame_Hammer");
}

std::string Item(Words words) {
    const PurchasedItem item = ItemOf(words);
    if (words.size() > 1) {
        StoredList counts(LocalUser::Current.FreeItems.Key(), PurchasedItemCount);
        counts.Set(static_cast<size_t>(item), Number(words, 1));
        LocalUser::Current.FreeItems = DB::GetString(counts.Key());
        GameUserItemManager::Instance->ReloadItemData();
    }
    return std::to_string(GameUserItemManager::Instance->GetItemCount(item));
}

std::string Hearts(Words words) {
    if (!words.empty()) HeartManager::GetHeartTime = engine::Time::UtcNow();
    return SetOrTell(words, HeartManager::HeartCount);
}

std::string Reward(Words words) {
    if (words.empty()) throw engine::Error("expected rewards, such as gold:100,item:5-2");
    UINewItem::Append(RewardGranter::Grant(CapsConfig::TranslateStrToRewards(words[0]), "Debug"));
    UINewItem::ShowItems();
    return {};
}

// What greets the player on the map each day has been there.
void TakeTodaysPresents() {
    LocalUser& user = LocalUser::Current;
    for (int index = 0; user.CanGetDailyReward(index);) user.TakeDailyReward(index);
    if (DailyTasksManager::Instance != nullptr) DailyTasksManager::Instance->NoteShown();
}

// Whatever the game has read from its store before is read again.
void ReadAnew() {
    StoredValue::ReadAnew();
    LocalUser::Current.SumStars();
}

// The boxes of the stages before this one were opened.
void TakeBoxes(int stage) {
    constexpr int Group = UIGiftGuide::GroupSize;
    UIGiftGuide::BeginGroup(((stage - 1) / Group + 1) * Group);
}

// All stages before this one are won, with so many stars each.
std::string Stage(Words words) {
    LocalUser& user = LocalUser::Current;
    if (!words.empty()) {
        const int stage = Number(words, 0), stars = words.size() > 1 ? Number(words, 1) : 3;
        if (stage < 1 || stage > CapsConfig::TotalStageCount) throw engine::Error("there is no such stage");
        user.JumpBehind(stage - 1, stars, 0);
        GlobalVars::CurStageNum = stage;
        TakeTodaysPresents();
        TakeBoxes(stage);
    }
    return std::to_string(user.StageAvailableCount.Get()) + ", " + std::to_string(user.TotalStar.Get()) + " stars";
}

// The stage that opens it is won where need be, and so are as many of its boards.
std::string Riddle(Words words) {
    RiddleManager* const riddles = RiddleManager::Instance;
    const int riddle = Number(words, 0), solved = words.size() > 1 ? Number(words, 1) : 0;
    const int stage = riddles != nullptr ? riddles->GetOpenStage(riddle) : CapsConfig::TotalStageCount;
    if (stage >= CapsConfig::TotalStageCount) throw engine::Error("there is no such riddle");
    if (LocalUser::Current.FinishedStageCount < stage) Stage(std::vector{std::to_string(stage + 1)});
    for (int board = 0; board < solved; ++board)
        LocalUser::Current.RiddleStars.Set(static_cast<size_t>((riddle - 1) * RiddleManager::LEVEL_NUM + board), 3);
    riddles->OnRiddleStageClick(riddle);
    PlayerRecord::TellOfChanges();
    return {};
}

// A stored value has one of three forms, and answers only as what it is.
std::string Read(const std::string& key) {
    constexpr int NoInt = std::numeric_limits<int>::min();
    const float noFloat = std::numeric_limits<float>::lowest();
    if (!DB::HasKey(key)) throw engine::Error("nothing is stored as " + key);
    if (const int number = DB::GetInt(key, NoInt); number != NoInt) return std::to_string(number);
    if (const float number = DB::GetFloat(key, noFloat); number != noFloat) return TypeExtend::ToString(number);
    return DB::GetString(key);
}

void Write(const std::string& key, const std::string& text) {
    const std::optional<int> whole = engine::ParseNumber<int>(text);
    const bool isText = DB::GetString(key, "?") != "?";
    const std::optional<float> number = engine::ParseNumber<float>(text);
    const float noFloat = std::numeric_limits<float>::lowest();
    if (isText || !number)
        DB::SetString(key, text);
    else if (whole && DB::GetFloat(key, noFloat) == noFloat)
        DB::SetInt(key, *whole);
    else
        DB::SetFloat(key, *number);
}

std::string Value(Words words) {
    if (words.empty()) throw engine::Error("expected a key");
    if (words.size() > 1) {
        Write(words[0], words[1]);
        ReadAnew();
        BaseManager::ReloadAll();
    }
    return Read(words[0]);
}

// As a roll-back does it.
std::string Replace(Words words) {
    if (words.empty() || words.size() % 2 != 0) throw engine::Error("expected keys and their values");
    PlayerRecord::Replace([words = std::vector<std::string>(words.begin(), words.end())] {
        for (size_t i = 0; i < words.size(); i += 2) Write(words[i], words[i + 1]);
    });
    return {};
}

std::string Holds(Words words) {
    if (words.size() < 2) throw engine::Error("expected a key and its value");
    const std::string value = Read(words[0]);
    if (std::ranges::find(words.subspan(1), value) == words.end()) throw engine::Error("it is \"" + value + "\"");
    return {};
}

std::string WakeTutorials(Words words) {
    if (words.size() != 1) throw engine::Error("expected a folder with a file Ftue.txt");
    engine::Resources::AddFolder(words[0], "Config/");
    if (FtueManager::Instance != nullptr)
        FtueManager::SetNeedReload();
    else
        BaseManager::Create<FtueManager>();
    return {};
}

}  // namespace

void RegisterPlayerCommands() {
    const auto add = engine::Driver::Register;
    add("coins", "coins [N]                       the player's coins",
        [](Words words) { return SetOrTell(words, LocalUser::Current.Coins); });
    add("hearts", "hearts [N]", Hearts);
    add("item", "item NAME [N]                   how many of them, such as ItemInGame_Hammer", Item);
    add("reward", "reward LIST                     gives and shows them, such as gold:100,item:5-2", Reward);
    add("stage", "stage [N] [STARS]               the newest open stage, and the stars of those before it", Stage);
    add("riddle", "riddle N [SOLVED]               opens one on the map, with so many of its boards solved", Riddle);
    add("value", "value KEY [VALUE]               anything that is stored", Value);
    add("replace", "replace KEY VALUE ...           the player's record, by one that differs in these values", Replace);
    add("tutorials", "tutorials FOLDER                wakes the configured ones, with the Ftue.txt that lies there",
        WakeTutorials);
    add("holds", "holds KEY VALUE ...             fails unless this is stored, or one of these", Holds);
}
