/*
 * Draws a textured mesh at its node's place in the world. OnCreate fills in what is absent: a quad
 * from the size, and a material from the atlas sprite, whose rectangle is then worked into the
 * mesh's texture coordinates. Draw hands the vertices to the draw list and skips a picture without
 * a shape, triangles, a look or a texture.
 */
#include "engine/scene/MeshPicture.h"

#include "engine/render/Atlas.h"
#include "engine/scene/Node.h"

namespace engine {

Mesh Mesh::Quad(float width, float height, bool lying) {
    Mesh mesh;
    mesh.Name = "Quad";
    for (const Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{1, 1}, Vector2{0, 1}}) {
        // The corners run from 0 to 1, so a width of 4 gives x from -2 to 2.
        const float x = (corner.x - 0.5f) * width, y = (corner.y - 0.5f) * height;
        mesh.Vertices.push_back(lying ? Vector3{x, 0, y} : Vector3{x, y, 0});
        mesh.TextureCoordinates.push_back(corner);
    }
    mesh.Triangles = {0, 1, 2, 0, 2, 3};
    return mesh;
}

void MeshPicture::Describe(Fields& fields) {
    Drawable::Describe(fields);
    fields.Add("size", &MeshPicture::m_quadSize)
        .Add("lying", &MeshPicture::m_lying)
        .Add("standing", &MeshPicture::m_standing)
        .Add("atlas", &MeshPicture::m_atlas)
        .Add("sprite", &MeshPicture::m_sprite)
        .Add("tint", &MeshPicture::m_tint)
        .Add("additive", &MeshPicture::m_additive)
        .Keep(&MeshPicture::Shape)
        .Keep(&MeshPicture::Look);
}

void MeshPicture::OnCreate() {
    if (!Shape && m_quadSize != Vector2{}) {
        Shape = std::make_shared<Mesh>(Mesh::Quad(m_quadSize.x, m_quadSize.y, m_lying));
        // Lifts the corners by half the height: with a height of 2 they reach from 0 to 2, not
        // from -1 to 1.
        if (m_standing)
            for (Vector3& corner : Shape->Vertices) corner.y += m_quadSize.y / 2;
    }
    if (Look || !m_atlas) return;
    const AtlasSprite* sprite = m_atlas->Find(m_sprite);
    if (sprite == nullptr) return;
    Look = std::make_shared<Material>(Material{m_sprite, sprite->Page, m_tint, m_additive});
    if (!Shape) return;
    // Squeezes 0 to 1 into the sprite's rectangle on its page. The "1 -" cancels the one in Draw,
    // so y = 0 is drawn with V1.
    for (Vector2& place : Shape->TextureCoordinates)
        place = {Lerp(sprite->U0, sprite->U1, place.x), 1 - Lerp(sprite->V1, sprite->V0, place.y)};
}

void MeshPicture::KeepTexturesAtHand() const {
    const AtlasSprite* sprite = m_atlas ? m_atlas->Find(m_sprite) : nullptr;
    // Before OnCreate has made the material, the page is taken from the sprite itself.
    const TexturePtr& texture = Look ? Look->Texture : sprite != nullptr ? sprite->Page : nullptr;
    if (texture) texture->KeepAtHand();
}

void MeshPicture::Draw(DrawList& list, float alpha) {
    if (!Shape || !Look || !Look->Texture || Shape->Triangles.empty()) return;
    const Mesh& mesh = *Shape;
    const size_t count = mesh.Vertices.size();
    // Draw reads these lists by vertex index, so a shorter one would be read past its end.
    if (mesh.TextureCoordinates.size() != count || (!mesh.Colors.empty() && mesh.Colors.size() != count))
        throw Error("mesh " + mesh.Name + " hasn't as many texture coordinates or colours as vertices");
    const Transform3& place = OwnerNode()->World();
    const Color tint = Look->Tint * Color{1, 1, 1, alpha};
    const uint32_t plain = PackColor(tint);
    VertexWriter out = list.AddMesh(*Look->Texture, static_cast<int>(count), mesh.Triangles,
                                    Look->Additive ? Blend::Additive : Blend::Normal);
    for (size_t i = 0; i < count; ++i) {
        const Vector2 uv = mesh.TextureCoordinates[i];
        out.Put(place.Apply(mesh.Vertices[i]), uv.x, 1 - uv.y,
                mesh.Colors.empty() ? plain : PackColor(mesh.Colors[i] * tint));
    }
}

}  // namespace engine
