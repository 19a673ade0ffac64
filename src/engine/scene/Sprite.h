// Pictures: a sprite shows one of an atlas, a picture shows a texture made or loaded at run time.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/render/Atlas.h"
#include "engine/render/Texture.h"
#include "engine/scene/Widget.h"

namespace engine {

enum class FillType { Simple, Sliced, Tiled, Filled };
enum class FillDirection { Horizontal, Vertical, Radial360 };
enum class Flip { None, Horizontal, Vertical, Both };

// What sprites and pictures have in common.
class BasicSprite : public Widget {
public:
    FillType Type = FillType::Simple;
    FillDirection Direction = FillDirection::Horizontal;
    float FillAmount = 1;     // of a filled one: from the left, from the bottom, or clockwise from the top
    bool FillInvert = false;  // from the other side
    Flip Flipped = Flip::None;
    bool Additive = false;

    static void Describe(Fields& fields);

protected:
    void DrawSprite(DrawList& list, float alpha, const AtlasSprite& sprite) const;
};

class Sprite : public BasicSprite {
public:
    // The name in its atlas. An unknown or empty name draws nothing. The size stays.
    const std::string& SpriteName() const { return m_spriteName; }
    void SetSprite(std::string_view name);
    void SetSprite(const std::string& family, std::string_view name);

    const std::shared_ptr<Atlas>& GetAtlas() const { return m_atlas; }
    void SetAtlas(std::shared_ptr<Atlas> atlas);
    void SetAtlas(const std::string& family) { SetAtlas(Atlas::Get(family)); }

    // The sprite shown, or null.
    const AtlasSprite* Shown() const {
        if (!m_lookedUp) LookUp();
        return m_shown;
    }
    // Takes the drawing's own size.
    void UseNaturalSize();

    static void Describe(Fields& fields);
    void OnEnable() override { m_drawn = nullptr; }
    // While the texture of another sprite is on its way, the last one stays.
    void Draw(DrawList& list, float alpha) override;
    void KeepTexturesAtHand() const override;

private:
    void LookUp() const;

    mutable const AtlasSprite* m_shown = nullptr;
    mutable bool m_lookedUp = false;
    std::shared_ptr<const AtlasSprite> m_drawn;  // since it appeared; keeps its atlas
    std::shared_ptr<Atlas> m_atlas;
    std::string m_spriteName;
};

class Picture : public BasicSprite {
public:
    Rect Part{0, 0, 1, 1};  // of the texture, from its bottom left

    const TexturePtr& GetTexture() const { return m_shown.Page; }
    void SetTexture(TexturePtr texture) { m_shown.Page = std::move(texture); }  // none draws nothing
    void UseNaturalSize();

    static void Describe(Fields& fields);
    void Draw(DrawList& list, float alpha) override;

private:
    AtlasSprite m_shown;
};

}  // namespace engine
