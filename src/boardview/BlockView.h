// How one piece of the live board looks: its picture with eyes, bubble, count-down and flash, and how it is pushed
// aside and swings back. The board's pieces are used again and again, and so are their views.
#pragma once

#include "anim/RainbowEffects.h"
#include "board/GameBlock.h"
#include "boardview/ColorBombs.h"
#include "engine/base/Math.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Sprite.h"
#include "ui/NumberDrawer.h"

class BlockView {
public:
    // Copies the template of pieces. The view begins hidden.
    BlockView(engine::Object blockTemplate, ColorBombs& colorBombs, int id);

    // Takes the picture that belongs to the piece's colour, kind and counters.
    void Refresh(const GameBlock& block);
    // Back to a plain piece at rest, off the board.
    void Reset();

    // Plays a clip of assets/animations/pieces/ and shows the picture; without a name it only does the latter.
    void PlayAnim(std::string_view name);
    bool HasAnim(std::string_view name) const { return m_animation->Has(name); }
    void StopAnim() { m_animation->Stop(); }
    bool IsPlaying(std::string_view name) const { return m_animation->IsPlaying(name); }
    // The picture as it is without any clip.
    void StraightenSprite();

    void AddImpact(engine::Vector2 speed, double start);
    void Wink(const GameBlock& block);
    // Moves on what goes with the board's clock.
    void Update(double now);
    // How far the piece is pushed from its place, in board units.
    engine::Vector2 ImpactMove() const { return m_impactMove; }

    // The count-down of a time bomb stays hidden until the bomb is whole.
    void ShowCountDown(const GameBlock& block);
    // Shows this part of the picture, from its lower edge up, at this width.
    void Clip(float fillAmount, float scaleX);
    void ShowWhole();
    bool IsWhole() const { return Picture->FillAmount == 1; }

    // The bright copy for flashes; 0 hides it.
    void SetFlash(float alpha);
    void SetDepth(int depth);
    // A pressed piece shines and swells.
    void SetPressed(bool pressed);
    void SetScale(const engine::Vector3& scale);

    // What is wrong with how the piece shows itself at rest; null when nothing is.
    const char* FaultOf(const GameBlock& block, const engine::Vector3& place) const;

    engine::Object Root;
    engine::Ref<engine::Sprite> Picture;
    // Lent to a piece that comes out of a portal: its part that is still at the entrance.
    engine::Ref<engine::Sprite> Mirror;
    // Rises each time the piece is put to a new use.
    int Use = 0;

    // An eaten piece is gone from its cell at once: something else shows what becomes of it.
    void LiftOff();
    bool IsLifted() const { return m_isLifted; }

    // The picture with all that is on it, while something flies in its place.
    void SetHidden(bool hidden) { Picture->Owner().SetActive(!hidden); }
    // The effect takes the picture's place until the piece plays a clip of its own.
    void StandIn(std::shared_ptr<RainbowTargetEffect> effect) { m_standIn = std::move(effect); }
    bool IsHidden() const { return !Picture->Owner().IsActive(); }
    // The effect goes where the piece goes, until that is put to a new use.
    void TakeAlong(EffectBase& effect);

    // A belt carries the piece away from its cell: until it stands on another one, or falls, nobody else moves it.
    void Carry(Position from) { m_carriedFrom = from; }
    bool IsCarried(const GameBlock& block);

private:
    void RefreshColorBomb(bool shown);
    void LiftColorBomb(int lift);
    void RefreshEye(const GameBlock& block);
    void RefreshCountDown(const GameBlock& block);
    void Swell();
    void ApplyScale() const;

    std::vector<engine::Ref<engine::Widget>> m_parts;  // all that is drawn of it
    ColorBombs& m_colorBombs;
    ColorBombs::One* m_colorBomb = nullptr;  // in the picture's place while the piece is one and rests
    engine::Ref<engine::ClipPlayer> m_animation;
    engine::Ref<engine::Sprite> m_flash, m_front, m_eye;
    engine::Ref<engine::ClipPlayer> m_eyeAnimation;
    engine::Object m_daze, m_warning;
    engine::Ref<NumberDrawer> m_countDown;
    std::shared_ptr<RainbowTargetEffect> m_standIn;
    std::weak_ptr<EffectBase> m_companion;
    bool m_isGone = false;    // its last clip made the picture vanish
    bool m_isLifted = false;  // until it plays a clip again

    engine::Vector3 m_scale{1, 1, 1};  // without what a press adds
    bool m_isPressed = false;
    float m_swelling = 0;  // of a pressed piece, 1 for all

    Position m_carriedFrom = Position::UnAvailablePos;
    engine::Vector2 m_impactMove, m_impactSpeed;
    double m_impactStart = 0;  // 0 for none
};
