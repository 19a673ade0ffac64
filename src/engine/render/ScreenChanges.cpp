/*
 * Finds the parts of the screen that differ from the frame before and picks the triangles that
 * touch them. Begin sets the last frame aside, Add records each camera's quads and meshes as
 * patches with a box and a digest, Find compares them and turns marked tiles into areas, and Cut
 * gathers a camera's indices for those areas. They have to run in that order, and the lists must
 * live until Cut, as only pointers to them are kept. Add also stamps textures with the frame, by
 * which Renderer::Worth ranks them.
 */
#include "engine/render/ScreenChanges.h"

#include "engine/base/Time.h"
#include "engine/render/Texture.h"

namespace engine {

namespace {

constexpr int TilesAcross = 32;
constexpr int Block = 4;           // in pixels: painting takes whole ones, even for a part
constexpr float Margin = 1;        // in pixels, since edges are rounded
constexpr float MostToCut = 0.5f;  // of the screen; drawing all of it is cheaper then
constexpr float NearPart = 0.25f;  // of the screen's height: what lies so close to it may come in soon

uint64_t Digest(const void* bytes, size_t size) {
    return std::hash<std::string_view>{}({static_cast<const char*>(bytes), size});
}

// The shift brings high bits down before the multiplication spreads them up again. Swapping the
// two digests gives another result, so order counts.
uint64_t Join(uint64_t digest, uint64_t other) {
    return (digest ^ digest >> 29 ^ other) * 0x9e3779b97f4a7c15;
}

// Where the world's points come to lie on the screen, in pixels from the bottom left.
class Projection {
public:
    Projection(const CameraView& view, const PixelArea& region)
        : m_region(region), m_matrix(view.Matrix(region.width, region.height)) {}

    Vector2 ToPixel(const Vertex& v) const {
        const auto row = [&](int i) {
            return m_matrix[i] * v.x + m_matrix[4 + i] * v.y + m_matrix[8 + i] * v.z + m_matrix[12 + i];
        };
        // Points at or behind the eye would divide by zero or come out mirrored; the small depth
        // throws them far out instead, which makes the box larger.
        const float depth = std::max(row(3), 1e-4f);
        return {m_region.x + (row(0) / depth + 1) / 2 * m_region.width,
                m_region.y + (row(1) / depth + 1) / 2 * m_region.height};
    }

private:
    PixelArea m_region;
    std::array<float, 16> m_matrix;
};

}  // namespace

void ScreenChanges::Begin(int width, int height) {
    // Swapping keeps the memory of both. Entries past the counts are leftovers and mean nothing.
    std::swap(m_now, m_before);
    m_beforeCount = std::exchange(m_nowCount, 0);
    m_pixelCount = 0;
    if (width == m_width && height == m_height) return;
    m_width = width;
    m_height = height;
    m_tileSize = std::max(1, width / TilesAcross);
    // 750 pixels give tiles of 23, cut to 20, and 38 columns. Tiles below a block stay as they
    // are, because 3 would become 0.
    if (m_tileSize > Block) m_tileSize -= m_tileSize % Block;
    m_columns = (width + m_tileSize - 1) / m_tileSize;
    m_rows = (height + m_tileSize - 1) / m_tileSize;
    Forget();
}

void ScreenChanges::Add(const CameraView& view, const DrawList& list) {
    if (m_nowCount == m_now.size()) m_now.emplace_back();
    Shown& shown = m_now[m_nowCount++];
    shown.view = view;
    shown.list = &list;
    shown.patches.clear();
    // A camera without an area still has its entry, so that the cameras of two frames pair up by
    // number.
    const PixelArea region = view.AreaIn(m_width, m_height);
    if (region.width <= 0 || region.height <= 0) return;

    const Projection projection(view, region);
    uint32_t firstIndex = 0;
    const auto add = [&](const DrawList::Run& run, std::span<const Vertex> vertices, uint32_t indexCount) {
        Patch& patch = shown.patches.emplace_back();
        patch.order = run.order;
        patch.content = DigestOf(list, run, vertices);
        patch.texture = run.texture;
        // Counts along the sorted order, so the list's m_indices must be laid out the same way,
        // six for each quad.
        patch.firstIndex = std::exchange(firstIndex, firstIndex + indexCount);
        patch.indexCount = indexCount;
        for (const Vertex& vertex : vertices) patch.Include(projection.ToPixel(vertex));
        NoteSeen(patch);
    };
    for (const DrawList::Place& place : list.m_sorted) {
        const DrawList::Run& run = list.m_runs[place.run];
        const Vertex* first = &list.m_vertices[run.firstVertex];
        // Each quad is a patch of its own, so one that moves doesn't mark the whole run.
        for (uint32_t quad = 0; quad < run.quads; ++quad) add(run, {first + quad * 4, 4}, 6);
        if (run.indexCount == 0) continue;
        // A run doesn't say where its vertices end: that is where the next one starts, in the
        // order of m_runs, not the sorted one.
        const bool isLast = place.run + 1 == list.m_runs.size();
        const uint32_t end = isLast ? list.m_vertexCount : list.m_runs[place.run + 1].firstVertex;
        add(run, {first, end - run.firstVertex}, run.indexCount);
    }
}

// At a height of 1136, near means within 284 pixels. A patch 200 pixels outside keeps its texture
// needed without counting as seen.
void ScreenChanges::NoteSeen(const Patch& patch) const {
    const auto isWithin = [&](float distance) {
        return patch.right > -distance && patch.left < m_width + distance && patch.top > -distance &&
               patch.bottom < m_height + distance;
    };
    const float near = m_height * NearPart;
    if (!isWithin(near)) return;
    patch.texture->m_frameNear = Time::FrameCount();
    if (isWithin(2 * Margin)) patch.texture->m_frameSeen = Time::FrameCount();
}

uint64_t ScreenChanges::DigestOf(const DrawList& list, const DrawList::Run& run, std::span<const Vertex> vertices) {
    // The texture's content number is part of it, so new pixels count as a change even where the
    // vertices stay the same.
    uint64_t digest = Join(Digest(vertices.data(), vertices.size_bytes()), run.texture->m_content);
    // Read from the first vertex alone, so a patch must have one clip throughout.
    const uint32_t clip = vertices[0].style >> DrawList::ClipShift;
    if (clip != DrawList::NoClip) digest = Join(digest, Digest(&list.m_clips[clip], offsetof(DrawList::Clip, box)));
    if (run.indexCount == 0) return digest;
    return Join(digest, Digest(&list.m_meshIndices[run.firstIndex], run.indexCount * sizeof(uint16_t)));
}

void ScreenChanges::Find() {
    m_areas.clear();
    // The exchange stands first so that the flag is cleared in each call. Different counts also
    // keep the loops below from pairing a camera with a leftover.
    bool isNew = std::exchange(m_isAllNew, false) || m_beforeCount != m_nowCount;
    for (size_t i = 0; i < m_nowCount && !isNew; ++i) isNew = m_now[i].view != m_before[i].view;
    m_isChanged.assign(size_t(m_columns) * m_rows, isNew);
    for (size_t i = 0; i < m_nowCount && !isNew; ++i) Compare(m_before[i], m_now[i]);
    // With 32 by 57 tiles, 913 changed ones lead to drawing everything, while 912 are still cut.
    const auto changed = std::count(m_isChanged.begin(), m_isChanged.end(), true);
    if (changed > m_isChanged.size() * MostToCut)
        m_areas.push_back({0, 0, m_width, m_height});
    else if (changed > 0)
        JoinTiles();
}

// Walks both lists at once and needs them in ascending order. With 1, 2, 3 before and 1, 3 now, 2
// is marked where it was, and 3 is compared with 3. A patch that changed marks its old and its new
// place, since what lay beneath the old one shows again.
void ScreenChanges::Compare(const Shown& before, const Shown& now) {
    auto old = before.patches.begin(), next = now.patches.begin();
    const auto oldEnd = before.patches.end(), nextEnd = now.patches.end();
    while (old != oldEnd || next != nextEnd) {
        const bool hasOld = old != oldEnd && (next == nextEnd || old->order <= next->order);
        const bool hasNext = next != nextEnd && (old == oldEnd || next->order <= old->order);
        if (!hasOld || !hasNext || old->content != next->content) {
            if (hasOld) Mark(*old);
            if (hasNext) Mark(*next);
        }
        old += hasOld;
        next += hasNext;
    }
}

void ScreenChanges::Mark(const Patch& patch) {
    // Clamped before the cast, as a far-off point may not fit an int. A box beyond the left edge
    // ends at -1 and one beyond the right starts at the count, so neither marks a tile.
    const auto tile = [this](float pixel, int count) {
        return static_cast<int>(std::clamp(std::floor(pixel / m_tileSize), -1.0f, float(count)));
    };
    const int left = std::max(tile(patch.left - Margin, m_columns), 0), right = tile(patch.right + Margin, m_columns);
    const int bottom = std::max(tile(patch.bottom - Margin, m_rows), 0), top = tile(patch.top + Margin, m_rows);
    for (int row = bottom; row <= std::min(top, m_rows - 1); ++row)
        for (int column = left; column <= std::min(right, m_columns - 1); ++column)
            m_isChanged[row * m_columns + column] = true;
}

// Neighbouring tiles in a row become one strip, and strips of equal place and width stack up. Rows
// run from the bottom, so the area below is already there.
void ScreenChanges::JoinTiles() {
    for (int row = 0; row < m_rows; ++row) {
        for (int column = 0; column < m_columns; ++column) {
            if (!m_isChanged[row * m_columns + column]) continue;
            const int first = column;
            while (column < m_columns && m_isChanged[row * m_columns + column]) ++column;
            const int x = first * m_tileSize, y = row * m_tileSize;
            // The last tile may stick out: 38 tiles of 20 reach 760 on a screen of 750, so the
            // strip ends at 750.
            const int width = std::min(column * m_tileSize, m_width) - x;
            const int height = std::min(m_tileSize, m_height - y);
            // An area of the same width right below this one grows by it.
            const auto below = std::find_if(m_areas.begin(), m_areas.end(), [&](const PixelArea& area) {
                return area.x == x && area.width == width && area.y + area.height == y;
            });
            if (below != m_areas.end())
                below->height += height;
            else
                m_areas.push_back({x, y, width, height});
        }
    }
}

// The answer and m_indices are overwritten by the next call, so use them before cutting another
// camera. A patch that touches two areas is in both.
const std::vector<ScreenChanges::Piece>& ScreenChanges::Cut(size_t camera) {
    const Shown& shown = m_now[camera];
    m_indices.clear();
    m_pieces.clear();
    for (const PixelArea& area : m_areas) {
        const Texture* texture = nullptr;
        for (const Patch& patch : shown.patches) {
            const float right = area.x + area.width, top = area.y + area.height;
            const float width = std::min(patch.right, right) - std::max<float>(patch.left, area.x);
            const float height = std::min(patch.top, top) - std::max<float>(patch.bottom, area.y);
            // A patch that misses the area by up to a pixel is kept, because its box is only as
            // exact as the rounding.
            if (width < -Margin || height < -Margin) continue;
            m_pixelCount += double(std::max(width, 0.0f)) * std::max(height, 0.0f);
            // A new piece starts when the texture changes. It is null at the start of each area,
            // so the first patch there opens one too.
            if (std::exchange(texture, patch.texture) != patch.texture)
                m_pieces.push_back({area, texture, uint32_t(m_indices.size()), 0});
            const uint32_t* first = &shown.list->m_indices[patch.firstIndex];
            m_indices.insert(m_indices.end(), first, first + patch.indexCount);
            m_pieces.back().indexCount += patch.indexCount;
        }
    }
    return m_pieces;
}

}  // namespace engine
