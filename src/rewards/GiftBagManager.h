// The gift packs on offer. The back end sends a table of them; for each occasion one is drawn among those that fit the
// player, is offered for some hours, and then makes room for the next.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/BaseManager.h"
#include "engine/services/JsonForward.h"
#include "rewards/CloudGiftBag.h"

class GiftBagManager : public Manager<GiftBagManager> {
public:
    // The occasions; their numbers are stored.
    enum class PopPos : int { None, Login, GameToMap, GameFail, CloseUI, Max };

    GiftBagManager();

    // The packs belong to the back end, which is asked anew after a log-in.
    void Reload() override {}

    static bool Active();

    // Asks the back end for the table.
    void Init();
    // Takes a table that came with that version: an array of packs, or a text that holds one. A newer version ends all
    // offers.
    void ApplyTable(const engine::Json& content, int64_t version);
    // The built-in table, for whoever writes one.
    void LocalInit();

    // Makes the pack of an occasion ready, and runs the action where there is one to be shown. The player may ask for
    // it as often as he likes; by itself it comes a few times.
    void PopGift(PopPos popPos, const engine::Call& uicallback, bool fromHud);
    // Each fixed step: ends the present offer in its time.
    void Update();

    const std::vector<CloudGiftBag>& Packs() const { return GiftBags; }
    // Null where there is none.
    CloudGiftBag* GetCurrent(PopPos popPos) const { return m_currentGiftBags[static_cast<size_t>(popPos)]; }
    CloudGiftBag* CurrentGift() const { return GetCurrent(m_currentPopPos); }
    static bool HasBought(const CloudGiftBag& bag);
    // The pack of that place is on offer, and wasn't bought.
    bool CheckCanPop(PopPos popPos) const;
    // Both are negative when the time is over, and zero without a pack.
    engine::TimeSpan GetLeftActiveTime(PopPos popPos) const;
    engine::TimeSpan GetLeftCDTime(PopPos popPos) const;
    // The ones that the store would list.
    std::vector<const CloudGiftBag*> GetStoreGifts() const;
    // Whether the player is one that it is meant for. With `expectDate` its day may be another.
    bool MatchCondition(const CloudGiftBag& giftBag, bool expectDate) const;

    // Sells the present pack, or plays the next video for it. After the last video, and after the payment, the player
    // has what is in it. The action runs when he has seen it, or has watched one of several videos.
    void BuyGiftBag(engine::Call callback = {});
    void BuyGiftBag(const CloudGiftBag& bag, engine::Call callback);
    // The videos watched for the present pack; -1 where nobody counts them, 0 without a pack.
    int WatchCount() const;
    // Until the next video may be watched.
    engine::TimeSpan AdsCDTime() const;

    // Fetches the pictures of the packs that the player will see.
    void StartCacheImg() const;

private:
    void TakePacks(const engine::Json& content);
    // Throws where the pack can't be sold.
    static CloudGiftBag ReadPack(const engine::Json& row);
    void RestorePosition(PopPos popPos, bool evenIfOver);
    static void RemovePopGift();
    static void RemoveKeys(PopPos popPos);

    // Each answers whether there is a pack to be shown.
    bool ShowAgain(PopPos popPos, bool fromHud);
    bool Draw(PopPos popPos);
    void StoreOffer(PopPos popPos, const CloudGiftBag& bag) const;
    void ReplaceByAd() const;
    // Gives the present pack its picture where that has come from the web; then the action runs.
    void LoadCacheImg(const engine::Call& then) const;

    // Who has paid gets the pack that he paid for, also when another is on offer by then.
    void ProcessBuyGiftBag(const CloudGiftBag& bag, const engine::Call& callback);
    // The same for a payment that nobody waits for any more. It may come before the table is there.
    void GrantPaid(int payIndex);
    void ExpectPayment(int payIndex);
    static std::optional<CloudGiftBag> PackInPayment();
    // The pack was granted, or the store has ended its purchase: the product may stand for something else the next
    // time.
    static void ForgetPayment(int payIndex);
    void WatchVideo(const CloudGiftBag& bag, const engine::Call& callback);

    // "NewGiftBag:Login:Buy_summer_12".
    static std::string EventOf(PopPos popPos, const char* event, const CloudGiftBag& bag);

    std::vector<CloudGiftBag> GiftBags;
    std::array<CloudGiftBag*, static_cast<size_t>(PopPos::Max)> m_currentGiftBags{};
    PopPos m_currentPopPos = PopPos::None;  // the one that was asked for last
};
