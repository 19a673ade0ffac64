// A gift pack that is offered to some players for a time: for money, or for watched videos. The operator describes each
// in the table of the back end.
#pragma once

#include <string>

#include "engine/base/DateTime.h"
#include "engine/render/Texture.h"
#include "leveldata/GameRewards.h"

struct CloudGiftBag {
    static constexpr int ForVideos = -1;  // as the pay index

    int Id = 0;  // 0 to 99
    std::string GiftName;
    std::string NickName;
    std::string GaKey;  // in the names of its events
    std::string Content;
    bool Active = false;
    int Order = 0;
    int PayIndex = 0;
    float OriginalPrice = 0;
    float Price = 0;   // for videos: the minutes between two of them
    float Sale = 0;    // the part that is saved; for videos: how many there are to watch
    int Duration = 0;  // hours on offer
    int CD = 0;        // hours after them until the next offer
    int PopMaxcount = 0;
    int PopPosition = 0;

    // Who sees it. A bound of 0 asks for nothing, but for PayCount and HeartCount, where -1 does.
    int StageFrom = 0, StageTo = 0;
    int FailCount = 0;
    int StopDay = 0;  // days without a new stage
    int Week = 0;     // 1 is Sunday
    int GoldFrom = 0, GoldTo = 0;
    float PayFrom = 0, PayTo = 0;
    int NoPaySpace = 0;  // stages since the last purchase
    int NoPayDay = 0;
    int PayCount = 0;
    int RegDay = 0;
    engine::DateTime SpecialDate;
    int UIPopCount = 0;  // so often it comes by itself
    int UIPopSpace = 0;
    std::string CloseUI;
    int HeartCount = 0;
    int LoginCount = 0;
    std::string ImgUrl;
    bool EditorTest = false;
    bool StoreGift = false;

    template <typename Fields>
    void DescribeJson(Fields& fields) {
        fields("Id", Id);
        fields("GiftName", GiftName);
        fields("NickName", NickName);
        fields("GaKey", GaKey);
        fields("Content", Content);
        fields("Active", Active);
        fields("Order", Order);
        fields("PayIndex", PayIndex);
        fields("OriginalPrice", OriginalPrice);
        fields("Price", Price);
        fields("Sale", Sale);
        fields("Duration", Duration);
        fields("CD", CD);
        fields("PopMaxcount", PopMaxcount);
        fields("PopPosition", PopPosition);
        fields("StageFrom", StageFrom);
        fields("StageTo", StageTo);
        fields("FailCount", FailCount);
        fields("StopDay", StopDay);
        fields("Week", Week);
        fields("GoldFrom", GoldFrom);
        fields("GoldTo", GoldTo);
        fields("PayFrom", PayFrom);
        fields("PayTo", PayTo);
        fields("NoPaySpace", NoPaySpace);
        fields("NoPayDay", NoPayDay);
        fields("PayCount", PayCount);
        fields("RegDay", RegDay);
        fields("SpecialDate", SpecialDate);
        fields("UIPopCount", UIPopCount);
        fields("UIPopSpace", UIPopSpace);
        fields("CloseUI", CloseUI);
        fields("HeartCount", HeartCount);
        fields("LoginCount", LoginCount);
        fields("ImgUrl", ImgUrl);
        fields("EditorTest", EditorTest);
        fields("StoreGift", StoreGift);
    }

    // Not of the table.
    GameRewards Rewards;            // what Content says
    int uiPopCount = 0;             // how often it has been shown since the table was loaded
    int popCount = 0;               // how often it was drawn
    engine::DateTime activeTime;    // of the draw, local
    engine::DateTime watchAdsTime;  // of the last video but the one that wins it, local
    engine::TexturePtr img;         // its background

    bool IsForVideos() const { return PayIndex == ForVideos; }
    bool HasSpecialDate() const { return SpecialDate.Year() > 2000; }
};
