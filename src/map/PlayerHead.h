// The player's head on the map.
#pragma once

#include "engine/render/Texture.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Object.h"

class PlayerHead {
public:
    // From a stage, a gate or a portal to the head that stands there.
    static constexpr engine::Vector3 Offset{0, 6, 4};

    explicit PlayerHead(engine::Object head);

    void Show(bool visible) const;
    void PutAt(engine::Object place) const { m_headTrans.SetPosition(place.Position() + Offset); }
    // On the straight way between two places; 0 is the first.
    void PutBetween(engine::Object from, engine::Object to, float part) const;
    engine::Vector3 Position() const { return m_headTrans.LocalPosition(); }
    // The head hops from place to place while it is moved.
    void Hop() const { m_hops->Play("HeadHop"); }
    // A portal swallows it, until it is shown again.
    void Dive() const { m_hops->Play("HeadDive"); }

    // The picture that was downloaded, else the head that the player has chosen.
    void RefreshMySocialHead() const;

    // Puts a texture on the mesh of that object.
    static void SetPicture(engine::Object mesh, engine::TexturePtr picture);

private:
    engine::Object m_headTrans;
    engine::Ref<engine::ClipPlayer> m_hops;
};
