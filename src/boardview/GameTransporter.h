// The portals and conveyor belts of a level as they look: rings of light at both ends of a portal, and belts whose
// pieces run while they carry something.
#pragma once

#include <vector>

#include "boardview/BoardStage.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Sprite.h"

class StageData;

class GameTransporter {
public:
    explicit GameTransporter(BoardStage& stage);

    // Makes all portals and belts of the level.
    void GeneratePortalGameObject(const StageData& level);
    void Clear();
    // The belts run, but for those that are stopped, or stand still.
    void SetFramedLoop(const StageData& level, bool runs);
    // What of them belongs to a cell; for one that is lifted with all that stands on it.
    void AddPartsOf(Position cell, std::vector<engine::Object>& parts) const;

private:
    void DrawPortals(const StageData& level);
    void DrawBelt(Position cell, Position previous, Position next);
    void DrawCaps(Position cell, Position previous, Position next);

    struct BeltPiece {
        Position cell;
        engine::Ref<engine::ClipPlayer> animation;
    };

    BoardStage& m_stage;
    engine::Object m_straight, m_corner;
    std::array<engine::Object, 4> m_caps;  // by TDirection: the side of the cell that they close
    std::vector<std::pair<Position, engine::Object>> m_objects;
    std::vector<BeltPiece> m_belts;
};
