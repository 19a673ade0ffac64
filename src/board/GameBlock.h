// A piece of the live board. What the rules tell it about its looks it hands on to the board's view.
#pragma once

#include <array>

#include "board/LogicBlock.h"

class BoardView;

// A short name made while the level plays, such as "Line3_0".
class PieceName {
public:
    PieceName() = default;
    template <typename Text>
    requires std::is_convertible_v<Text, std::string_view> PieceName(const Text& text) {
        *this += std::string_view(text);
    }
    PieceName& operator+=(std::string_view text);
    PieceName& operator+=(int number);
    operator std::string_view() const { return {m_text.data(), m_length}; }
    bool Empty() const { return m_length == 0; }

private:
    std::array<char, 39> m_text{};
    unsigned char m_length = 0;
};

class GameBlock : public LogicBlock {
public:
    explicit GameBlock(int id, BoardView& view) : ID(id), m_view(&view) {}

    const int ID;  // from 0, in the order in which the board made its pieces; a view finds its own part by it

    // What plays when the piece is eaten. The sound and the animation have fixed names, which outlive the piece.
    PieceName EatEffectName;
    std::string_view EatAudio;
    std::string_view EatAnimationName;
    // The name of the picture that the piece shows; it flies to the head when the piece is collected.
    PieceName SpriteName;

    bool DisplayHp = false;  // the count-down of a time bomb shows
    // The next time a virus may wink, and the interval drawn last.
    double m_winkstartTime = 0;
    float m_winkDelayTime = 0;

    void Eat(float delay) override;
    void Reset() override;
    void RefreshBlockSprite() override;

    void EnableAndPlayAnim(std::string_view animName) override;
    void SetEatEffect(std::string_view effectName, std::string_view audioName, std::string_view animName) override;
    void SetDepth(int depth) override;
    void EmitAttachedParticle() override;
    void SetVisible(bool visible) override;
    void SetTransPos(float x, float y, float z) override;
    void SetTransScale(float x, float y, float z) override;
    void SetTransRotations(float x, float y, float z) override;
    void ResetMove() override;
    void StopAnim() override;

    // Pushes the picture out and lets it swing back; a locked piece stays.
    void AddImpact(float speedX, float speedY, float delay);
    // Blinks the eyes of a virus.
    void Wink();

private:
    void CountEat() const;

    BoardView* m_view;
};
