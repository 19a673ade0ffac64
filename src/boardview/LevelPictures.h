// The pictures of a running level: of what stands on its board, and of what may come onto it. They stay at hand, so
// that no piece falls in before its picture.
#pragma once

#include <vector>

#include "engine/render/Texture.h"
#include "engine/scene/Object.h"

class GameArea;
namespace engine {
class Atlas;
}

class LevelPictures {
public:
    // What stands on the cells has been drawn below that object.
    void Choose(GameArea& board, engine::Object cells);
    // Has the missing ones read.
    bool AreThere() const;

private:
    void AddPageOf(const engine::Atlas& atlas, std::string_view sprite);

    std::vector<engine::TexturePtr> m_pages;  // of atlases
};
