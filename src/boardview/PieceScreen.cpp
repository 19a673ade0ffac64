// What happens to single pieces and cells, and what the player's fingers do to them.
#include "board/GameUitil.h"
#include "boardview/BoardScreen.h"
#include "play/GameLogic.h"

void BoardScreen::StopAnim(GameBlock& block) {
    BlockView& view = ViewOf(block);
    view.StopAnim();
    view.StraightenSprite();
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

// --- Cells -----------------------------------------------------------------------------------------------------------

void BoardScreen::ProcessGridSprites(int x, int y, bool show) {
    m_grid.ProcessGridSprites(x, y, show);
}

void BoardScreen::HitBigGrid(Position origin, int, int life) {
    m_grid.ShowBigGridLife(origin, life);
}

void BoardScreen::AddGridFlash(Position pos, TBlockColor, float delay) {
    if (!pos.IsOnBoard()) return;
    bool& waits = m_grid.At(pos).isFlasing;
    if (!m_grid.At(pos).layer0 || waits) return;
    waits = true;
    m_effects.Play({.name = "GridAlpha", .from = BoardStage::PlaceOf(pos), .delay = delay},
                   [&waits](BoardEffect&) { waits = false; });
}

void BoardScreen::AddRainbowGridFlash(Position pos, TBlockColor color, float delay) {
    if (!pos.IsOnBoard() || !m_grid.At(pos).layer0) return;
    PieceName name("RainbowGridAlpha");
    if (GameUitil::IsPlainColor(color)) {
        name += "-";
        name += ToNumber(color);
    }
    m_effects.Play({.name = name, .from = BoardStage::PlaceOf(pos), .delay = delay});
}

void BoardScreen::AddGridParticleEffect(std::string_view effectName, std::string_view audioName, Position pos,
                                        float delay, TBlockColor color) {
    if (effectName.empty()) return;
    PieceName name(effectName);
    if (color != TBlockColor::None) {
        name += "-";
        name += ToNumber(color);
    }
    m_effects.Play({.name = name, .from = BoardStage::PlaceOf(pos), .sound = audioName, .delay = delay});
}

void BoardScreen::AddFlyParticleEffect(std::string_view effectName, Position startPos, Position endPos,
                                       float startDelay) {
    m_effects.Play({.name = effectName,
                    .from = BoardStage::PlaceOf(startPos),
                    .to = BoardStage::PlaceOf(endPos),
                    .delay = startDelay});
}

// --- Touches ---------------------------------------------------------------------------------------------------------

void BoardScreen::SetHighLight(bool on, Position cell) {
    if (BlockView* view = ViewAt(cell)) view->SetHighLight(on);
}

void BoardScreen::SelectFrame(Position cell) {
    const engine::Object frame = m_stage.SelectFrame;
    frame.SetActive(cell.IsOnBoard());
    if (cell.IsOnBoard()) frame.SetLocalPosition(BoardStage::PlaceOf(cell));
}

void BoardScreen::PlayExchangeEffect(Position first, Position second) {
    m_effects.Play({.name = "ExchangeEffect", .from = BoardStage::PlaceOf(first)});
    m_effects.Play({.name = "ExchangeEffect", .from = BoardStage::PlaceOf(second)});
}
