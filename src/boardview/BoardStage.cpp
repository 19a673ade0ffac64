#include "boardview/BoardStage.h"

#include "board/BoardGeometry.h"
#include "core/GlobalVars.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

BoardStage::BoardStage() {
    LoadGameArea();
    GameZonePanel = Part("GameZonePanel");
    GridPanel = Part("GridPanel");
    CapsPool = Part("CapsPool");
    GridInstance = Part("GridInstance");
    Floor = Part("Floor");
    Rope = Part("Rope");
    SelectFrame = Part("SelectFrame");
    ShadowSprite = Part("ShadowSprite");
    ExchangeHand = Part("ExchangeItemHand");
    ExtraScoreMark = Part("ExtraScoreMark");
    for (size_t i = 0; i < Angles.size(); ++i) Angles[i] = Part("Angle" + std::to_string(i + 1));
    GameArea.SetActive(false);
}

BoardStage::~BoardStage() {
    for (const engine::Object& object : {GameArea, m_dust})
        if (object) object.Destroy();
}

void BoardStage::LoadGameArea() {
    engine::Log::Info("Load game area");
    const engine::Object anchor = engine::Scene::FindAny("GameRoot/TopLeftAnchor");
    GameArea = engine::Templates::Instantiate("StartObjects/GameArea", anchor);
    if (!GameArea) throw engine::Error("the game area's template is missing");
    if (!GlobalVars::cameraGame) return;
    m_dust = engine::Templates::Instantiate("StartObjects/BgDust", GlobalVars::cameraGame);
    if (m_dust) m_dust.SetActive(false);
}

engine::Object BoardStage::Part(std::string_view name) const {
    const engine::Object part = GameArea.Find(name);
    if (!part) throw engine::Error("the game area has no " + std::string(name));
    return part;
}

engine::Vector3 BoardStage::PlaceOf(Position cell) {
    return {BoardGeometry::GetXPos(cell), -BoardGeometry::GetYPos(cell)};
}

engine::Object BoardStage::CopyTo(engine::Object original, Position cell) {
    const engine::Object copy = original.CloneInPlace();
    copy.SetLocalPosition(PlaceOf(cell));
    copy.SetActive(true);
    return copy;
}
