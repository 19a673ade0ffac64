/*
 * Connects the logic of a game piece to its picture and to the counts of the level. Eat, Reset and
 * RefreshBlockSprite run the LogicBlock step first and then add the host's counters or the view's
 * update. Effect, animation and sound names are stored on the piece by SetEatEffect, while
 * movement, depth and visibility are passed straight to the view. PieceName builds the names in a
 * fixed buffer.
 */
#include "board/GameBlock.h"

#include <algorithm>
#include <charconv>

#include "board/BoardView.h"
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/TitleTraits.h"
#include "leveldata/CapsConfig.h"

// The length is checked before anything is copied, so a name that would overflow throws and keeps
// its old text.
PieceName& PieceName::operator+=(std::string_view text) {
    if (m_length + text.size() > m_text.size()) throw engine::Error("name too long: " + std::string(text));
    text.copy(m_text.data() + m_length, text.size());
    m_length += static_cast<unsigned char>(text.size());
    return *this;
}

PieceName& PieceName::operator+=(int number) {
    // The longest int, -2147483648, takes 11 characters.
    char digits[12];
    const auto end = std::to_chars(digits, digits + sizeof digits, number).ptr;
    return *this += std::string_view(digits, static_cast<size_t>(end - digits));
}

void GameBlock::Eat(float delay) {
    // Read before the base call, which can change the state. A piece told to eat twice is thus
    // counted once.
    const bool wasEaten = IsEating();
    LogicBlock::Eat(delay);
    if (!wasEaten) CountEat();
}

// Reports two separate counts: the colour of the piece and its special kind. One piece can add to
// both, such as a red Bomb.
void GameBlock::CountEat() const {
    struct Count {
        TSpecialBlock special;
        TBlockColor kind;
    };
    static constexpr Count Counts[] = {
        {TSpecialBlock::EatLineDir0, TBlockColor::LineBomb},
        {TSpecialBlock::EatLineDir1, TBlockColor::LineBomb},
        {TSpecialBlock::XBomb, TBlockColor::XBomb},
        {TSpecialBlock::Bomb, TBlockColor::Bomb},
        {TSpecialBlock::Rainbow, TBlockColor::ColorBomb},
        {TSpecialBlock::WenXiang, TBlockColor::WenXiang},
        {TSpecialBlock::TimeBomb, TBlockColor::TimeBomb},
        {TSpecialBlock::Virus, TBlockColor::Virus},
        {TSpecialBlock::FissionVirus, TBlockColor::FissionVirus},
        {TSpecialBlock::SuperVirus, TBlockColor::SuperVirus},
        {TSpecialBlock::Syrup, TBlockColor::Syrup},
        {TSpecialBlock::Nut, TBlockColor::Nut1},
        {TSpecialBlock::PaintBucket, TBlockColor::PaintBucket},
    };

    BoardHost& host = m_myArea->Host();
    const TGameFlow flow = host.m_gameFlow;
    // Colours are still counted while the leftover specials and steps are being paid out, but no
    // longer once the flow is at its end.
    if (flow != TGameFlow::EGameState_End && m_color != TBlockColor::None) host.AddEatBlock(m_color, 1);
    // During those two payout phases the special kinds and the statistics below are not counted.
    if (flow == TGameFlow::EGameState_EndEatingSpecial || flow == TGameFlow::EGameState_EndStepRewarding) return;
    for (const Count& count : Counts)
        if (count.special == special) host.AddEatBlock(count.kind, 1);
    if (special == TSpecialBlock::Rainbow) ++host.m_eatColorBombCount;
    // Counts the time bombs that were eaten with 1 left on the countdown.
    if (special == TSpecialBlock::TimeBomb && TimeBombCountDown == 1) ++host.m_eatOneStepTimeBomb;
}

void GameBlock::Reset() {
    LogicBlock::Reset();
    eatLinePos = Position::UnAvailablePos;
    DisplayHp = false;
    m_winkstartTime = 0;
    m_view->ResetBlock(*this);
}

void GameBlock::RefreshBlockSprite() {
    LogicBlock::RefreshBlockSprite();
    // The name must be worked out before the view refreshes, since it depends on the piece's
    // current state.
    SpriteName = GameUitil::GetSpriteName(*this);
    m_view->RefreshBlockSprite(*this);
}

// Chooses between the bare effect name and one for the colour. A coloured effect on a piece whose
// colour number is 3 gets "-3" added; a piece without a colour, or a title with one effect for
// all, keeps the bare name.
void GameBlock::SetEatEffect(std::string_view effectName, std::string_view audioName, std::string_view animName) {
    // These effects exist in each colour, or there is one for all.
    const bool oneForAll = TitleTraits::Current().HasOneEatEffect;
    const bool oneForAllAtTheEnd = effectName == CapsConfig::EatEffect || effectName == CapsConfig::BombEffect ||
                                   effectName == CapsConfig::LineXBombEffect;
    const bool coloured = oneForAllAtTheEnd || effectName == CapsConfig::LineDir0BombEffect ||
                          effectName == CapsConfig::LineDir1BombEffect;
    if (!oneForAll && coloured && m_color != TBlockColor::None) {
        // At the end of the game the three general effects share one colourful version, while the
        // line effects keep their colour.
        if (oneForAllAtTheEnd && m_myArea->Host().m_gameFlow == TGameFlow::EGameState_End) {
            EatEffectName = "EatEffect-Colorful";
        } else {
            EatEffectName = effectName;
            EatEffectName += "-";
            EatEffectName += ToNumber(m_color);
        }
    } else {
        EatEffectName = effectName;
    }
    EatAnimationName = animName;
    EatAudio = audioName;
}

void GameBlock::EnableAndPlayAnim(std::string_view animName) {
    m_view->EnableAndPlayAnim(*this, animName);
}
void GameBlock::SetDepth(int depth) {
    m_view->SetDepth(*this, depth);
}
void GameBlock::EmitAttachedParticle() {
    m_view->EmitAttachedParticle(*this);
}
void GameBlock::SetVisible(bool visible) {
    m_view->SetVisible(*this, visible);
}
void GameBlock::SetTransPos(float px, float py, float pz) {
    m_view->SetTransPos(*this, px, py, pz);
}
void GameBlock::SetTransScale(float sx, float sy, float sz) {
    m_view->SetTransScale(*this, sx, sy, sz);
}
void GameBlock::SetTransRotations(float rx, float ry, float rz) {
    m_view->SetTransRotations(*this, rx, ry, rz);
}
// Clears only the stored offset; the view is not told.
void GameBlock::ResetMove() {
    x_move = y_move = 0;
}
void GameBlock::StopAnim() {
    m_view->StopAnim(*this);
}

void GameBlock::AddImpact(float speedX, float speedY, float delay) {
    // A locked piece is not pushed by a blast beside it.
    if (CurState() != BlockState::Locked) m_view->AddImpact(*this, speedX, speedY, delay);
}

void GameBlock::Wink() {
    // Ignored for pieces that are not a virus, so callers need not check the kind.
    if (IsVirus()) m_view->Wink(*this);
}
