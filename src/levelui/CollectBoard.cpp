/*
 * Keeps up to four collect targets on screen in step with the pieces that have flown in. What is
 * still missing is the level's wanted count less the arrivals counted here, so the numbers follow
 * what the player sees land. A new level needs Reset and then Show, which places the used targets.
 * After that Collect takes one arrival at a time and ends a target with its tick. Where the board
 * swings, an arrival also pushes it, and Swing turns that push into movement frame by frame.
 */
#include "levelui/CollectBoard.h"

#include "anim/AgileManager.h"
#include "anim/EffectManager.h"
#include "anim/ParticleEffect.h"
#include "board/GameBlock.h"
#include "board/GameUitil.h"
#include "core/GameObjectPool.h"
#include "core/GlobalVars.h"
#include "engine/base/Time.h"
#include "leveldata/StageData.h"
#include "levelui/TargetPlaces.h"

namespace {

bool IsNut(const engine::Sprite& icon) {
    return icon.SpriteName() == "Item8Inbottle" || icon.SpriteName() == "Item9Inbottle";
}

}  // namespace

CollectBoard::CollectBoard(engine::Object head, Ways ways) : m_ways(ways), m_collectBoard(head.Find("CollectBoard")) {
    for (int i = 0; i < 4; ++i) {
        const std::string name = "Collect" + std::to_string(i);
        const auto count = head.Get<NumberDrawer>(name + "Num");
        // The flash hangs under the count's object, so it is hidden together with an unused
        // target. Scale and angles are set again after the change of parent, so that it lies
        // straight and at full size there.
        const engine::Object feedback = GameObjectPool::Instance().InstantiateResource(
            "Effects/CollectIcon", GameObjectPool::CacheLevel::NoRelease);
        feedback.SetParent(count->Owner());
        feedback.SetLocalScale(1);
        feedback.SetLocalAngles({});
        m_slots[i] = {count, head.Get<engine::Sprite>(name), head.Find(name + "State"), feedback};
    }
}

// There is no level while the window is only looked at.
int CollectBoard::Wanted(int slot) {
    return GlobalVars::CurStageData ? GlobalVars::CurStageData->CollectCount[slot] : 0;
}

void CollectBoard::Reset() {
    m_collectCountToShow.fill(0);
    for (const Slot& slot : m_slots) slot.feedback.SetActive(false);
}

void CollectBoard::Show(bool isIntro) {
    m_collectBoard.SetActive(true);
    std::array<engine::Object, 4> counters;
    int used = 0;
    for (int i = 0; i < 4; ++i) {
        const Slot& slot = m_slots[i];
        counters[i] = slot.count->Owner();
        counters[i].SetLocalScale(1);
        // A slot without a wanted count keeps its old picture and isn't counted, but its counter
        // still goes to the layout with the others.
        if (Wanted(i) < 1) continue;
        slot.icon->SetSprite(GameUitil::CollectColorToIcon(GlobalVars::CurStageData->CollectColors[i], false));
        ++used;
    }
    TargetPlaces::Apply(m_collectBoard, counters, used);
    RefreshTarget();
    // The counters are switched on last, when pictures, places and numbers are right. During the
    // intro they stay off.
    for (int i = 0; i < 4; ++i) counters[i].SetActive(!isIntro && Wanted(i) > 0);
}

void CollectBoard::RefreshTarget() {
    for (int i = 0; i < 4; ++i) {
        const Slot& slot = m_slots[i];
        // With 12 wanted and 12 arrived this is 0: the number goes and the tick comes. An unused
        // slot has 0 left too, which is why the tick also asks for a wanted count above 0.
        const int left = Wanted(i) - m_collectCountToShow[i];
        if (left > 0)
            slot.count->SetNumberRapid(left);
        else
            slot.count->SetEnable(false);
        slot.state.SetActive(Wanted(i) > 0 && left <= 0);
    }
}

void CollectBoard::ShowTarget(int slot) const {
    AgileManager::Mode2(m_ways.Appears, m_slots[slot].count->Owner())->Play();
}

void CollectBoard::Collect(int slot) {
    // Surplus pieces are allowed. With 3 wanted, the third gives 0 and finishes the target, and a
    // fourth gives -1, which changes neither number nor tick but still pushes the bottle.
    const int left = Wanted(slot) - ++m_collectCountToShow[slot];
    const Slot& target = m_slots[slot];
    if (IsNut(*target.icon) && (left == 0 || m_ways.GlowsWithEachNut))
        EffectManager::Instance->GetEffect<ParticleEffect>("Glow")->SetTarget(target.icon->Owner(), false).Play();
    if (left > 0) {
        target.count->SetNumberRapid(left);
        PlayCollectAnim(target);
    } else if (left == 0) {
        Finish(target);
    }
    constexpr float Impact = 10;
    AddBottleImpact(Impact);
}

void CollectBoard::PlayCollectAnim(const Slot& slot) const {
    slot.feedback.SetPosition(slot.icon->Owner().Position());
    PieceName flash(slot.icon->SpriteName());
    slot.feedback.Get<engine::Sprite>("Icon")->SetSprite(flash);
    // The name is extended in place, so the plain picture has to be set before this line.
    slot.feedback.Get<engine::Sprite>("AddColor")->SetSprite(flash += "Additive");
    slot.feedback.SetActive(true);
    slot.feedback.Get<engine::ClipPlayer>("Ani")->Play();
}

// The picture jumps; then the tick is stamped on it.
void CollectBoard::Finish(const Slot& slot) const {
    slot.feedback.SetActive(false);
    slot.count->SetEnable(false);
    slot.icon->Owner().SetLocalScale(1);
    AgileManager::Mode2("CollectFinishedTarget", slot.icon->Owner())
        ->OnAllComplete([tick = slot.state] { AgileManager::Mode2("CollectFinished", tick)->Play(); })
        .Play();
}

void CollectBoard::AddBottleImpact(float impact) {
    constexpr float Rest = 0.1f, Fastest = 40;
    if (!m_ways.Swings) return;
    // A push adds to a swing that already goes the positive way, and otherwise goes the negative
    // way. From rest, 10 gives -10; from 5 it gives 15; from 35 it would give 45 and is held at
    // 40.
    m_bottleRotSpeed += m_bottleRotSpeed > Rest ? impact : -impact;
    m_bottleRotSpeed = std::clamp(m_bottleRotSpeed, -Fastest, Fastest);
}

// A hanging bottle: what pulls it back grows with the angle, and it comes to rest by itself.
void CollectBoard::Swing() {
    constexpr float Pull = 20, Drag = 1.5f, Slow = 0.1f, Still = 0.01f, Upright = 0.2f;
    if (!m_ways.Swings) return;
    m_collectBoard.SetLocalAngleZ(m_bottleRotZ);
    const float seconds = engine::Time::FrameTime();
    // The angle moves first and the pull then uses the new angle, which keeps the swing from
    // building up. At speed -10 and a frame of 0.02 s the angle becomes -0.2, the pull brings the
    // speed to -9.92 and the drag to about -9.62.
    m_bottleRotZ += m_bottleRotSpeed * seconds;
    m_bottleRotSpeed -= m_bottleRotZ * Pull * seconds;
    m_bottleRotSpeed *= 1 - Drag * seconds;
    if (m_bottleRotSpeed > Still && m_bottleRotSpeed < Slow && std::abs(m_bottleRotZ) < Upright) m_bottleRotSpeed = 0;
}

void CollectBoard::SetHighLight(bool bHighLight) {
    constexpr int AboveMask = 300;
    // The depth is shifted relative to what it was, so a repeated call must do nothing, or the
    // panel would climb by 300 again and not come back to its old depth.
    if (std::exchange(m_isHighLit, bHighLight) == bHighLight) return;
    const auto panel = m_collectBoard.Get<engine::Panel>();
    panel->SetDepth(panel->Depth() + (bHighLight ? AboveMask : -AboveMask));
}
