#include "map/MapArea.h"

#include "engine/base/Log.h"
#include "engine/render/Atlas.h"
#include "engine/scene/Templates.h"
#include "leveldata/MapAreas.h"
#include "ui/UIToolkits.h"

namespace {

std::string NameOfArea(int index) {
    return "MapArea" + std::to_string(index + 1);
}

}  // namespace

std::unique_ptr<MapArea> MapArea::Load(int index, engine::Object map) {
    const std::string name = "Map/" + NameOfArea(index);
    const engine::Object root = engine::Templates::Instantiate(name, map);
    if (!root) {
        engine::Log::Error(name + "is null");
        return nullptr;
    }
    root.SetLocalPosition({});
    return std::unique_ptr<MapArea>(new MapArea(index, root));
}

MapArea::MapArea(int index, engine::Object root) : m_index(index), m_root(root) {
    UIToolkits::SetActive(root.Find("RidleStages"), false);
    if (const engine::Object buttons = root.Find("StageButtons"))
        for (int i = 1; i <= buttons.ChildCount(); ++i)
            m_mapStages.push_back(buttons.Child("Stage" + std::to_string(i)));
    m_portalToNextArea = root.Find("PortalToNextArea");
    m_portalToNextAreaEffect = root.Find("PortalToNextAreaEffect");
    m_portalToLastArea = root.Find("PortalToLastArea");
}

MapArea::~MapArea() {
    if (m_root) m_root.DestroyNow();
}

void MapArea::ForgetPictures(int index) {
    engine::Templates::Release("Map/" + NameOfArea(index));
    engine::Atlas::Release(NameOfArea(index));
}

bool MapArea::HasItsPictures() const {
    bool areThere = true;
    for (const std::string& family : {std::string("Map"), NameOfArea(m_index)})
        for (const auto& sprite : engine::Atlas::Get(family)->Sprites()) areThere &= sprite->Page->ReadAhead();
    return areThere;
}

int MapArea::FirstStage() const {
    return MapAreas::FirstStage(m_index);
}
int MapArea::LastStage() const {
    return MapAreas::LastStage(m_index);
}

engine::Object MapArea::Button(int stage) const {
    const size_t place = stage - FirstStage();
    return Holds(stage) && place < m_mapStages.size() ? m_mapStages[place] : engine::Object();
}

engine::Object MapArea::Gate(int number) const {
    return m_root.Find("Blocker" + std::to_string(number));
}
engine::Object MapArea::PassedGate(int number) const {
    return m_root.Find("Blocker" + std::to_string(number) + "Passed");
}

void MapArea::ShowPortalToNextArea(bool open) const {
    UIToolkits::SetActive(m_portalToNextArea, open);
    UIToolkits::SetActive(m_portalToNextAreaEffect, open);
}

void MapArea::ShowFinished(bool isFinished) const {
    UIToolkits::SetActive(m_root.Find("UntilFinished"), !isFinished);
    UIToolkits::SetActive(m_root.Find("OnceFinished"), isFinished);
}
