// What developers and the level editor see on the board: coordinates, hit points, portal links and births. The labels
// live for as long as their switch is on.
#pragma once

#include <string_view>
#include <vector>

#include "boardview/BoardStage.h"

class BoardOverlays {
public:
    explicit BoardOverlays(BoardStage& stage) : m_stage(stage) {}

    // Once a frame.
    void Draw();

private:
    void DrawCoordinates();
    void DrawBirths(Position cell);
    void DrawEditorLabels();
    // Both take the next free object of this frame. Places are from the cell's middle, y downward.
    void Text(std::string_view text, Position cell, float x, float y);
    void Picture(std::string_view sprite, Position cell, float x, float y);
    engine::Object Next(std::vector<engine::Object>& objects, size_t& used, const char* name);

    BoardStage& m_stage;
    std::vector<engine::Object> m_labels, m_pictures;
    size_t m_usedLabels = 0, m_usedPictures = 0;
};
