/*
 * Builds a level's portals and belts as objects tied to cells, and afterwards only starts and
 * stops the belts' clips. Generating clears the old objects, draws the portals, then walks the
 * belt links and draws a piece for each cell with a link in and a link out, with a cap where a
 * visible run begins or ends. All objects are kept with their cell for Clear and AddPartsOf. The
 * belt pieces are listed a second time for their clips, so both lists have to be filled and
 * emptied together.
 */
#include "boardview/GameTransporter.h"

#include "board/BoardGeometry.h"
#include "engine/scene/Templates.h"
#include "leveldata/StageData.h"

namespace {

// How far from its cell's middle a portal's rings begin.
constexpr float EntranceHeight = -50, ExitHeight = 70;

bool SharesLine(Position a, Position b) {
    return a.x == b.x || a.y == b.y;
}

// The direction of a cell on the same row or column, over any distance; none for all others.
std::optional<TDirection> SideOf(Position cell, Position other) {
    if (cell == other || !SharesLine(cell, other)) return std::nullopt;
    // Rows count downwards, so from cell (2, 3) the cell (2, 1) lies up.
    if (cell.x == other.x) return other.y < cell.y ? TDirection::EDir_Up : TDirection::EDir_Down;
    return other.x < cell.x ? TDirection::EDir_Left : TDirection::EDir_Right;
}

bool IsNearBy(Position a, Position b) {
    return Position::GetSqrtDistance(a, b) == 1;
}

// The turn of a straight belt, whose picture runs to the right.
float AngleTowards(TDirection direction) {
    // The order is up, right, down, left; the caps are stored in the same one.
    constexpr float Angles[] = {90, 0, -90, 180};  // by TDirection
    return Angles[ToNumber(direction)];
}

// Four of the corners come from turning the picture, the other four from mirroring it first.
// Turned by 90 degrees, left becomes down and down becomes right, which gives the row from down to
// right.
struct Corner {
    TDirection from, to;  // the sides it comes in at and leaves by
    float angle;
    bool flipped;
};

// The picture comes from the left and turns down.
constexpr Corner Corners[] = {
    {TDirection::EDir_Left, TDirection::EDir_Down, 0, false},
    {TDirection::EDir_Right, TDirection::EDir_Down, 0, true},
    {TDirection::EDir_Down, TDirection::EDir_Right, 90, false},
    {TDirection::EDir_Down, TDirection::EDir_Left, -90, true},
    {TDirection::EDir_Up, TDirection::EDir_Left, -90, false},
    {TDirection::EDir_Up, TDirection::EDir_Right, 90, true},
    {TDirection::EDir_Left, TDirection::EDir_Up, 180, true},
    {TDirection::EDir_Right, TDirection::EDir_Up, 180, false},
};

// None where the belt goes straight on.
const Corner* CornerOf(TDirection from, TDirection to) {
    for (const Corner& corner : Corners)
        if (corner.from == from && corner.to == to) return &corner;
    return nullptr;
}

}  // namespace

GameTransporter::GameTransporter(BoardStage& stage) : m_stage(stage) {
    const engine::Object panel = stage.GridPanel;
    m_straight = panel.Find("TransporterAnim1");
    m_corner = panel.Find("TransporterAnim2");
    // DrawCaps picks from these by the number of the direction, so their order must not change.
    m_caps = {panel.Find("TransporterTop"), panel.Find("TransporterRight"), panel.Find("TransporterBottom"),
              panel.Find("TransporterLeft")};
}

void GameTransporter::Clear() {
    for (const auto& [cell, object] : m_objects) object.Destroy();
    m_objects.clear();
    m_belts.clear();
}

void GameTransporter::AddPartsOf(Position cell, std::vector<engine::Object>& parts) const {
    for (const auto& [place, object] : m_objects)
        if (place == cell) parts.push_back(object);
}

void GameTransporter::GeneratePortalGameObject(const StageData& level) {
    Clear();
    DrawPortals(level);
    for (const auto& [from, link] : level.TransporterFromMap) {
        // Links with a lower flag are no belts and get no piece here.
        if (link->flag < Portal::ConveyorBelt) continue;
        const auto* previous = level.TransporterToMap.TryGet(from);
        // A cell that no link leads into has no previous cell to draw from, so it gets neither
        // piece nor cap.
        if (previous == nullptr) continue;
        DrawBelt(link->from, (*previous)->from, link->to);
        DrawCaps(link->from, (*previous)->from, link->to);
    }
}

void GameTransporter::DrawPortals(const StageData& level) {
    const auto make = [this](const char* name, Position cell, float height) {
        const engine::Object portal = engine::Templates::Instantiate(name, m_stage.GridPanel);
        if (!portal) return;
        portal.SetLocalPosition(BoardStage::PlaceOf(cell) + engine::Vector3(0, height));
        m_objects.emplace_back(cell, portal);
    };
    for (const auto& [to, portal] : level.PortalToMap) {
        if (portal->flag != 1) continue;
        make("Effects/PortalStart", portal->from, EntranceHeight);
        make("Effects/PortalEnd", portal->to, ExitHeight);
    }
}

// Where the belt jumps, the piece points the way that its visible neighbour gives.
void GameTransporter::DrawBelt(Position cell, Position previous, Position next) {
    // Both are sides of this cell: in faces the cell before, out the cell after. A neighbour
    // further than one step away gives none, and without both there can be no corner.
    const std::optional<TDirection> in = IsNearBy(cell, previous) ? SideOf(cell, previous) : std::nullopt;
    const std::optional<TDirection> out = IsNearBy(cell, next) ? SideOf(cell, next) : std::nullopt;
    const Corner* corner = in && out ? CornerOf(*in, *out) : nullptr;

    const engine::Object piece = BoardStage::CopyTo(corner != nullptr ? m_corner : m_straight, cell);
    if (corner != nullptr) {
        piece.SetLocalAngleZ(corner->angle);
        piece.Get<engine::Sprite>()->Flipped = corner->flipped ? engine::Flip::Horizontal : engine::Flip::None;
    } else {
        // The next cell decides if it is near, then the side opposite the previous one, then the
        // line to a distant next cell, and right if there is no line. With the previous cell at
        // (1, 3), this one at (2, 3) and the next at (5, 0), in is left, so the belt points right.
        const TDirection towards = out  ? *out
                                   : in ? BoardGeometry::GetOtherDirection(*in)
                                        : SideOf(cell, next).value_or(TDirection::EDir_Right);
        piece.SetLocalAngleZ(AngleTowards(towards));
    }
    m_objects.emplace_back(cell, piece);
    m_belts.push_back({cell, piece.Get<engine::ClipPlayer>()});
}

// A cap closes the side where a visible run begins or ends. Its arrow points out, and in where the run begins.
void GameTransporter::DrawCaps(Position cell, Position previous, Position next) {
    const auto close = [&](Position neighbour, bool begins) {
        // The cap goes opposite the visible neighbour: a run that begins here and goes right is
        // closed on its left. SideOf has a value because both calls below test for a near
        // neighbour first.
        const TDirection side = BoardGeometry::GetOtherDirection(*SideOf(cell, neighbour));
        const engine::Object cap = BoardStage::CopyTo(m_caps[ToNumber(side)], cell);
        if (begins) {
            const engine::Object arrow = cap.Child("Arrow");
            arrow.SetLocalAngleZ(arrow.LocalAngles().z + 180);
        }
        m_objects.emplace_back(cell, cap);
    };
    // A cell with both neighbours near lies inside a run and stays open, and one with neither gets
    // no cap.
    if (IsNearBy(cell, next) && !IsNearBy(cell, previous)) close(next, true);
    if (IsNearBy(cell, previous) && !IsNearBy(cell, next)) close(previous, false);
}

void GameTransporter::SetFramedLoop(const StageData& level, bool runs) {
    for (const BeltPiece& belt : m_belts) {
        const auto* link = level.TransporterFromMap.TryGet(belt.cell.ToInt());
        const bool moves = runs && link != nullptr && !(*link)->bStoped;
        // Only a change reaches the clip, so a belt that runs already isn't started again when
        // this is called repeatedly.
        if (moves == belt.animation->IsPlaying()) continue;
        if (moves)
            belt.animation->Play();
        else
            belt.animation->Stop();
    }
}
