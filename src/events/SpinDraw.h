// A wheel of twelve sectors on a board of some window (Parts/Wheel.xml). It turns and comes to rest on the sector that
// was drawn before, shows what is won there, and tells the window when the player takes it. The window calls Update
// every frame.
//
//     m_wheel.emplace(mUIObject, draw.GetLuckyDrawRewardData(), "Body", Tied([this] { OnGet(); }));
//     m_wheel->StartDraw(draw.DrawSector());
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Life.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "events/LuckyDraw.h"

class SpinDraw {
public:
    // Without rows the wheel stays empty, and must not turn.
    SpinDraw(engine::Object window, LuckyDraw::Wheel rows, std::string_view board, engine::Call onGetItemCallback);
    SpinDraw(const SpinDraw&) = delete;
    SpinDraw& operator=(const SpinDraw&) = delete;

    // So many draws in one: prices and prizes are multiplied with it.
    int drawMultipleTime = 1;
    // Writes the prizes of the sectors anew.
    void RefreshDrawCoin();
    int GetDarwCoin() const;
    // What the last prize would cost; 0 for coins, which say it themselves.
    int GetRewardWorth() const;
    // Where the wheel stopped last.
    const ActivityLuckyDrawReward& Won() const { return rewards.at(static_cast<size_t>(m_rewardIndex)); }

    void StartDraw(int sector);
    void Update();
    bool IsRotating() const { return isRotating; }
    // Shows what is won on that sector, as at the end of a turn.
    void ShowReward(int sector);
    void HideReward() const { rewardTrans.SetActive(false); }
    // Where the prize flies from.
    engine::Object PrizeIcon() const { return rewardTrans.Find("Item/Icon"); }

    void Stop() const;                    // the lights rest
    void Reset() { isRotating = false; }  // the turn ends without a prize
    void Hide() const { spinTrans.SetActive(false); }

private:
    void RefreshItem(engine::Object item, const ActivityLuckyDrawReward& row) const;
    void PlayLights(std::string_view clip) const;
    float AngleAfter(float seconds) const;

    const LuckyDraw::Wheel rewards;
    const engine::Object spinTrans, m_wheel, rewardTrans;
    const engine::Ref<engine::ClipPlayer> m_bgAnim;
    std::vector<engine::Ref<engine::Label>> m_itemNums;  // of the sectors
    int m_rewardIndex = 0;

    // The turn: degrees, seconds, and both at once. It may begin in the midst of its slowing down, so that these begin
    // before 0.
    bool isRotating = false;
    float a = 0;  // below 0: it slows down
    float m_curTime = 0, m_curRotate = 0;
    float m_beginAccelerateTime = 0, m_accelerateRotate = 0;
    float m_endTime = 0, m_endRotate = 0;
};
