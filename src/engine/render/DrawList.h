// What one camera draws in one frame. Widgets write their vertices into it, once and in any order; the list puts them
// into drawing order and the renderer sends them to the graphics card in as few calls as their textures allow.
//
//     list.SetDepth(panel.Depth(), widget.Depth());
//     VertexWriter out = list.AddQuads(*sprite->Page, 1);
//     out.Put(corner, u, v, color);  // four times: around the quad
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class Texture;

// A colour as vertices hold it: bytes red, green, blue, alpha; alpha is not multiplied in.
inline uint32_t PackColor(const Color& c) {
    const auto byte = [](float f) { return uint32_t(int(std::min(std::max(f, 0.0f), 1.0f) * 255.0f + 0.5f)); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

struct Vertex {
    float x, y, z;   // in the world
    float u, v;      // 0 to 1 from the texture's top left
    uint32_t color;  // PackColor
    uint32_t style;  // blending and clip; the writer fills it in
};

// A rectangle and the part of the texture that it shows; v counts from the texture's top.
struct Quad {
    float left, bottom, right, top;
    float u0, v0, u1, v1;  // at the left, top, right and bottom
};

// Writes the vertices of one AddQuads or AddMesh, which must all be written before the list is used again.
struct VertexWriter {
    Vertex* Next;
    uint32_t Style;

    // `place` carries it into the world.
    void Put(const Quad& quad, const Transform3& place, uint32_t topColor, uint32_t bottomColor) {
        const Vector3 left = place.origin + place.x * quad.left, right = place.origin + place.x * quad.right;
        const Vector3 bottom = place.y * quad.bottom, top = place.y * quad.top;
        Put(left + bottom, quad.u0, quad.v1, bottomColor);
        Put(right + bottom, quad.u1, quad.v1, bottomColor);
        Put(right + top, quad.u1, quad.v0, topColor);
        Put(left + top, quad.u0, quad.v0, topColor);
    }
    void Put(float x, float y, float z, float u, float v, uint32_t color) { *Next++ = {x, y, z, u, v, color, Style}; }
    void Put(const Vector3& p, float u, float v, uint32_t color) { Put(p.x, p.y, p.z, u, v, color); }
};

enum class Blend { Normal, Additive };

class DrawList {
public:
    DrawList();

    // Forgets everything but its memory. Order, clip and pixel grid go back to none.
    void Clear();

    // The place of what follows: by panel depth, then widget depth, then order of writing.
    void SetDepth(int panelDepth, int widgetDepth) { m_order = Order(panelDepth, widgetDepth); }
    // The place of what follows under a perspective camera: by layer, then the farthest first.
    void SetDistance(int layer, float distanceFromCamera);

    // A rectangle that cuts off what is outside. `place` carries its middle and axes into the world. The edges fade to
    // the inside over `softness`. With a parent both hold, unless one of them is turned. Valid until Clear.
    int AddClip(const Transform3& place, Vector2 size, Vector2 softness = {}, int parent = NoClip);
    // The clip of what follows.
    void SetClip(int clip) { m_clip = clip; }
    static constexpr int NoClip = 0;

    // Room for quads of one texture, four vertices each, around the quad. The texture must live until the list is
    // drawn.
    VertexWriter AddQuads(const Texture& texture, int quads, Blend blend = Blend::Normal) {
        if (m_runs.empty() || !m_runs.back().TakesQuads(m_order, texture)) StartRun(texture);
        m_runs.back().quads += quads;
        return Take(quads * 4, blend);
    }
    // Room for triangles between `vertices` vertices; the indices count from 0 and are copied.
    VertexWriter AddMesh(const Texture& texture, int vertices, std::span<const uint16_t> indices,
                         Blend blend = Blend::Normal);

    // The screen's pixels in the world of a 2D camera, so that still text can sit exactly on them.
    void SetPixelGrid(float pixelsPerUnit, Vector2 aPixelCorner);
    Vector2 Snap(Vector2 point) const;

    // Puts everything into drawing order. The renderer does it; answers how many calls the graphics card will get.
    int Finish() const;

    int VertexCount() const { return m_vertexCount; }
    const std::vector<const Texture*>& Textures() const { return m_textures; }  // each once
    bool Empty() const { return m_runs.empty(); }
    bool HasClips() const { return m_clips.size() > 1; }

private:
    friend class Renderer;
    friend class ScreenChanges;
    // Vertices that follow each other with one texture and one place.
    struct Run {
        uint64_t order;
        const Texture* texture;
        uint32_t firstVertex;
        uint32_t quads;       // 0 in a mesh
        uint32_t firstIndex;  // in m_meshIndices
        uint32_t indexCount;

        bool TakesQuads(uint64_t placeOfQuads, const Texture& theirs) const {
            return order == placeOfQuads && texture == &theirs && quads > 0;
        }
    };
    struct Place {
        uint64_t order;
        uint32_t run;
    };
    struct Clip {
        // World x and y to the clip's own, where inside is -1 to 1; then how steeply the left, right, lower and upper
        // edge fade. The graphics card gets these twelve numbers.
        float x[4], y[4], fade[4];
        // Left, right, bottom and top in the world, if it isn't turned.
        float box[4];
        bool upright = false;

        // Half of each axis, in the world.
        void SetPlace(Vector2 middle, Vector2 xAxis, Vector2 yAxis);
        // Leaves what lies in both: each edge is the inner one of the two, with its own softness.
        void CutTo(const Clip& outer);
    };
    static constexpr size_t MostClips = 256;
    // A vertex's style: its first bit makes it additive, the others are the number of its clip.
    static constexpr uint32_t AdditiveBit = 1;
    static constexpr int ClipShift = 1;
    struct Batch {
        uint32_t firstIndex, indexCount;
        const Texture* texture;
    };

    static uint64_t Order(int panelDepth, int widgetDepth) {
        constexpr uint32_t Middle = 1u << 31;  // makes signed numbers sort as unsigned ones
        return uint64_t(uint32_t(panelDepth) ^ Middle) << 32 | (uint32_t(widgetDepth) ^ Middle);
    }
    // What is added next belongs to a run of its own.
    void StartRun(const Texture& texture);
    void Grow(int vertices);
    VertexWriter Take(int vertices, Blend blend) {
        if (m_vertexCount + vertices > m_vertexRoom) Grow(m_vertexCount + vertices);
        const int first = std::exchange(m_vertexCount, m_vertexCount + vertices);
        return {&m_vertices[first], (blend == Blend::Additive ? AdditiveBit : 0) | m_clip << ClipShift};
    }
    void SortRuns() const;

    std::unique_ptr<Vertex[]> m_vertices;
    int m_vertexCount = 0, m_vertexRoom = 0;
    std::vector<Run> m_runs;
    std::vector<uint16_t> m_meshIndices;
    std::vector<const Texture*> m_textures;
    std::vector<Clip> m_clips;
    uint64_t m_order = 0;
    int m_clip = NoClip;
    float m_pixelsPerUnit = 0;
    Vector2 m_pixelCorner;

    // What Finish makes.
    mutable std::vector<Place> m_places, m_sorted;  // as written and as drawn; kept for the next frame
    mutable std::vector<uint32_t> m_indices;
    mutable std::vector<Batch> m_batches;
};

}  // namespace engine
