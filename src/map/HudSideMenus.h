// The buttons of the features at the sides of the map. Each feature fills a record (ui/SideBoard.h); here the buttons
// stand in their order without gaps, the first one that has something to take pulses, and times count down.
#pragma once

#include <vector>

#include "cloud/SocialHeadTexture.h"
#include "core/SecondClock.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "ui/NumberDrawer.h"
#include "ui/SideBoard.h"

class HudSideMenus {
public:
    explicit HudSideMenus(engine::Object hud);

    // Asks every feature what its button shows.
    void Refresh();
    // Every fixed step while they are shown. What a feature answers otherwise than before is seen within a second.
    void Update();

private:
    // What may change on a button while the player looks at it.
    struct Look {
        int badge = 0;
        bool isCollectable = false;
        std::string text, icon;
        bool operator==(const Look&) const = default;
    };
    static Look LookOf(const SideBoard& record);

    struct Board {
        engine::Object object;
        const SideBoard* record = nullptr;
        engine::Ref<NumberDrawer> badge;
        engine::Object aim;  // marks that there is something to take
        engine::Ref<engine::TweenScale> pulse;
        engine::Ref<engine::Label> time, text;
        engine::Ref<engine::Sprite> icon;
        engine::Ref<SocialHeadTexture> head;  // in its place
        Look look{};
        int64_t shownSeconds = -1;
        bool hasFailed = false;
    };
    // A board whose feature fails stays hidden, and the others go on.
    template <typename Action>
    static bool Guarded(Board& board, const Action& action);
    void Fill(Board& board, bool& isPulseTaken) const;
    // False when the time has run out.
    static bool CountDown(Board& board);
    void PlaceInOrder() const;
    void CheckNames();
    void RefreshTotalStar() const;

    engine::Object m_hud;
    std::vector<Board> m_boards;
    size_t m_recordCount = 0;
    SecondClock m_looks;
};
