// What a subscriber has for a time, as buttons of the heads-up display that tell of it. They come and go with the menus
// at the sides.
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Tween.h"

class HudBuffs : public engine::Living {
public:
    explicit HudBuffs(engine::Object hud);

    void Refresh() const;
    void Hide() const { m_board.SetActive(false); }
    // Both, while their icons fly there.
    void ShowAll() const;

private:
    void ShowTip(engine::Object button, const char* text);

    engine::Object m_board, m_score, m_color;
    engine::Ref<engine::TweenScale> m_tip;
};
