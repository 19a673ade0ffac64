// What happens to single pieces and cells, and what the player's fingers do to them.
#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "core/GameAudio.h"
#include "leveldata/CapsConfig.h"
#include "play/GameLogic.h"

namespace {

PieceName InColor(std::string_view effect, TBlockColor color) {
    PieceName name(effect);
    if (!GameUitil::IsPlainColor(color)) return name;
    name += "-";
    return name += ToNumber(color);
}

}  // namespace

// Whatever is eaten goes, also where no clip was asked for.
void BoardScreen::EnableAndPlayAnim(GameBlock& block, std::string_view name) {
    ViewOf(block).PlayAnim(name.empty() && block.IsEating() ? "EatAnim" : name);
}

void BoardScreen::StopAnim(GameBlock& block) {
    BlockView& view = ViewOf(block);
    view.StopAnim();
    view.StraightenSprite();
}

void BoardScreen::EmitAttachedParticle(GameBlock& block) {
    if (block.special == TSpecialBlock::Bee) Effect("MilkPotDropEffect", ViewOf(block).Root.LocalPosition())->Play();
}

void BoardScreen::SetTransPos(GameBlock& block, float x, float y, float z) {
    ViewOf(block).Root.SetLocalPosition({x, y, z});
}
void BoardScreen::SetTransScale(GameBlock& block, float x, float y, float z) {
    ViewOf(block).Root.SetLocalScale({x, y, z});
}
void BoardScreen::SetTransRotations(GameBlock& block, float x, float y, float z) {
    ViewOf(block).Root.SetLocalAngles({x, y, z});
}

void BoardScreen::AddImpact(GameBlock& block, float speedX, float speedY, float delay) {
    ViewOf(block).AddImpact({speedX, speedY}, GameLogic::Singleton->Now() + delay);
}

// Its upper part still shows at the entrance while the lower one comes out of the exit.
void BoardScreen::EnterPortal(GameBlock& block) {
    BlockView& view = ViewOf(block);
    if (!view.Mirror) view.Mirror = m_stage.ShadowSprite.CloneInPlace().Get<engine::Sprite>();
    view.Mirror->SetSprite(block.SpriteName);
    view.Mirror->Owner().SetActive(true);
}

void BoardScreen::FillBottle(Position pos, int filled) {
    m_grid.FillBottle(pos, filled);
    if (m_grid.At(pos).bottleImg) PlayClip(m_grid.At(pos).bottleImg->Owner(), "BottleFill");
}

// What a piece left behind appears, after its time.
void BoardScreen::ShowGenerated(const DelyGen& generated) {
    const Position cell(generated.x, generated.y);
    const bool isPiece = generated.genSpecial != TSpecialBlock::Normal;
    const bool isBomb = GameUitil::IsBomb(generated.genSpecial);
    const std::string_view effect = isBomb                       ? CapsConfig::AddSpecialEffect
                                    : generated.genInStopDroping ? std::string_view("EatEffect")
                                                                 : std::string_view("JellyEffect");
    const std::string_view sound = isBomb ? "CreateBomb" : generated.genInStopDroping ? "" : "Jelly";
    Effect(effect, cell, generated.genTime)->SetAudio(sound).Play();
    After(generated.genTime, [this, cell, isPiece] {
        if (!isPiece) return m_grid.ProcessGridSprites(cell.x, cell.y, true);
        if (GameBlock* block = GameLogic::Singleton->m_blockArea.GetGameBlock(cell)) ViewOf(*block).Refresh(*block);
    });
}

void BoardScreen::HitBigGrid(Position origin, int, int life) {
    m_grid.ShowBigGridLife(origin, life);
    if (m_grid.At(origin).bigGrid) PlayClip(m_grid.At(origin).bigGrid, "BigGridHit");
}

void BoardScreen::AddGridFlash(Position pos, TBlockColor, float delay) {
    if (!pos.IsOnBoard()) return;
    bool& waits = m_grid.At(pos).isFlasing;
    if (!m_grid.At(pos).layer0 || waits) return;
    waits = true;
    Effect("GridAlpha", pos, delay)->Play();
    After(delay, [&waits] { waits = false; });
}

void BoardScreen::AddRainbowGridFlash(Position pos, TBlockColor color, float delay) {
    if (pos.IsOnBoard() && m_grid.At(pos).layer0) Effect(InColor("RainbowGridAlpha", color), pos, delay)->Play();
}

void BoardScreen::AddGridParticleEffect(std::string_view effectName, std::string_view audioName, Position pos,
                                        float delay, TBlockColor color) {
    // Nothing is left of a time bomb that has run out.
    if (BlockView* bomb = effectName == "TimeBombFinalExplode" ? ViewAt(pos) : nullptr) bomb->SetHidden(true);
    if (!effectName.empty()) Effect(InColor(effectName, color), pos, delay)->SetAudio(audioName).Play();
}

void BoardScreen::AddFlyParticleEffect(std::string_view effectName, Position startPos, Position endPos,
                                       float startDelay) {
    Flight(effectName, "", startPos, endPos)->Object().Dely(startDelay).Play();
}

void BoardScreen::SetHighLight(bool on, Position cell) {
    if (BlockView* view = ViewAt(cell)) view->SetHighLight(on);
}

void BoardScreen::SetHighLight(bool on, Position cell, bool lightBackground, bool lightBlock) {
    if (lightBackground) m_grid.SetHighLight(on, cell);
    BlockView* view = lightBackground || lightBlock ? ViewAt(cell) : nullptr;
    if (view == nullptr) return;
    view->SetHighLight(false);
    view->SetDepth(BlockView::NormalDepth + (on ? GridView::HighLightLift : 0));
}

void BoardScreen::SelectFrame(Position cell) {
    const engine::Object frame = m_stage.SelectFrame;
    frame.SetActive(cell.IsOnBoard());
    if (cell.IsOnBoard()) frame.SetLocalPosition(BoardStage::PlaceOf(cell));
}

void BoardScreen::PlayExchangeEffect(Position first, Position second) {
    for (const Position cell : {first, second}) Effect("ExchangeEffect", cell)->Play();
}

void BoardScreen::MarkExchange(Position cell, bool marked) {
    if (m_exchangeMark) m_exchangeMark.Destroy();
    m_exchangeMark = {};
    const BlockView* view = marked ? ViewAt(cell) : nullptr;
    if (view == nullptr) return;
    m_exchangeMark = engine::Templates::Instantiate("Effects/Swapready", view->Root);
}

void BoardScreen::ShowExchangeHand(GameBlock* carried) {
    m_carried = carried;
    m_stage.ExchangeHand.SetActive(carried != nullptr);
}

void BoardScreen::ShowHelp(std::span<const Position> cells) {
    for (const Position cell : cells) {
        BlockView* view = ViewAt(cell);
        if (view == nullptr) continue;
        GameLogic::Singleton->m_blockArea.GetGameBlock(cell)->m_dropDownStartTime = 0;
        view->PlayAnim("BlockHelp");
    }
}

void BoardScreen::ClearHelp(std::span<const Position> cells) {
    for (const Position cell : cells)
        if (BlockView* view = ViewAt(cell); view != nullptr && view->IsPlaying("BlockHelp")) {
            view->StopAnim();
            view->StraightenSprite();
        }
}
