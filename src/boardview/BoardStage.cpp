/*
 * Builds the objects that a level's board is drawn with and hands out places and copies in them.
 * Where textures can be drawn to, the floors live under a separate clip root, and
 * PrepareBackground turns them into one picture shown by m_zoneClip. ForgetBackground lets go of
 * that picture when a level is left, and KeepBackground can show it again for as long as something
 * still holds it.
 */
#include "boardview/BoardStage.h"

#include "anim/RenderTex.h"
#include "board/BoardGeometry.h"
#include "core/BaseApplication.h"
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

BoardStage::BoardStage() {
    LoadGameArea();
    GameZonePanel = Part("GameZonePanel");
    m_zoneClip = Part("ZoneClip").Get<engine::Picture>();
    GridPanel = Part("GridPanel");
    CapsPool = Part("CapsPool");
    GridInstance = Part("GridInstance");
    Floor = Part("Floor");
    Rope = Part("Rope");
    SelectFrame = Part("SelectFrame");
    ShadowSprite = Part("ShadowSprite");
    ExchangeHand = Part("ExchangeItemHand");
    ExtraScoreMark = Part("ExtraScoreMark");
    // The names count from 1: Angles[0] is Angle1 and the last one Angle16.
    for (size_t i = 0; i < Angles.size(); ++i) Angles[i] = Part("Angle" + std::to_string(i + 1));
    // Has to come after the parts are found, as it puts the clip root's panel in place of
    // GameZonePanel.
    if (RenderTex::IsSuppoort()) LoadClipRoot();
    GameArea.SetActive(false);
}

BoardStage::~BoardStage() {
    for (const engine::Object& object : {GameArea, m_dust, m_clipRoot})
        if (object) object.Destroy();
}

void BoardStage::LoadGameArea() {
    engine::Log::Info("Load game area");
    const engine::Object anchor = engine::Scene::FindAny("GameRoot/TopLeftAnchor");
    GameArea = engine::Templates::Instantiate("StartObjects/GameArea", anchor);
    if (!GameArea) throw engine::Error("the game area's template is missing");
    // Without a game camera there is no dust, and m_dust stays empty.
    if (!GlobalVars::cameraGame) return;
    m_dust = engine::Templates::Instantiate("StartObjects/BgDust", GlobalVars::cameraGame);
    if (m_dust) m_dust.SetActive(false);
}

// The clipped part of the board lies where the game area lies, so that a cell has the same place in both.
void BoardStage::LoadClipRoot() {
    m_clipRoot = engine::Templates::Instantiate("StartObjects/ClipRoot");
    if (!m_clipRoot) throw engine::Error("the clip root's template is missing");
    GameZonePanel = m_clipRoot.Child("Root");
    GameZonePanel.SetPosition(GameArea.Position());
}

void BoardStage::PrepareBackground() {
    if (!m_clipRoot) return;
    // Hidden until the new picture is there, so that the old one does not show meanwhile.
    m_zoneClip->Owner().Parent().SetActive(false);
    const engine::Ref<RenderTex> camera = m_clipRoot.Get<RenderTex>("Camera");
    // Holds this, so the stage must still exist when the picture is done.
    camera->Clip([this, camera] {
        const engine::Vector2 size{static_cast<float>(engine::Screen::Width()),
                                   static_cast<float>(engine::Screen::Height())};
        m_zoneClip->SetTexture(camera->Screen);
        m_zoneClip->SetSize(size);
        // Puts the middle of the picture half a screen right of and below the origin: 320, -568
        // for a screen of 640 by 1136.
        m_zoneClip->Owner().SetLocalPosition({size.x / 2, -size.y / 2});
        m_zoneClip->Owner().Parent().SetActive(true);
    });
}

void BoardStage::ForgetBackground() {
    if (!m_clipRoot) return;
    m_zoneClip->SetTexture(nullptr);
    const engine::TexturePtr last = std::exchange(m_clipRoot.Get<RenderTex>("Camera")->Screen, nullptr);
    // A weak reference, so that it does not keep the texture's memory itself; the empty task below
    // does that for a short while.
    m_lastClip = last;
    BaseApplication::RunInMainThread(engine::Free([last] {}));  // keeps it until the next frame
}

void BoardStage::KeepBackground() const {
    const engine::TexturePtr last = m_lastClip.lock();
    // Empty when no level was left before or the texture has been freed since.
    if (!last) return;
    m_zoneClip->SetTexture(last);
    m_zoneClip->Owner().Parent().SetActive(true);
}

engine::Object BoardStage::Part(std::string_view name) const {
    const engine::Object part = GameArea.Find(name);
    if (!part) throw engine::Error("the game area has no " + std::string(name));
    return part;
}

engine::Vector3 BoardStage::PlaceOf(Position cell) {
    // Rows count downwards, but the scene's y grows upwards.
    return {BoardGeometry::GetXPos(cell), -BoardGeometry::GetYPos(cell)};
}

engine::Object BoardStage::CopyTo(engine::Object original, Position cell) {
    const engine::Object copy = original.CloneInPlace();
    copy.SetLocalPosition(PlaceOf(cell));
    // Shown only after it has its place, so it never appears where the template lies.
    copy.SetActive(true);
    return copy;
}
