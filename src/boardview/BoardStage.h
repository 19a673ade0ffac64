// The scene objects that every level draws its board with: the panels, and the templates that are copied for each cell.
#pragma once

#include <array>
#include <string_view>

#include "engine/scene/Sprite.h"
#include "leveldata/Position.h"

constexpr float CellSize = 68;

class BoardStage {
public:
    // Makes the scene below the game area's root. Throws where a part of it is missing.
    BoardStage();
    ~BoardStage();
    BoardStage(const BoardStage&) = delete;
    BoardStage& operator=(const BoardStage&) = delete;

    // The middle of a cell, in the game area and in the world.
    static engine::Vector3 PlaceOf(Position cell);
    engine::Vector3 WorldOf(Position cell) const { return GameArea.ToWorld(PlaceOf(cell)); }

    // A shown copy of the template, beside it, at the cell.
    static engine::Object CopyTo(engine::Object original, Position cell);

    // The floors and the border are complete. They are drawn into one picture, which stands for them from then on.
    void PrepareBackground();
    void ForgetBackground();
    // Shows the picture of the level that was left in this frame, until the new one is there.
    void KeepBackground() const;
    // What trembles when the board is shaken.
    engine::Object Ground() const { return m_clipRoot ? m_zoneClip->Owner() : GameZonePanel; }

    engine::Object GameArea;
    engine::Object GameZonePanel;  // floors and border; where pictures can be taken, out of the camera's sight
    engine::Object GridPanel;      // everything on the floors
    engine::Object CapsPool;       // pieces and effects
    engine::Object GridInstance, Floor, Rope, SelectFrame, ShadowSprite, ExchangeHand, ExtraScoreMark;
    std::array<engine::Object, 16> Angles;

private:
    // The root of the level's scene, and the dust before it, which the level's background shows.
    void LoadGameArea();
    void LoadClipRoot();
    engine::Object Part(std::string_view name) const;

    engine::Object m_dust;
    engine::Object m_clipRoot;  // none where no pictures can be taken
    engine::Ref<engine::Picture> m_zoneClip;
    std::weak_ptr<engine::Texture> m_lastClip;
};
