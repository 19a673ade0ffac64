// One of the two who talk in a story. He comes in at his side, steps forward to speak and back to listen, and leaves.
#pragma once

#include "engine/base/Life.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"

class DialogHead : public engine::Living {
public:
    static constexpr const char* Nobody = "None";

    // The side's parts are called "LeftHead" and "ShowHideLeftNode", or the same with "Right".
    void Bind(engine::Object window, const std::string& side);

    // Who stands there from now on, and whether he speaks. Answers the seconds until he is there; 0 where he has been
    // there before.
    float Show(const std::string& head, bool speaks);
    void Leave();
    // Nobody is there, at once.
    void Reset();
    // The other head may cover this one.
    void SetDepth(int depth) const { m_sprite->SetDepth(depth); }

    engine::Ref<engine::Sprite> Picture() const { return m_sprite; }

private:
    void ComeIn(const std::string& head, bool speaks);

    engine::Ref<engine::Sprite> m_sprite;
    engine::Ref<engine::ClipPlayer> m_clips;
    engine::Ref<engine::TweenPosition> m_way;
    std::string m_active, m_deActive;  // the clips of a head that begins to speak, and to listen
    std::string m_head = Nobody;
    bool m_speaks = false;
};
