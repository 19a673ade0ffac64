// While an ad covers the game, the game stands still: no step, no touch, no back key, no sound, and no answer of the
// server. That begins when the ad is asked for. Until it comes, the player sees after a second that something is on its
// way, and after ten he has his game back.
#pragma once

#include <functional>
#include <optional>

#include "engine/base/Life.h"
#include "engine/base/Math.h"

class Standstill : public engine::Living {
public:
    struct Partner {
        std::function<void()> Step;         // every frame of a standstill, first of all
        std::function<void()> NothingCame;  // no ad has begun; the game goes on
        std::function<void()> AdHasGone;    // nobody has told that it was closed
    };
    explicit Standstill(Partner partner);
    ~Standstill();

    // From the request on.
    void Begin();
    // The ad is there.
    void Cover();
    // With the music of the screen.
    void End();
    bool IsOn() const { return m_isOn; }

private:
    void Step();
    void WaitForAd(double seconds);
    void WaitForEnd(double seconds);
    void EndWait();
    void Touch(int finger, engine::Vector2 place);
    // The player sees the game again.
    void NoticeGame();

    const Partner m_partner;
    const int m_wakeStep;
    bool m_isOn = false, m_isCovered = false;
    double m_waited = 0;           // for the ad to begin
    std::optional<double> m_gone;  // since the player was seen to be back
    std::optional<int> m_wait;     // the number of the box
};
