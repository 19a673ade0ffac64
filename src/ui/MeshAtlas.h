// Shows a sprite of an atlas on the mesh of its object: the buttons, signs and figures of the map change their pictures
// so. While it runs, it draws a copy of the mesh; the object's own mesh and material come back when it is disabled.
#pragma once

#include <string>

#include "engine/render/Atlas.h"
#include "engine/scene/MeshPicture.h"

class MeshAtlas : public engine::Component {
public:
    // An empty name keeps the last picture.
    const std::string& SpriteName() const { return mSpriteName; }
    void SetSpriteName(const std::string& name);
    void SetSprite(const std::string& name) { SetSpriteName(name); }

    const std::shared_ptr<engine::Atlas>& GetAtlas() const { return mAtlas; }
    // Takes the sprite named like the object's own material, else keeps the name, else takes the atlas's first sprite.
    void SetAtlas(std::shared_ptr<engine::Atlas> atlas);
    void SetAtlas(const std::string& family) { SetAtlas(engine::Atlas::Get(family)); }

    // The sprite shown, or null. Without a name, the atlas's first one.
    const engine::AtlasSprite* GetAtlasSprite();
    bool IsValid() { return GetAtlasSprite() != nullptr; }

    // Each vertex is moved by the pivot, then scaled.
    const engine::Vector3& Scale() const { return mScale; }
    void SetScale(const engine::Vector3& scale);

    // Shown while `colorTintState` is above 0.
    const engine::Color& GetColor() const { return mColor; }
    void SetColor(const engine::Color& color);

    engine::Vector3 pivot;
    int colorTintState = 0;

    // Makes the copy anew from the object's mesh: of this one, of all that were built with the same mesh, or of all
    // that show the same atlas. To be called after a mesh or an atlas has changed.
    void UpdateMesh();
    void UpdateAllMeshes() const;
    void UpdateMeshTextures() const;

    static void Describe(engine::Fields& fields);
    void OnEnable() override { UpdateMesh(); }
    void OnDisable() override;
    void KeepTexturesAtHand() const override;

private:
    void CopyVertices();
    void UpdateUVs();
    void UpdateTints();

    // The atlas last given to any of them; a new one without an atlas takes it.
    static inline std::weak_ptr<engine::Atlas> lastUsedAtlas;

    std::shared_ptr<engine::Atlas> mAtlas;
    std::string mSpriteName;
    engine::Vector3 mScale{1, 1, 1};
    engine::Color mColor;

    engine::Ref<engine::MeshPicture> m_picture;
    engine::MeshPtr originalMesh, mesh;
    engine::MaterialPtr originalMaterial, customMaterial;
};
