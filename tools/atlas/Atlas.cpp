#include "Atlas.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <numeric>

namespace {

constexpr int MaxPageSize = 2048;
constexpr int Border = 2;  // pixels of repeated edge around each sprite

// The pages keep one colour for two pixels by two, which must not be of two sprites.
int Even(int pixels) {
    return pixels + pixels % 2;
}

}  // namespace

DrawnPicture DrawEntry(const PictureEntry& entry, DrawingReader& drawings, double scale) {
    try {
        const std::string svg = drawings.Read(entry.drawing, entry.values);
        for (const auto& name : entry.ownValues) {
            if (!drawings.UsedValues().contains(name)) throw ArtError(entry.drawing, "doesn't use {{" + name + "}}");
        }
        return DrawSvg(entry.drawing, svg, scale);
    } catch (const ArtError& error) {
        throw ArtError(entry.file, entry.line, entry.name + ": " + error.what());
    }
}

Atlas::Atlas(const Manifest& manifest, DrawingReader& drawings)
    : m_family(manifest.Family()), m_scale(manifest.Scale()) {
    for (const auto& entry : manifest.Pictures()) {
        DrawnPicture drawn = DrawEntry(entry, drawings, m_scale);
        if (std::max(drawn.picture.width, drawn.picture.height) > MaxPageSize - 2 * Border)
            throw ArtError(entry.file, entry.line, entry.name + ": too large for a page");
        if (entry.additive) {
            m_sprites.push_back(
                {entry.name + "Additive", AdditiveTwin(drawn.picture), drawn.width, drawn.height, entry.borders});
        }
        m_sprites.push_back({entry.name, std::move(drawn.picture), drawn.width, drawn.height, entry.borders});
    }
    Pack();
}

// Rows of sprites, the highest first: families hold many pictures of few sizes, so that little is wasted.
void Atlas::Pack() {
    std::vector<size_t> order(m_sprites.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [this](size_t a, size_t b) { return m_sprites[a].picture.height > m_sprites[b].picture.height; });

    int x = 0, y = 0, rowHeight = 0;
    for (const size_t index : order) {
        Sprite& sprite = m_sprites[index];
        const int width = Even(sprite.picture.width + 2 * Border), height = Even(sprite.picture.height + 2 * Border);
        if (x + width > MaxPageSize) {
            x = 0;
            y += rowHeight;
            rowHeight = 0;
        }
        if (m_pages.empty() || y + height > MaxPageSize) {
            m_pages.emplace_back();
            x = y = rowHeight = 0;
        }
        sprite.page = int(m_pages.size()) - 1;
        sprite.x = x + Border;
        sprite.y = y + Border;
        x += width;
        rowHeight = std::max(rowHeight, height);
        m_pages.back().width = std::max(m_pages.back().width, x);
        m_pages.back().height = std::max(m_pages.back().height, y + height);
    }
}

void Atlas::Write(const std::filesystem::path& folder) const {
    std::filesystem::create_directories(folder);
    nlohmann::ordered_json index = {{"family", m_family}, {"scale", m_scale}};
    index["pages"] = nlohmann::ordered_json::array();
    for (size_t i = 0; i < m_pages.size(); ++i) {
        Picture page(m_pages[i].width, m_pages[i].height);
        for (const auto& sprite : m_sprites) {
            if (sprite.page == int(i)) PlaceWithBorder(sprite.picture, page, sprite.x, sprite.y, Border);
        }
        const std::string name = m_family + "-" + std::to_string(i) + ".webp";
        WriteWebp(folder / name, page);
        index["pages"].push_back(name);
    }
    // Pages of an earlier, larger version of the family would only take up room.
    for (size_t i = m_pages.size(); std::filesystem::remove(folder / (m_family + "-" + std::to_string(i) + ".webp"));)
        ++i;
    index["sprites"] = nlohmann::ordered_json::array();
    for (const auto& sprite : m_sprites) {
        index["sprites"].push_back({{"name", sprite.name},
                                    {"page", sprite.page},
                                    {"x", sprite.x},
                                    {"y", sprite.y},
                                    {"w", sprite.picture.width},
                                    {"h", sprite.picture.height},
                                    {"width", sprite.width},
                                    {"height", sprite.height},
                                    {"left", sprite.borders.left},
                                    {"top", sprite.borders.top},
                                    {"right", sprite.borders.right},
                                    {"bottom", sprite.borders.bottom}});
    }
    const auto file = folder / (m_family + ".json");
    std::ofstream stream(file);
    stream << index.dump(1) << '\n';
    if (!stream.flush()) throw ArtError(file, "can't be written");
}
