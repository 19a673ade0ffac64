// A family of sprites on shared texture pages, as the build drew and packed them.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/render/Texture.h"

namespace engine {

struct AtlasSprite {
    std::string Name;
    TexturePtr Page;
    int X = 0, Y = 0, PixelWidth = 0, PixelHeight = 0;  // on the page, from its top left
    float Width = 0, Height = 0;                        // natural size in logical units
    float Left = 0, Top = 0, Right = 0, Bottom = 0;     // stretch borders in logical units
    float U0 = 0, V0 = 0, U1 = 0, V1 = 0;               // the same place as texture coordinates, V0 at the top
};

class Atlas {
public:
    explicit Atlas(std::string family) : m_family(std::move(family)) {}

    // The family's atlas, read at the first call and kept. A missing or broken one is empty and logged once.
    static std::shared_ptr<Atlas> Get(const std::string& family);
    // Lets a family go that isn't needed for now: its pages are free once nobody shows it. The next call reads it
    // again.
    static void Release(const std::string& family);
    // Where the families' files lie.
    static void SetFolder(std::filesystem::path folder);

    // The sprite of that name, or null. It stays where it is while the atlas lives.
    const AtlasSprite* Find(std::string_view name) const;
    // In the order of the file.
    const std::vector<std::unique_ptr<AtlasSprite>>& Sprites() const { return m_sprites; }
    const std::string& Family() const { return m_family; }

    // Adds a sprite made at run time; its page and rectangle must be set. Replaces one of the same name.
    const AtlasSprite& Add(AtlasSprite sprite);

private:
    void Read(const std::filesystem::path& file);

    std::string m_family;
    std::vector<std::unique_ptr<AtlasSprite>> m_sprites;
    std::unordered_map<std::string_view, AtlasSprite*> m_byName;  // the names are the sprites' own
};

}  // namespace engine
