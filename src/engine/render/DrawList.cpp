/*
 * Collects runs of vertices and turns them into as few batches as their order allows. Each run
 * keeps the order that was set when it began, so order, clip and pixel grid must be set before the
 * things they are for. Finish sorts the runs, writes one list of indices over the shared vertices
 * and starts a new batch wherever the texture changes. Clear makes the list ready for the next
 * filling and keeps its vertex memory.
 */
#include "engine/render/DrawList.h"

#include <bit>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/render/Texture.h"

namespace engine {

namespace {

constexpr float HardEdge = 1e6f;

// How steeply an edge fades: the clip's half size in units of the edge's softness.
float FadeFactor(float halfSize, float softness) {
    // A half size of 50 with a softness of 10 gives 5.
    return softness > 0 ? halfSize / softness : HardEdge;
}

}  // namespace

DrawList::DrawList() {
    Clear();
}

void DrawList::Clear() {
    m_vertexCount = 0;
    m_runs.clear();
    m_meshIndices.clear();
    m_textures.clear();
    m_clips.clear();
    // The entry for things that aren't clipped: with zeros for its place, every point falls on its
    // middle, far from any edge.
    m_clips.push_back({{}, {}, {HardEdge, HardEdge, HardEdge, HardEdge}, {}});
    m_order = Order(0, 0);
    m_clip = NoClip;
    m_pixelsPerUnit = 0;
}

void DrawList::SetDistance(int layer, float distanceFromCamera) {
    // Positive floats sort as their bits do.
    m_order =
        (Order(layer, 0) & ~0xffffffffull) | uint32_t(~std::bit_cast<uint32_t>(std::max(distanceFromCamera, 0.0f)));
}

int DrawList::AddClip(const Transform3& place, Vector2 size, Vector2 softness, int parent) {
    if (m_clips.size() >= MostClips) {
        Log::ErrorOnce("more clipping panels at once than can be drawn");
        // What was meant for the new panel is then at least cut by the one around it.
        return parent;
    }
    // Half the rectangle's axes in the world.
    const Vector2 half{std::max(size.x, 0.001f) / 2, std::max(size.y, 0.001f) / 2};
    const Vector2 x = Vector2(place.x) * half.x, y = Vector2(place.y) * half.y, middle(place.origin);
    const float fadeX = FadeFactor(half.x, softness.x), fadeY = FadeFactor(half.y, softness.y);
    // Edges are numbered low x, high x, low y, high y, in fade as in box.
    Clip clip{{}, {}, {fadeX, fadeX, fadeY, fadeY}, {}};
    clip.SetPlace(middle, x, y);
    // Only a panel that isn't turned has a box, and only two such panels can be cut to each other.
    // Otherwise the panel clips by its own rectangle alone.
    if (x.y == 0 && y.x == 0) {
        clip.upright = true;
        // A mirrored panel has a negative half axis, which would swap low and high.
        clip.box[0] = middle.x - std::abs(x.x);
        clip.box[1] = middle.x + std::abs(x.x);
        clip.box[2] = middle.y - std::abs(y.y);
        clip.box[3] = middle.y + std::abs(y.y);
        // The parent was cut to its own parent when it was added, so one step does for a chain of
        // upright panels. at() runs for NoClip too, which must therefore be the index of an entry.
        if (const Clip& outer = m_clips.at(parent); parent != NoClip && outer.upright) clip.CutTo(outer);
    }
    m_clips.push_back(clip);
    return static_cast<int>(m_clips.size()) - 1;
}

// Finds the factors that take a world point to the panel's own coordinates, with 0 in the middle
// and the edges at -1 and 1: x[0] * px + x[1] * py + x[2], and the same with y. They are the
// inverse of the matrix made of the two half axes. For a middle of (10, 5) and half axes (2, 0)
// and (0, 1), x is {0.5, 0, -5}, so a point at 12 gives 1, the right edge.
void DrawList::Clip::SetPlace(Vector2 middle, Vector2 xAxis, Vector2 yAxis) {
    const float area = xAxis.x * yAxis.y - xAxis.y * yAxis.x;
    if (area == 0) {
        // A panel squeezed to nothing shows nothing.
        x[0] = x[1] = 0;
        // Every point gets 2, which is beyond the edge at 1.
        x[2] = 2;
        return;
    }
    x[0] = yAxis.y / area;
    x[1] = -yAxis.x / area;
    x[2] = -(x[0] * middle.x + x[1] * middle.y);
    y[0] = -xAxis.y / area;
    y[1] = xAxis.x / area;
    y[2] = -(y[0] * middle.x + y[1] * middle.y);
}

// Shrinks an upright clip to what it shares with another, taking the tighter edge on each side
// along with its softness. Fades are relative to the half size, so they are turned back into
// lengths and worked out again. If 0 to 100 is cut to 20 to 200, 20 to 100 remains; a softness of
// 10 then fades by 40 / 10 = 4.
void DrawList::Clip::CutTo(const Clip& outer) {
    const auto softness = [](const Clip& clip, int edge) {
        // The two ends of the edge's axis: for edge 3 these are 3 and 2.
        const float half = (clip.box[edge | 1] - clip.box[edge & ~1]) / 2;
        return clip.fade[edge] == HardEdge ? 0 : half / clip.fade[edge];
    };
    // All four edges are read before anything is written back, since softness needs the old box
    // and fade.
    float soft[4], cut[4];
    for (int edge = 0; edge < 4; ++edge) {
        const bool isLow = edge % 2 == 0;
        const bool takesOuter = isLow ? outer.box[edge] > box[edge] : outer.box[edge] < box[edge];
        soft[edge] = softness(takesOuter ? outer : *this, edge);
        cut[edge] = takesOuter ? outer.box[edge] : box[edge];
    }
    for (int low = 0; low < 4; low += 2) {
        // Rectangles that don't meet leave nothing.
        if (cut[low] >= cut[low + 1]) cut[low + 1] = cut[low] + 0.001f;
        const float half = (cut[low + 1] - cut[low]) / 2;
        fade[low] = FadeFactor(half, soft[low]);
        fade[low + 1] = FadeFactor(half, soft[low + 1]);
    }
    std::copy_n(cut, 4, box);
    SetPlace({(box[0] + box[1]) / 2, (box[2] + box[3]) / 2}, {(box[1] - box[0]) / 2, 0}, {0, (box[3] - box[2]) / 2});
}

VertexWriter DrawList::AddMesh(const Texture& texture, int vertices, std::span<const uint16_t> indices, Blend blend) {
    if (vertices < 0) throw Error("a negative number of vertices");
    for (const uint16_t index : indices)
        if (index >= vertices) throw Error("a mesh's index is out of range");
    // Comes after the checks, so a refused mesh leaves no run behind, and before the insertion,
    // because the run notes the present end of the indices as its start.
    StartRun(texture);
    m_runs.back().indexCount = uint32_t(indices.size());
    m_meshIndices.insert(m_meshIndices.end(), indices.begin(), indices.end());
    return Take(vertices, blend);
}

void DrawList::StartRun(const Texture& texture) {
    const bool isKnown = !m_runs.empty() && m_runs.back().texture == &texture;
    // Lists each texture once; comparing with the last run first spares most searches when one
    // texture is used many times in a row. Only the address is kept, so the texture must outlive
    // its use here.
    if (!isKnown && std::ranges::find(m_textures, &texture) == m_textures.end()) m_textures.push_back(&texture);
    m_runs.push_back({m_order, &texture, uint32_t(m_vertexCount), 0, uint32_t(m_meshIndices.size()), 0});
}

// Takes the total that must fit, not the number to add. At least doubling the room keeps copying
// rare. The vertices move, so pointers to the old ones are no longer valid.
void DrawList::Grow(int vertices) {
    const int room = std::max(vertices, std::max(1024, m_vertexRoom * 2));
    auto larger = std::make_unique_for_overwrite<Vertex[]>(room);
    std::copy_n(m_vertices.get(), m_vertexCount, larger.get());
    m_vertices = std::move(larger);
    m_vertexRoom = room;
}

void DrawList::SetPixelGrid(float pixelsPerUnit, Vector2 aPixelCorner) {
    m_pixelsPerUnit = pixelsPerUnit;
    m_pixelCorner = aPixelCorner;
}

Vector2 DrawList::Snap(Vector2 point) const {
    // 0, as Clear leaves it, turns snapping off.
    if (m_pixelsPerUnit <= 0) return point;
    const auto snap = [this](float value, float corner) {
        // With 100 pixels to a unit and a corner at 0, 0.123 becomes 12.3 pixels, then 12, then
        // 0.12.
        return std::round((value - corner) * m_pixelsPerUnit) / m_pixelsPerUnit + corner;
    };
    return {snap(point.x, m_pixelCorner.x), snap(point.y, m_pixelCorner.y)};
}

void DrawList::SortRuns() const {
    // Most frames draw the same things in the same order as the frame before.
    const auto same = [](const Run& run, const Place& place) { return run.order == place.order; };
    // m_places has the orders as they were added at the last sorting. If number and orders are the
    // same, m_sorted still holds, though textures and vertices may differ.
    if (std::equal(m_runs.begin(), m_runs.end(), m_places.begin(), m_places.end(), same)) return;
    m_places.clear();
    for (const Run& run : m_runs) m_places.push_back({run.order, uint32_t(m_places.size())});
    m_sorted = m_places;
    // std::sort doesn't keep equals in place, so the run's number decides: what was added first is
    // drawn first.
    std::sort(m_sorted.begin(), m_sorted.end(),
              [](const Place& a, const Place& b) { return a.order != b.order ? a.order < b.order : a.run < b.run; });
}

int DrawList::Finish() const {
    SortRuns();
    size_t indexCount = m_meshIndices.size();
    for (const Run& run : m_runs) indexCount += run.quads * 6;
    // Only ever grows, so old indices may remain at the end; the batches' counts leave them out.
    if (m_indices.size() < indexCount) m_indices.resize(indexCount);
    m_batches.clear();

    // Taken after the resize, which may move the memory.
    uint32_t* next = m_indices.data();
    for (const Place& place : m_sorted) {
        const Run& run = m_runs[place.run];
        // Only neighbours in the sorted order are joined. A texture that returns later gets
        // another batch, or it would be drawn before what lies between.
        if (m_batches.empty() || m_batches.back().texture != run.texture)
            m_batches.push_back({uint32_t(next - m_indices.data()), 0, run.texture});
        Batch& batch = m_batches.back();
        // Two triangles for each quad: corners 8 to 11 become 8, 9, 10 and 8, 10, 11.
        for (uint32_t corner = run.firstVertex, end = corner + run.quads * 4; corner < end; corner += 4, next += 6) {
            next[0] = next[3] = corner;
            next[1] = corner + 1;
            next[2] = next[4] = corner + 2;
            next[5] = corner + 3;
        }
        // A mesh counts from its own first vertex: its index 2 becomes 42 if its vertices begin at
        // 40.
        for (uint32_t i = 0; i < run.indexCount; ++i) *next++ = run.firstVertex + m_meshIndices[run.firstIndex + i];
        batch.indexCount = uint32_t(next - m_indices.data()) - batch.firstIndex;
    }
    return static_cast<int>(m_batches.size());
}

}  // namespace engine
