/*
 * Decides who hears of an event by its name. Each row of a constant table joins a name pattern to
 * two sets of hearers, one for every build and one for builds with EnableGA. EventCatalogue::Find
 * takes a name and the hearers asked for and answers the first row that fits both;
 * EventRow::Hearers then works out that row's hearers for the present build. Find doesn't look at
 * the build, so a row it answers may still have no hearers there, and whoever sends an event needs
 * both steps. Nothing is sent from here, and no state is kept between calls.
 */
#include "core/EventCatalogue.h"

#include <algorithm>
#include <string>

#include "engine/base/Log.h"

namespace {

using namespace Hearer;
// Hearers are bits, joined with | and tested with &, so each needs a bit of its own and Nobody
// must be zero. In the table below, a narrow pattern has to stand above a wider one that shares
// its hearers: "SocialLogin:Net Check End" would be taken by "SocialLogin:Net Check *" if it stood
// beneath it, and "Piggy:Full_open" by "Piggy:*". A new row therefore belongs above the wildcards
// that would also fit its name.
constexpr unsigned Both = Events | Engine;

// The first row that fits counts. Dashboards read these names, odd spellings included.
const EventRow Rows[] = {
    // The start, the steps of the first run, and who came how.
    {"Starter:Starter_000_GameInited", Engine, Events, "Starter_000_GameInited"},
    {"Starter:Starter_*", Engine, Events},
    {"Starter_*", Nobody, Events},
    {"Starter:ABTest*", Nobody, Both},
    {"Version", Nobody, Engine, "", "v"},
    {"ErrorDevicsId", Engine},
    {"UserType:organic", Events},
    {"UserType:thirdParty", Events},
    {"Application:MemoryLow", Nobody, Events},
    {"LowMemory", Nobody, App},
    {"login", App},
    {"PushBackClick:Day*", Nobody, Events},
    {"Downloading Config Not Finished", Nobody, Events},

    // Log-ins.
    {"LoginTrack:Wait download config timeout", Nobody, Events},
    {"LoginTrack:TryTo Login", Nobody, Events},
    {"LoginTrack:ReTryTo Login", Nobody, Both},
    {"LoginTrack:Login Failed", Nobody, Both},
    {"LoginTrack:Re Login Failed", Nobody, Both},
    {"LoginTrack:Login Time*", Nobody, Both, "", "time"},
    {"SocialLogin:Logined", Nobody, Both, "SocialLogin:Authorized"},
    {"SocialLogin:Request Login", Nobody, Both},
    {"SocialLogin:StartBind", Nobody, Both},
    {"SocialLogin:DirectLogin", Nobody, Both},
    {"SocialLogin:Time out", Nobody, Both},
    {"SocialLogin:RegisterToKiiFailed", Nobody, Both},
    {"SocialLogin:Authorized", Nobody, Both},
    {"SocialLogin:Cloud Login Faile", Both},
    {"SocialLogin:User Data Error", Both},
    {"SocialLogin:SDKAuthorized*", Both},
    {"SocialLogin:Net Check End", Both, Nobody, "", "time"},
    {"SocialLogin:Net Check *", Both},
    {"SocialLogin", Installs},
    {"ContinuousLogin*", Installs},
    {"FirstLogin", Installs},
    {"NewPlayer", Installs},

    // Friends and ratings.
    {"Social:UI Login Facebook Login", Nobody, Events},
    {"Social:Pop Facebook Rewards", Nobody, Both, "SocialLogin:Pop Facebook Rewards"},
    {"Social:Facebook Rewards Login", Nobody, Both},
    {"Social:Rate Start", Nobody, Both},
    {"Social:RateUS", Nobody, Both},
    {"RateUS", Installs},
    {"Social:Show Invite Friends Pop Window", Nobody, Events},
    {"Social:Fill A Heart From Inbox", Nobody, Events},
    {"Social:Help Friend To Unlock", Nobody, Events},
    {"Social:Help A Heart To Friend", Nobody, Events},
    {"Social:Reduce Riddle Time Friend", Nobody, Events},

    // Challenges and riddles.
    {"Challenge_Pop", Engine | App, Events},
    {"Challenge_UI", Engine | App, Events},
    {"Challenge_Start", Engine | App, Events},
    {"Challenge_failads", Engine | App, Events},
    {"Challenge_Complete*", Engine | App},
    {"Challenge_Again_*", Engine | App},
    {"Challange_AgainWin*", Engine | App},
    {"Challenge:ChallengeNoticeClick", Nobody, Events},
    {"Challenge:PopStartPanel", Nobody, Both},
    {"Challenge:TotalUser", Nobody, Both},
    {"Challenge:TodayUser", Nobody, Both},
    {"Challenge:StartLoading", Nobody, Events},
    {"Challenge:FailedLogin", Nobody, Events},
    {"Challenge:FailedRanking", Nobody, Events},
    {"Challenge:TimeOut", Nobody, Events},
    {"Challenge:LoadingSuc", Nobody, Events},
    {"Challenge:UploadFailed", Nobody, Events},
    {"Challenge:UploadedResult", Nobody, Events},
    {"Challenge:No Challenge For 3Days", Nobody, Events},
    {"ChallengeStart", Installs},

    // Ads, and what is given for them.
    {"Ads:Reduce Riddle Time", Nobody, Both},
    {"Ads:FullScreenAdIntervalFailed", Nobody, Both},
    {"Ads:FullScreenAdNotReady", Nobody, Both},
    {"Ads:ShowGameAD in RetryUI", Nobody, Both},
    {"Ads:ShowGameAD in chanllenge", Nobody, Both},
    {"Ads:GambOnShow", Nobody, Both},
    {"Ads:GambPop", Nobody, Both},
    {"Ads:GiftBag Replace", Nobody, Both},
    {"Ads:GetAHeart", Both},
    {"Ads:GetHeart", Nobody, Both, "", "", &GameEnviroment::OpenCaldrixCloud},
    {"Ads:GetLimitHeart", Nobody, Both},
    {"Ads:GetCoinsFromRewardedVideo", Nobody, Both},
    {"Ads:GetCoinsAfterUIStoreRewarded", Nobody, Both},
    {"Ads:GetCoinsFromHudVideo", Nobody, Both},
    {"Ads:GetCoinsFromStore", Both},
    {"Ads:GetCoinsFromUIRetry", Both},
    {"Ads:Watch GiftVideo", Nobody, Both},
    {"Ads:Watch GiftVideo Riddle", Nobody, Both},
    {"Ads:PreGameBomb", Nobody, Both},
    {"Ads:AddOneStep", Nobody, Both},
    {"Ads:SpinGameEnd", Nobody, Both},
    {"Ads:DailyReward", Nobody, Both},
    {"Ads:DevilLevelReward", Nobody, Both},
    {"Ads:PiggyFree", Nobody, Both},
    {"Ads:GiftBox", Nobody, Both},
    {"Ads:Blocker", Nobody, Both},
    {"Ads:Halloween", Nobody, Both},
    {"Ads:StartGambling", Nobody, Both},
    {"Ads:StartChallengeFromRewardedVideo", Nobody, Both},
    {"RemoveAds:RetryUI", Events},
    {"RemoveAds:Hud", Events},
    {"RemoveAds:Challenge", Events},
    {"HestorNewAds:*:Error_*", Events},  // the engine's analytics hears fewer of them
    {"HestorNewAds:*", Both},
    {"AdClick", App},
    {"AdView", App},
    {"WatchInsertAds*", App},
    {"WatchVideoAds*", App},
    {"WatchVideoNoReward", App},
    {"HudVideo", Installs},
    {"SpinVideo", Installs},
    {"FirstVideo", Installs},
    {"WatchVideo", Installs},
    {"WatchFiveVideos", Installs},
    {"WatchAd", Installs},

    // Levels, and how hard they are.
    {"NormalStage_Complete", App},
    {"RiddleStage_Complete", App},
    {"NormalStage_Faile", App},
    {"RiddleStage_Faile", App},
    {"level_up", App},
    {"NormalStage:Payments:*", Events},
    {"NormalStage:CostCoins:*", Events},
    {"NormalStage:WinRate:*", Events},
    {"NormalStage:BuyItem:*", Nobody, Events},
    {"ChallengeStage:BuyItem:*", Nobody, Events},
    {"NormalStage*", App | Installs},
    {"ArriveStage31", Installs},
    {"AddStep:AddStepAfterConfirmCanceled", Nobody, Events},
    {"StepChangeReason:*", Nobody, Events},
    {"HardScore:*", Nobody, Events},
    {"PayScore:*", Nobody, Events},
    {"IAPTest:Pass*", Events},
    {"Easyplay", Both | App},
    {"Easyplay_effect", Both | App},
    {"UI:NoMoreHeart Pop", Nobody, Both},
    {"UI:MoreHeart Pop and No Coins and Items", Both},
    {"Pet:PetUsedInGame_*", Nobody, Events},
    {"SkipDialog:Stage*", Nobody, Events},

    // What is gained, spent and bought.
    {"GetFreeCoins:*", Nobody, Events},
    {"GameResources:*", Events},
    {"ResourcesGet", App},
    {"ResourcesConsume", App},
    {"FirstPay:*", Nobody, Events},
    {"FirstPayment", Nobody, Social},
    {"CoinSpend", Installs},
    {"FirstPurchase", Installs},
    {"ThirdPurchase", Installs},
    {"FifthPurchase", Installs},
    {"Spent*", Installs},
    {"fb_mobile_purchase", Social},
    {"fb_mobile_complete_registration", Social},
    {"fb_mobile_tutorial_completion", Social},
    {"fb_mobile_level_achieved", Social},

    // Offers and rewards.
    {"NewGiftBag:DownLoadFaile", Nobody, Events},
    {"NewGiftBag:GameFaile:ShowGift_Pop_gameEnd_31", Engine},
    {"NewGiftBag:*:ShowGift_Pop_*", Nobody, Both},
    {"NewGiftBag:*:UnSetPops", Nobody, Both},
    {"NewGiftBag:*:PopLimitNotBuy_*", Nobody, Events},
    {"NewGiftBag:*:Buy_*", Both},
    {"NewGiftBag:*:Watch_*", Both},
    {"GiftBag:*", Nobody, Events},
    {"GiftGuid:Close", Nobody, Events},
    {"GiftGuid:NoAd", Nobody, Events},
    {"DailyRewards:Day*", Nobody, Events},
    {"DailyRewards:NormalPop", Nobody, Events},
    {"DailyRewards", Installs},
    {"DailyTask:mission_pop", Both | App},
    {"DailyTask:mission_complete_*", Both | App},
    {"Piggy:Login_emerge", Both, Nobody, "Piggy:Main_emerge"},
    {"Piggy:Open_Function", Events},
    {"Piggy:FreeNoVideo", Events},
    {"Piggy:Full_open", Events},
    {"Piggy:Not_full_open", Events},
    {"Piggy:*", Both},
    {"OpenPiggy", Installs},
    {"Subscribe:confirm_free", Both},
    {"Subscribe:confirm_again", Both},
    {"Subscribe:confirm_free_*", Events},
    {"Subscribe:click_free", Both},
    {"Subscribe:cancel_subscribe*", Both},
    {"Subscribe:*_emerge", Both},
    {"Subscribe:*", Events},
    {"Notification:BackUser", Nobody, Events},

    // Events that last for some days, and the lucky draw.
    {"Gamb:Pop", Nobody, Events},
    {"Gamb:StartWith*", Nobody, Events},
    {"Gamb:SellItem", Nobody, Events},
    {"Gamb:CoinStartCount:*", Nobody, Events},
    {"Gamb:CoinDraw1Start", Nobody, Events},
    {"Gamb:CoinDraw3Start", Nobody, Events},
    {"TimeStage:*", Nobody, Events},
    {"christmas:christmas_ads", Nobody, Both},
    {"christmas:bouns_*", Events},
    {"christmas:christmas_coins:", Both, Nobody, "christmas:christmas_coins", "coin"},
    {"christmas:*", Both},
    {"halloweenevents:coin_consume:", Both, Nobody, "halloweenevents:coin_consume", "coin"},
    {"halloweenevents:*", Both},
    {"devirtime:*", Both},
    {"reindeer:*", Both},
};

// Whether a name fits a pattern in which '*' stands for any run of characters, even none. The part
// before the first '*' must open the name; the rest is then tried at each later place by
// recursion. Example: "NewGiftBag:*:Buy_*" and "NewGiftBag:GameFaile:Buy_3". The opening takes 11
// characters, ":Buy_*" fails at places 11 to 19 and is tried at 20 against ":Buy_3", where its own
// opening fits and nothing follows its '*'.
bool Fits(std::string_view name, std::string_view pattern) {
    const size_t gap = pattern.find('*');
    // Without a '*' the whole text must be equal, upper and lower case included. This also ties
    // the end of a pattern to the end of the name: "Subscribe:*_emerge" doesn't fit
    // "Subscribe:a_emerge_b", which falls to "Subscribe:*" further down.
    if (gap == std::string_view::npos) return name == pattern;
    // Once this has passed, the name is at least as long as the opening, so the loop below starts
    // within it or just at its end.
    if (!name.starts_with(pattern.substr(0, gap))) return false;
    const std::string_view rest = pattern.substr(gap + 1);
    // A '*' at the end takes whatever is left. It needs its own answer, since for a name that ends
    // right after the opening, such as "Starter:Starter_", the loop wouldn't run and the name
    // would be refused.
    if (rest.empty()) return true;
    // Stops before the name's end, because in this table whatever follows a '*' begins with a
    // plain character and so needs at least one to match.
    for (size_t at = gap; at < name.size(); ++at)
        if (Fits(name.substr(at), rest)) return true;
    return false;
}

}  // namespace

// Reads the build's settings at each call, so the answer follows them if they change.
unsigned EventRow::Hearers() const {
    const GameEnviroment& build = GameEnviroment::Instance();
    // A row with Engine in Always and Events in WhileReporting gives both where EnableGA is set,
    // and Engine alone elsewhere.
    unsigned hearers = Always | (build.EnableGA ? WhileReporting : Nobody);
    // Some events interest the engine's analytics only under a certain build setting:
    // "Ads:GetHeart" asks for OpenCaldrixCloud. Where it is off, the Engine bit goes, from
    // whichever set it came, and the other hearers stay. The null test must come first, since a
    // null member pointer can't be followed.
    if (EngineNeeds != nullptr && !(build.*EngineNeeds)) hearers &= ~Engine;
    return hearers;
}

// The result points into the constant table: it stays valid as long as the program runs, and
// nobody has to free it. One bit in common with the hearers asked for is enough; with no bits at
// all, no row fits.
const EventRow* EventCatalogue::Find(std::string_view name, unsigned hearers) {
    const auto* row = std::ranges::find_if(Rows, [&](const EventRow& candidate) {
        // The hearers are part of the search, since one name may have different rows for different
        // hearers. "NormalStage:BuyItem:x" asked for Events finds "NormalStage:BuyItem:*"; asked
        // for App, it passes over that row and ends at "NormalStage*". Testing the bits first also
        // spares most of the text comparisons.
        return ((candidate.Always | candidate.WhileReporting) & hearers) != 0 && Fits(name, candidate.Name);
    });
    if (row != std::end(Rows)) return row;
    // Also reached by a name that the table does hold, but for other hearers: "AdClick" has a row
    // for App, so asking for Events logs it and answers null. Callers must check for null.
    engine::Log::Missing("no event is called " + std::string(name));
    return nullptr;
}
