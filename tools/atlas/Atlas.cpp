#include "Atlas.h"

#include <algorithm>
#include <fstream>
#include <functional>
#include <nlohmann/json.hpp>

namespace {

constexpr int MaxPictureSize = 2048;
constexpr int PageSide = 512;        // small, since the game only keeps the pages that it shows
constexpr int LargePageSide = 1024;  // for paragraphs
constexpr int Border = 2;            // pixels of repeated edge around each sprite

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
        if (std::max(drawn.picture.width, drawn.picture.height) > MaxPictureSize - 2 * Border)
            throw ArtError(entry.file, entry.line, entry.name + ": too large for a page");
        if (entry.additive) {
            m_sprites.push_back({entry.name + "Additive", AdditiveTwin(drawn.picture), drawn.width, drawn.height,
                                 entry.borders, entry.paragraph});
        }
        m_sprites.push_back(
            {entry.name, std::move(drawn.picture), drawn.width, drawn.height, entry.borders, entry.paragraph});
    }
    Pack();
}

// Pages are filled in the order of the family's list, so that pictures which are shown together lie together. A
// paragraph stays whole where a larger page can hold it, for one of its pictures often takes the place of another.
void Atlas::Pack() {
    std::vector<Sprite*> page;
    const auto fits = [](const std::vector<Sprite*>& sprites) {
        const PageSize size = Place(sprites, PageSide);
        return std::max(size.width, size.height) <= PageSide;
    };
    const auto close = [&] {
        if (!page.empty()) AddPage(std::exchange(page, {}), PageSide);
    };
    // Puts them onto the page that is being filled, or onto the next one.
    const auto add = [&](const std::vector<Sprite*>& sprites) {
        std::vector<Sprite*> all = page;
        all.insert(all.end(), sprites.begin(), sprites.end());
        if (!fits(all)) {
            close();
            all = sprites;
        }
        page = std::move(all);
    };
    for (auto first = m_sprites.begin(); first != m_sprites.end();) {
        std::vector<Sprite*> paragraph;
        for (const int number = first->paragraph; first != m_sprites.end() && first->paragraph == number; ++first)
            paragraph.push_back(&*first);
        if (fits(paragraph)) {
            add(paragraph);
        } else if (const int width = BestWidth(paragraph); width > 0) {
            close();
            AddPage(paragraph, width);
        } else {
            for (Sprite* sprite : paragraph) add({sprite});
        }
    }
    close();
}

int Atlas::BestWidth(const std::vector<Sprite*>& sprites) {
    constexpr int Step = 32;
    int best = 0, leastPixels = std::numeric_limits<int>::max();
    for (int width = PageSide; width <= LargePageSide; width += Step) {
        const PageSize size = Place(sprites, width);
        if (std::max(size.width, size.height) > LargePageSide || size.width * size.height >= leastPixels) continue;
        best = width;
        leastPixels = size.width * size.height;
    }
    return best;
}

void Atlas::AddPage(const std::vector<Sprite*>& sprites, int width) {
    for (Sprite* sprite : sprites) sprite->page = int(m_pages.size());
    m_pages.push_back(Place(sprites, width));
}

// Rows of sprites, the highest first: families hold many pictures of few sizes, so that little is wasted.
Atlas::PageSize Atlas::Place(std::vector<Sprite*> sprites, int mostWidth) {
    std::ranges::stable_sort(sprites, std::greater(), [](const Sprite* sprite) { return sprite->picture.height; });
    PageSize size;
    int x = 0, y = 0;
    for (Sprite* sprite : sprites) {
        const int width = Even(sprite->picture.width + 2 * Border), height = Even(sprite->picture.height + 2 * Border);
        if (x > 0 && x + width > mostWidth) {
            x = 0;
            y = size.height;
        }
        sprite->x = x + Border;
        sprite->y = y + Border;
        x += width;
        size.width = std::max(size.width, x);
        size.height = std::max(size.height, y + height);
    }
    return size;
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
