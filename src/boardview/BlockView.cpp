/*
 * Draws one piece of the board with engine widgets. Refresh brings picture, eye, countdown and
 * flash in line with a GameBlock, Update carries pushes and swelling from frame to frame, and
 * Reset clears what the last piece left so that the objects can serve again. m_isGone ties them
 * together: PlayAnim, LiftOff and Reset may set it, and StraightenSprite, which Refresh calls for
 * a marked piece that stays, clears it.
 */
#include "boardview/BlockView.h"

#include "anim/StoredItem.h"
#include "boardview/BoardStage.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Tween.h"

namespace {

// A push: how fast at most, how long it takes out and back, and when it begins.
constexpr float FastestPush = 100;
constexpr double PushTime = 0.4;
constexpr double PushDelay = 0.05;

constexpr float PressedFlash = 0.65f;
constexpr float PressedSize = 1.12f;
constexpr float SwellTime = 0.06f;

constexpr int LowCountDown = 3;

std::string_view EyeOf(TSpecialBlock special) {
    switch (special) {
        case TSpecialBlock::Virus:
            return "VirusEye";
        case TSpecialBlock::FissionVirus:
            return "FissionVirusEye";
        default:
            return "SuperVirusEye";
    }
}

bool IsDazed(const GameBlock& block) {
    // With a hitCount of 2 in the kind's rules, a specialHitCount of 1 means that one hit is taken
    // and one is left.
    return block.special == TSpecialBlock::SuperVirus && block.specialHitCount == 1;
}

// Every clip that a piece may play.
const std::vector<engine::ClipPtr>& Clips() {
    static const std::vector<engine::ClipPtr> clips = [] {
        std::vector<engine::ClipPtr> found;
        for (const std::filesystem::path& file : StoredAnimation::FilesIn("pieces"))
            if (const engine::ClipPtr clip = engine::Clip::Get("pieces/" + file.stem().string())) found.push_back(clip);
        return found;
    }();
    return clips;
}

}  // namespace

BlockView::BlockView(engine::Object blockTemplate, ColorBombs& colorBombs, int id) : m_colorBombs(colorBombs) {
    Root = blockTemplate.CloneInPlace();
    Root.SetName("Block" + std::to_string(id));
    const engine::Object block = Root.Find("Block");
    Picture = block.Get<engine::Sprite>();
    m_animation = block.Get<engine::ClipPlayer>();
    m_flash = block.Get<engine::Sprite>("AddColor");
    m_front = block.Get<engine::Sprite>("FrontImg");
    m_eye = block.Get<engine::Sprite>("Eye");
    m_eyeAnimation = block.Get<engine::ClipPlayer>("Eye");
    m_daze = block.Find("Megrim");
    m_warning = block.Find("BombWarning");
    m_countDown = block.Get<NumberDrawer>("HP");
    // The colour bomb is borrowed later and so isn't among these parts; SetDepth has to lift it on
    // its own.
    Root.GetAll(m_parts);
    // Each clip finds its objects when it is first shown.
    for (const engine::ClipPtr& clip : Clips()) {
        m_animation->Add(clip, clip->Name);
        m_animation->Sample(clip->Name, 0);
    }
    // Sampling the clips has posed the sprite, so it is set upright again at the end.
    StraightenSprite();
}

void BlockView::Refresh(const GameBlock& block) {
    const TSpecialBlock special = block.special;
    // What was hit and stays is whole again.
    if (!block.IsEating() && m_isGone) {
        StopAnim();
        StraightenSprite();
    }
    const bool isBubble = special == TSpecialBlock::ColorBubble;
    Picture->SetSprite(block.SpriteName);
    const float size = isBubble ? 38 : CellSize;
    Picture->SetSize({size, size});

    m_front->Owner().SetActive(isBubble);
    if (isBubble) {
        PieceName bubble("ColorBubble");
        m_front->SetSprite(bubble += ToNumber(block.m_color));
    }
    // A colour bomb in another state, such as Locked, shows its plain picture instead of the
    // borrowed object.
    RefreshColorBomb(special == TSpecialBlock::Rainbow && block.CurState() == BlockState::Normal);
    RefreshEye(block);
    RefreshCountDown(block);

    PieceName flash(block.SpriteName);
    m_flash->SetSprite(flash.Empty() ? flash : flash += "Additive");
    m_flash->SetSize({size, size});
}

void BlockView::RefreshColorBomb(bool shown) {
    if (shown == (m_colorBomb != nullptr)) return;
    // Borrowed parts go back at the depth they came with: if the picture lies 5 above its resting
    // depth, they go up 5 when taken and down 5 when returned.
    const int lift = Picture->Depth() - GameBlock::RestingDepth;
    if (shown) {
        m_colorBomb = m_colorBombs.Take(Picture->Owner());
        LiftColorBomb(lift);
    } else {
        LiftColorBomb(-lift);
        m_colorBombs.GiveBack(*std::exchange(m_colorBomb, nullptr));
    }
    Picture->SetEnabled(m_colorBomb == nullptr);
}

void BlockView::LiftColorBomb(int lift) {
    if (m_colorBomb == nullptr) return;
    for (const engine::Ref<engine::Sprite>& part : m_colorBomb->parts) part->SetDepth(part->Depth() + lift);
}

void BlockView::RefreshEye(const GameBlock& block) {
    const bool asleep = block.special == TSpecialBlock::FissionVirus && block.specialHitCount == 0;
    const bool hasEye = block.IsVirus() && !asleep;
    m_eye->Owner().SetActive(hasEye);
    if (!hasEye) {
        m_daze.SetActive(false);
        return;
    }
    // Who has come round looks up again.
    if (m_daze.IsActive() && !IsDazed(block)) {
        m_eyeAnimation->Stop();
        m_daze.SetActive(false);
    }
    // A wink that is running is left to finish; otherwise the open eye is put back.
    if (m_eyeAnimation->IsPlaying()) return;
    PieceName open(EyeOf(block.special));
    m_eye->SetSprite(open += 1);
}

void BlockView::RefreshCountDown(const GameBlock& block) {
    const bool isBomb = block.special == TSpecialBlock::TimeBomb;
    if (!isBomb) {
        m_countDown->Owner().SetActive(false);
        m_warning.SetActive(false);
        return;
    }
    // Without DisplayHp the number is set but stays hidden until ShowCountDown.
    if (block.DisplayHp) m_countDown->Owner().SetActive(true);
    m_countDown->SetNumberRapid(block.TimeBombCountDown);
    const bool isLow = block.TimeBombCountDown <= LowCountDown;
    m_warning.SetActive(isLow);
    if (!isLow) return;
    m_warning.Get<engine::TweenScale>()->Restart();
    m_warning.Get<engine::TweenAlpha>()->Restart();
}

void BlockView::ShowCountDown(const GameBlock& block) {
    if (!block.DisplayHp) m_countDown->Owner().SetActive(true);
}

void BlockView::TakeAlong(EffectBase& effect) {
    effect.SetTarget(Root, false);
    // Held weakly, so an effect that ended on its own is not kept alive; Reset stops one that is
    // still there.
    m_companion = effect.weak_from_this();
}

void BlockView::Reset() {
    ++Use;
    if (const auto companion = m_companion.lock()) companion->Stop();
    m_companion.reset();
    const bool wasCarried = m_carriedFrom.IsAvailable();
    m_carriedFrom.MakeItUnAvailable();
    m_eyeAnimation->Stop();
    m_eye->Owner().SetActive(false);
    m_daze.SetActive(false);
    m_front->Owner().SetActive(false);
    m_countDown->Owner().SetActive(false);
    m_warning.SetActive(false);
    RefreshColorBomb(false);

    m_impactStart = 0;
    m_impactMove = m_impactSpeed = {};
    m_isPressed = m_isLifted = false;
    m_swelling = 0;
    SetScale({1, 1, 1});
    StopAnim();
    StraightenSprite();
    ShowWhole();
    SetFlash(0);
    SetDepth(GameBlock::RestingDepth);
    // A belt still carries a piece that was eaten on it over the board. Its next use shows it again.
    if (wasCarried) SetHidden(true);
    // Set last, because StraightenSprite above clears it. The next Refresh of a piece that isn't
    // being eaten then straightens the picture.
    m_isGone = wasCarried;
}

void BlockView::StraightenSprite() {
    m_isGone = false;
    if (m_standIn) m_standIn->HideBlock();
    m_standIn = nullptr;
    const engine::Object sprite = Picture->Owner();
    sprite.SetActive(true);
    sprite.SetLocalPosition({});
    sprite.SetLocalAngles({});
    sprite.SetLocalScale(1);
    Picture->SetColor({});
}

void BlockView::PlayAnim(std::string_view name) {
    StraightenSprite();
    m_isLifted = false;
    // Set after StraightenSprite, which clears it. From this mark Refresh knows that a piece which
    // stays has to be made whole.
    m_isGone = name == "EatAnim" || name == "BubbleEat" || name == "VirusCome";
    if (!name.empty() && !HasAnim(name)) engine::Log::Missing("pieces have no clip " + std::string(name));
    m_animation->Play(name);
}

void BlockView::LiftOff() {
    // StraightenSprite switches the sprite on and clears m_isGone, so hiding and marking come
    // after it.
    StopAnim();
    StraightenSprite();
    SetHidden(true);
    m_isLifted = m_isGone = true;
}

void BlockView::AddImpact(engine::Vector2 speed, double start) {
    // Pushes add up and keep their direction when capped: (80, 0) and (0, 80) make a length of
    // 113, which is cut to about (71, 71). The time then starts anew from rest.
    m_impactSpeed += speed;
    if (const float length = m_impactSpeed.Length(); length > FastestPush)
        m_impactSpeed = m_impactSpeed * (FastestPush / length);
    m_impactStart = start + PushDelay;
    m_impactMove = {};
}

void BlockView::Wink(const GameBlock& block) {
    if (!block.IsVirus() || m_eyeAnimation->IsPlaying()) return;
    const bool isDazed = IsDazed(block);
    m_eyeAnimation->Play(isDazed ? "SuperVirusMegrimEye" : EyeOf(block.special));
    m_daze.SetActive(isDazed);
}

// The push slows down evenly, so that the piece is back after its time.
void BlockView::Update(double now) {
    Swell();
    if (m_impactStart == 0 || now <= m_impactStart) return;
    const float t = static_cast<float>(now - m_impactStart);
    if (t > PushTime) {
        m_impactStart = 0;
        m_impactMove = m_impactSpeed = {};
        return;
    }
    // At 0.2 of the 0.4 seconds the factor is 0.2 - 0.1 = 0.1, the farthest point; at 0.4 it is 0
    // again.
    m_impactMove = m_impactSpeed * (t - t * t / static_cast<float>(PushTime));
}

bool BlockView::IsCarried(const GameBlock& block) {
    // The mark is dropped for good once the piece has left the cell or falls; coming back to the
    // cell doesn't restore it.
    if (m_carriedFrom != block.Cell() || block.IsDroping()) m_carriedFrom.MakeItUnAvailable();
    return m_carriedFrom.IsAvailable();
}

void BlockView::Clip(float fillAmount, float scaleX) {
    Picture->Type = engine::FillType::Filled;
    Picture->FillAmount = fillAmount;
    Picture->Owner().SetLocalScaleX(scaleX);
}

void BlockView::ShowWhole() {
    if (Mirror) Mirror->Owner().SetActive(false);
    // An unclipped picture is left alone, so that a scale set by an animation isn't overwritten.
    if (Picture->Type == engine::FillType::Simple) return;
    Picture->Type = engine::FillType::Simple;
    Picture->FillAmount = 1;
    Picture->Owner().SetLocalScaleX(1);
}

void BlockView::SetFlash(float alpha) {
    m_flash->Owner().SetActive(alpha > 0);
    if (alpha > 0) m_flash->SetAlpha(alpha);
}

void BlockView::SetPressed(bool pressed) {
    m_isPressed = pressed;
    SetFlash(pressed ? PressedFlash : 0);
}

void BlockView::Swell() {
    const float whole = m_isPressed ? 1 : 0;
    // The exact comparison works because min and max end on exactly 0 or 1. A frame of 0.015
    // seconds makes a step of 0.25, so a press takes about four frames to swell.
    if (m_swelling == whole) return;
    const float step = static_cast<float>(engine::Time::FrameTime()) / SwellTime;
    m_swelling = m_isPressed ? std::min(m_swelling + step, whole) : std::max(m_swelling - step, whole);
    ApplyScale();
}

void BlockView::SetScale(const engine::Vector3& scale) {
    m_scale = scale;
    ApplyScale();
}

void BlockView::ApplyScale() const {
    // Swelling multiplies the scale and leaves m_scale as it was: halfway the factor is 1 + 0.12 *
    // 0.5 = 1.06.
    Root.SetLocalScale(m_scale * (1 + (PressedSize - 1) * m_swelling));
}

// What lies on the picture keeps its distance.
void BlockView::SetDepth(int depth) {
    // Worked out before the loop, since the picture's own depth changes in it.
    const int change = depth - Picture->Depth();
    if (change == 0) return;
    for (const engine::Ref<engine::Widget>& part : m_parts) part->SetDepth(part->Depth() + change);
    LiftColorBomb(change);
}

const char* BlockView::FaultOf(const GameBlock& block, const engine::Vector3& place) const {
    // The fastest push goes 100 * 0.1 = 10 at most, so 11 leaves room for it.
    constexpr float Swing = 11;  // it may still come back from a push
    constexpr float SizeChange = 0.4f;
    const engine::Object picture = Picture->Owner();
    if (!picture.IsActiveInHierarchy() || picture.FinalAlpha() < 0.99f) return "can't be seen";
    if (Picture->SpriteName() != std::string_view(block.SpriteName)) return "shows another one";
    // Refresh gives the borrowed object back in any state but Normal, so one found here means the
    // view is behind its piece.
    if (m_colorBomb != nullptr && block.CurState() == BlockState::Locked) return "lies over what holds it";
    if ((Root.LocalPosition() - place).Length() > Swing) return "stands elsewhere";
    const engine::Vector3 scale = picture.LocalScale().Scaled(m_scale);
    // The changes of width and height are added: 1.1 and 1.2 make 0.3 and pass, 1.3 and 1.2 make
    // 0.5 and don't.
    return std::abs(scale.x - 1) + std::abs(scale.y - 1) > SizeChange ? "has lost its size" : nullptr;
}
