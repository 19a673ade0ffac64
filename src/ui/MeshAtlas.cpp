/*
 * Draws a private copy of the object's mesh, with its texture coordinates laid over one sprite of
 * an atlas. UpdateMesh keeps the original mesh and material, makes the copy and applies scale,
 * sprite and tint; the setters then change only their part of it. Without a copy they just store
 * their values, which the next UpdateMesh applies.
 */
#include "ui/MeshAtlas.h"

#include "engine/scene/Scene.h"

void MeshAtlas::SetSpriteName(const std::string& name) {
    if (name == mSpriteName) return;
    mSpriteName = name;
    if (!name.empty()) UpdateUVs();
}

void MeshAtlas::SetAtlas(std::shared_ptr<engine::Atlas> atlas) {
    if (atlas == mAtlas) return;
    mAtlas = std::move(atlas);
    if (!mAtlas) return;
    lastUsedAtlas = mAtlas;
    // The material is known only after the first UpdateMesh; until then the name stays.
    if (originalMaterial && mAtlas->Find(originalMaterial->Name) != nullptr) mSpriteName = originalMaterial->Name;
    // Called for its side effect: it fills in an empty name even while there is no mesh for
    // UpdateUVs.
    GetAtlasSprite();
    UpdateUVs();
}

const engine::AtlasSprite* MeshAtlas::GetAtlasSprite() {
    if (!mAtlas) return nullptr;
    if (mSpriteName.empty() && !mAtlas->Sprites().empty()) mSpriteName = mAtlas->Sprites().front()->Name;
    return mAtlas->Find(mSpriteName);
}

void MeshAtlas::SetScale(const engine::Vector3& scale) {
    mScale = scale;
    CopyVertices();
}

void MeshAtlas::SetColor(const engine::Color& color) {
    mColor = color;
    UpdateTints();
}

void MeshAtlas::UpdateMesh() {
    if (!m_picture) m_picture = Owner().Get<engine::MeshPicture>();
    if (!m_picture) return;
    // Taken only once. Later the picture may hold the copy, which must not become the original.
    if (!originalMesh) {
        originalMesh = m_picture->Shape;
        originalMaterial = m_picture->Look;
        if (!mAtlas) SetAtlas(lastUsedAtlas.lock());
    }
    if (!originalMesh) return;
    mesh = std::make_shared<engine::Mesh>(*originalMesh);
    mesh->Name = originalMesh->Name + "Atlas";
    CopyVertices();
    m_picture->Shape = mesh;
    // Comes last, as it needs both the copy and the atlas that may have been set above.
    UpdateUVs();
}

void MeshAtlas::UpdateAllMeshes() const {
    for (const engine::Ref<MeshAtlas>& one : engine::Scene::FindAll<MeshAtlas>())
        if (one->originalMesh == originalMesh) one->UpdateMesh();
}

void MeshAtlas::UpdateMeshTextures() const {
    for (const engine::Ref<MeshAtlas>& one : engine::Scene::FindAll<MeshAtlas>())
        if (one->mAtlas == mAtlas) one->UpdateMesh();
}

void MeshAtlas::OnDisable() {
    if (!mesh) return;
    // A null copy marks the component as not running, so setters called from now on leave the
    // restored mesh and material alone.
    mesh = nullptr;
    if (!m_picture) return;
    m_picture->Shape = originalMesh;
    m_picture->Look = originalMaterial;
}

void MeshAtlas::KeepTexturesAtHand() const {
    if (const engine::AtlasSprite* sprite = mAtlas ? mAtlas->Find(mSpriteName) : nullptr) sprite->Page->KeepAtHand();
}

void MeshAtlas::CopyVertices() {
    if (!mesh) return;
    // Starts from the original each time, so repeated calls don't add up. An x of 1 with a pivot
    // of 0.5 and a scale of 2 gives 3.
    for (size_t i = 0; i < mesh->Vertices.size(); ++i)
        mesh->Vertices[i] = (originalMesh->Vertices[i] + pivot).Scaled(mScale);
}

// The whole mesh shows exactly the sprite's rectangle.
void MeshAtlas::UpdateUVs() {
    if (!mesh || !m_picture) return;
    const engine::AtlasSprite* sprite = GetAtlasSprite();
    if (sprite == nullptr || !sprite->Page) return;
    // The material is kept while the sprite's page stays the same, and replaced when it changes.
    if (!customMaterial || customMaterial->Texture != sprite->Page)
        customMaterial =
            std::make_shared<engine::Material>(engine::Material{mAtlas->Family(), sprite->Page, {}, false});
    m_picture->Look = customMaterial;
    for (size_t i = 0; i < mesh->TextureCoordinates.size(); ++i) {
        const engine::Vector2 place = originalMesh->TextureCoordinates[i];
        // The vertical axis is turned over: with V0 at 0.25 and V1 at 0.5, a y of 0 gives 0.5 and
        // a y of 1 gives 0.75.
        mesh->TextureCoordinates[i] = {engine::Lerp(sprite->U0, sprite->U1, place.x),
                                       1 - engine::Lerp(sprite->V1, sprite->V0, place.y)};
    }
    UpdateTints();
}

void MeshAtlas::UpdateTints() {
    if (mesh && colorTintState > 0) mesh->Colors.assign(mesh->Vertices.size(), mColor);
}

void MeshAtlas::Describe(engine::Fields& fields) {
    fields.Add("atlas", &MeshAtlas::mAtlas)
        .Add("sprite", &MeshAtlas::mSpriteName)
        .Add("pivot", &MeshAtlas::pivot)
        .Add("meshScale", &MeshAtlas::mScale)
        .Add("colorTintState", &MeshAtlas::colorTintState)
        .Add("color", &MeshAtlas::mColor);
}
