// Finds which parts of the screen differ from the frame before. Only they are drawn again, and the rest of the picture
// stays: while a player thinks, that is nearly all of it.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/render/CameraView.h"
#include "engine/render/DrawList.h"

namespace engine {

class ScreenChanges {
public:
    // A new frame begins. One of another size is new everywhere.
    void Begin(int width, int height);
    // What the next camera draws; its list must be finished, and stay as it is until the frame is drawn. Its textures
    // learn which of them are seen.
    void Add(const CameraView& view, const DrawList& list);
    // Finds what has to be drawn again: areas that don't overlap. Where most has changed, that is one, the screen.
    void Find();
    const std::vector<PixelArea>& Areas() const { return m_areas; }
    // Whatever is found next is all of the screen.
    void Forget() { m_isAllNew = true; }

    // Triangles that follow each other in an area with one texture.
    struct Piece {
        PixelArea area;
        const Texture* texture;
        uint32_t firstIndex, indexCount;
    };
    // What a camera draws in the areas found, with what hangs over their edges. The cameras count in the order in which
    // they were added. Both hold until the next call.
    const std::vector<Piece>& Cut(size_t camera);
    const std::vector<uint32_t>& Indices() const { return m_indices; }
    // How many pixels were cut out since Begin, each counted as often as something is painted over it.
    double PixelCount() const { return m_pixelCount; }

private:
    // A quad or a mesh.
    struct Patch {
        uint64_t order;    // its place among the others
        uint64_t content;  // a digest of what its pixels are made of
        const Texture* texture;
        uint32_t firstIndex, indexCount;
        float left = 1e9f, right = -1e9f, bottom = 1e9f, top = -1e9f;

        void Include(Vector2 pixel) {
            left = std::min(left, pixel.x);
            right = std::max(right, pixel.x);
            bottom = std::min(bottom, pixel.y);
            top = std::max(top, pixel.y);
        }
    };
    struct Shown {
        CameraView view;
        const DrawList* list = nullptr;
        std::vector<Patch> patches;  // in the order of drawing
    };

    // Notes that a texture is on the screen, or so close to it that it may come in soon.
    void NoteSeen(const Patch& patch) const;
    static uint64_t DigestOf(const DrawList& list, const DrawList::Run& run, std::span<const Vertex> vertices);
    void Compare(const Shown& before, const Shown& now);
    void Mark(const Patch& patch);
    void JoinTiles();

    int m_width = 0, m_height = 0, m_tileSize = 1, m_columns = 0, m_rows = 0;
    std::vector<Shown> m_now, m_before;  // longer than what is in use, to keep their memory
    size_t m_nowCount = 0, m_beforeCount = 0;
    std::vector<bool> m_isChanged;  // tile by tile, row by row
    std::vector<PixelArea> m_areas;
    bool m_isAllNew = true;
    double m_pixelCount = 0;
    std::vector<uint32_t> m_indices;
    std::vector<Piece> m_pieces;
};

}  // namespace engine
