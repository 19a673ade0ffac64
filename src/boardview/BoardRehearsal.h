// The board of a game that nobody watches: everything on it moves as on the screen and can be examined, but nothing is
// drawn. It has a scene of its own, and fails where a cell at rest still shows what was there before. For tests and for
// the terminal.
#pragma once

#include <filesystem>

#include "anim/EffectManager.h"
#include "boardview/BoardScreen.h"

// The scene that a board stands in, without a sound. There is one scene at a time.
class BoardScene {
public:
    // The folders of assets and of the built atlases.
    BoardScene(const std::filesystem::path& assets, const std::filesystem::path& atlases);
    ~BoardScene();
    BoardScene(const BoardScene&) = delete;

    // Moves everything on by the frame that has begun.
    void Update();

private:
    EffectManager m_effects;
};

class BoardRehearsal : private BoardScene, public BoardScreen {
public:
    using BoardScene::BoardScene;

    // The last thing that a level does in a frame.
    void DrawGraphics() override;

private:
    void CheckCells();

    double m_restTime = 0;
};
