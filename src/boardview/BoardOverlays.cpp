/*
 * Draws labels and small pictures over the board through UIDrawer, each under a text id. Draw
 * leaves early when no switch is on or there is no drawer; otherwise coordinates come first, then
 * the editor's hints, then births and portals. What is shown comes from the level data and block
 * area of GameLogic, and a cell's position is turned into whole pixels before an offset is added.
 * The two template numbers are fetched on first use and kept for later frames.
 */
#include "boardview/BoardOverlays.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "engine/scene/Templates.h"
#include "play/GameLogic.h"
#include "ui/UIDrawer.h"

namespace {

constexpr int DrawerDepth = 5;
constexpr int FontSize = 20;
constexpr int BirthSize = 20;
constexpr int BirthsOnTop = 4;  // the others stand down the left side

int PixelX(Position cell) {
    return static_cast<int>(BoardGeometry::GetXPos(cell));
}
int PixelY(Position cell) {
    return static_cast<int>(BoardGeometry::GetYPos(cell));
}

// Serves as label and as id: cell (3, 4) gives "3, 4", or "3,4" with the short comma.
std::string TextOf(Position cell, const char* comma = ", ") {
    return std::to_string(cell.x) + comma + std::to_string(cell.y);
}

// x and y are from the cell's middle, y downwards.
void Text(const std::string& id, const std::string& text, Position cell, int x, int y) {
    UIDrawer::Singleton->DrawText(id, PixelX(cell) + x, PixelY(cell) + y, text, {}, FontSize);
}

}  // namespace

void BoardOverlays::Draw() {
    // The hints also appear outside the editor's mode as long as their first line has text.
    const bool hasHint = GlobalVars::EditStageMode || !EditStageModeStr.empty();
    const bool wanted = ShowXYInfo || ShowFlagInfo || hasHint;
    if (!wanted || UIDrawer::Singleton == nullptr) return;
    DrawCoordinates();
    if (hasHint) DrawEditorHints();
    if (GlobalVars::EditStageMode) {
        for (const Position cell : BoardGeometry::UsedCells()) DrawBirths(cell);
        DrawPortals();
    }
    UIDrawer::Singleton->CurDepth = DrawerDepth;
}

void BoardOverlays::DrawCoordinates() {
    const GameLogic& logic = *GameLogic::Singleton;
    for (const Position cell : BoardGeometry::UsedCells()) {
        if (logic.PlayingStageData.GridData[cell.x][cell.y] == 0) continue;
        const bool hatches = logic.PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::FishBirth);
        // Hit points win over coordinates in a nest's cell. Both use the same id and place, so a
        // cell has one label or none.
        if (ShowFlagInfo && hatches)
            Text(TextOf(cell), "hp:" + std::to_string(logic.m_blockArea.Grid(cell).hp), cell, -15, -10);
        else if (ShowXYInfo)
            Text(TextOf(cell), TextOf(cell), cell, -15, -10);
    }
}

void BoardOverlays::DrawBirths(Position cell) {
    const StageData& level = GameLogic::Singleton->PlayingStageData;
    const size_t key = static_cast<size_t>(cell.ToInt());
    // The size is checked before the entry is read, since the list may be shorter than the board;
    // an empty entry means no births of its own.
    if (level.GridData[cell.x][cell.y] == 0 || key >= level.ExtendBirths.size() || !level.ExtendBirths[key]) return;
    if (m_pieceTemplate < 0)
        m_pieceTemplate = UIDrawer::Singleton->AddPrefab(engine::Templates::Get("StartObjects/OverlaySprite"));
    int i = 0;
    for (const TSpecialBlock kind : *level.ExtendBirths[key]) {
        // Births 0 to 3 stand at x -34, -14, 6 and 26 in the top row. Number 4 would be at 46, and
        // taking off 60 puts it at y -14, one picture below the row's left end.
        const int along = BirthSize * i - 34;
        const bool isOnTop = i < BirthsOnTop;
        // The running number keeps ids apart when a kind occurs twice in a cell. It is raised
        // here, so the place has to be worked out before.
        const std::string id =
            "InviPortalStart" + std::to_string(key) + "_" + std::to_string(i++) + "_" + std::string(NameOf(kind));
        UIDrawer::Singleton->DrawSprite(
            id, PixelX(cell) + (isOnTop ? along : -34), PixelY(cell) + (isOnTop ? -34 : along - 60),
            std::string(kind == TSpecialBlock::Normal ? "Item1" : GameUitil::GetSpecialImgStr(kind)), m_pieceTemplate,
            BirthSize, BirthSize, {});
    }
}

// Both lines begin at their place.
void BoardOverlays::DrawEditorHints() {
    if (m_hintTemplate < 0)
        m_hintTemplate = UIDrawer::Singleton->AddPrefab(engine::Templates::Get("StartObjects/OverlayHint"));
    UIDrawer::Singleton->DrawText("EditModeStr", 100, 50, EditStageModeStr, m_hintTemplate, {}, FontSize);
    UIDrawer::Singleton->DrawText("EditModeStr1", 100, 100, EditGridModeStr, m_hintTemplate, {}, FontSize);
}

void BoardOverlays::DrawPortals() {
    for (const auto& [key, portal] : GameLogic::Singleton->PlayingStageData.PortalToMap) {
        Text(TextOf(portal->from), TextOf(portal->from), portal->from, -15, -10);
        Text(TextOf(portal->to), TextOf(portal->to), portal->to, -15, -10);
        // Each end names the other: for a portal from (2, 3) to (5, 6) the entrance shows "5,6"
        // below its middle and the exit "2,3" above.
        Text("InviPortalStart" + std::to_string(key), TextOf(portal->to, ","), portal->from, -10, 40);
        Text("InviPortalStart" + std::to_string(portal->from.ToInt()), TextOf(portal->from, ","), portal->to, -10, -60);
    }
}
