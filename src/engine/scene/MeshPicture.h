// A mesh in the world, with one texture: the quads, signs and figures of the map, and whatever isn't a plain rectangle.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Texture.h"
#include "engine/scene/Drawable.h"

namespace engine {

// Texture coordinates count from the texture's bottom left.
struct Mesh {
    std::string Name;
    std::vector<Vector3> Vertices;
    std::vector<Vector2> TextureCoordinates;
    std::vector<Color> Colors;        // empty for white
    std::vector<uint16_t> Triangles;  // three indices each

    // A rectangle around the middle, flat on the xy plane, or lying on the xz plane.
    static Mesh Quad(float width, float height, bool lying = false);
};
using MeshPtr = std::shared_ptr<Mesh>;

struct Material {
    std::string Name;
    TexturePtr Texture;
    Color Tint;
    bool Additive = false;
};
using MaterialPtr = std::shared_ptr<Material>;

class MeshPicture : public Drawable {
public:
    // Both may be shared between objects; a change is seen in the next frame.
    MeshPtr Shape;
    MaterialPtr Look;

    // In templates a size makes a quad, and a sprite its material.
    static void Describe(Fields& fields);
    void OnCreate() override;
    void Draw(DrawList& list, float alpha) override;
    void KeepTexturesAtHand() const override;

private:
    Vector2 m_quadSize;
    bool m_lying = false;
    bool m_standing = false;  // on its place, not around it
    std::shared_ptr<Atlas> m_atlas;
    std::string m_sprite;
    Color m_tint;
    bool m_additive = false;
};

}  // namespace engine
