/*
 * Loads families of sprites from JSON files and keeps them by name. Get has Read load the pages
 * and hand each entry to Add, which works out texture coordinates and fills the index of names,
 * for sprites made at run time as well. Ownership is shared with the callers: an atlas they hold
 * outlives Release and SetFolder, but the next Get makes another.
 */
#include "engine/render/Atlas.h"

#include "engine/base/Errors.h"
#include "engine/services/Files.h"
#include "engine/services/Json.h"

namespace engine {

namespace {

struct AtlasShelf {
    std::filesystem::path folder;
    std::unordered_map<std::string, std::shared_ptr<Atlas>> atlases;
};

AtlasShelf& TheAtlases() {
    static AtlasShelf shelf;
    return shelf;
}

}  // namespace

void Atlas::SetFolder(std::filesystem::path folder) {
    TheAtlases().folder = std::move(folder);
    // Otherwise Get would go on answering with families from the former folder.
    TheAtlases().atlases.clear();
}

std::shared_ptr<Atlas> Atlas::Get(const std::string& family) {
    std::shared_ptr<Atlas>& atlas = TheAtlases().atlases[family];
    if (!atlas) {
        // It is on the shelf before it is read, so a reading that fails isn't tried again at each
        // call.
        atlas = std::make_shared<Atlas>(family);
        if (!family.empty()) Guard("atlas " + family, [&] { atlas->Read(TheAtlases().folder / (family + ".json")); });
    }
    return atlas;
}

void Atlas::Release(const std::string& family) {
    TheAtlases().atlases.erase(family);
}

const AtlasSprite* Atlas::Find(std::string_view name) const {
    const auto found = m_byName.find(name);
    return found == m_byName.end() ? nullptr : found->second;
}

const AtlasSprite& Atlas::Add(AtlasSprite sprite) {
    if (!sprite.Page) throw Error("sprite " + sprite.Name + " has no page");
    const float width = sprite.Page->Width(), height = sprite.Page->Height();
    // On a page 256 pixels wide, a sprite at 64 that is 32 wide runs from 0.25 to 0.375.
    sprite.U0 = sprite.X / width;
    sprite.V0 = sprite.Y / height;
    sprite.U1 = (sprite.X + sprite.PixelWidth) / width;
    sprite.V1 = (sprite.Y + sprite.PixelHeight) / height;
    if (const auto found = m_byName.find(sprite.Name); found != m_byName.end()) {
        // Overwritten in place, so pointers that Find gave out stay valid and show the new sprite.
        AtlasSprite* old = found->second;
        m_byName.erase(found);  // its key is the old sprite's name
        *old = std::move(sprite);
        // The key must be a view of the name as it lies now, since the assignment may have
        // replaced its characters.
        m_byName.emplace(old->Name, old);
        return *old;
    }
    // Each sprite has its own allocation, so a growing vector moves neither the sprites nor the
    // names that the index looks into.
    m_sprites.push_back(std::make_unique<AtlasSprite>(std::move(sprite)));
    AtlasSprite& added = *m_sprites.back();
    m_byName.emplace(added.Name, &added);
    return added;
}

void Atlas::Read(const std::filesystem::path& file) {
    const Json json = ParseJson(Files::ReadExisting(file));
    std::vector<TexturePtr> pages;
    for (const Json& page : json.at("pages")) pages.push_back(Texture::FromFile(file.parent_path() / JsonText(page)));
    for (const Json& entry : json.at("sprites")) {
        const auto pixels = [&](const char* key) { return JsonAs<int>(entry.at(key)); };
        AtlasSprite sprite;
        sprite.Name = JsonText(entry.at("name"));
        // at() throws for a page number that isn't in the list.
        sprite.Page = pages.at(GetMember<int>(entry, "page"));
        sprite.X = pixels("x");
        sprite.Y = pixels("y");
        sprite.PixelWidth = pixels("w");
        sprite.PixelHeight = pixels("h");
        sprite.Width = JsonAs<float>(entry.at("width"));
        sprite.Height = JsonAs<float>(entry.at("height"));
        sprite.Left = GetMember<float>(entry, "left");
        sprite.Top = GetMember<float>(entry, "top");
        sprite.Right = GetMember<float>(entry, "right");
        sprite.Bottom = GetMember<float>(entry, "bottom");
        Add(std::move(sprite));
    }
}

}  // namespace engine
