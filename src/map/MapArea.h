// The area of the map that is loaded, as its template "Map/MapArea1", "Map/MapArea2" … has it. Its end destroys the
// objects at once, with everything that stands on them.
#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Object.h"

class MapArea {
public:
    // Null, and an error in the log, where there is no such template.
    static std::unique_ptr<MapArea> Load(int index, engine::Object map);
    ~MapArea();
    // Gives the memory of an area back that is no longer loaded.
    static void ForgetPictures(int index);
    MapArea(const MapArea&) = delete;
    MapArea& operator=(const MapArea&) = delete;

    // Whether the map's pictures are there; has the missing ones read.
    bool HasItsPictures() const;

    int Index() const { return m_index; }
    engine::Object Root() const { return m_root; }

    // The stages that lie here.
    int FirstStage() const;
    int LastStage() const;
    bool Holds(int stage) const { return stage >= FirstStage() && stage <= LastStage(); }

    // The buttons in the order of the stages; the template may have more than there are stages.
    const std::vector<engine::Object>& Buttons() const { return m_mapStages; }
    // The stage's button; none for a stage of another area, or where the template lacks it.
    engine::Object Button(int stage) const;

    // By their numbers, from 1. The second one takes the place of a gate that has been passed.
    engine::Object Gate(int number) const;
    engine::Object PassedGate(int number) const;

    // Either may be missing.
    engine::Object PortalToNextArea() const { return m_portalToNextArea; }
    engine::Object PortalToLastArea() const { return m_portalToLastArea; }
    // The way on is open, or closed.
    void ShowPortalToNextArea(bool open) const;
    // Its last stage is won, or not: an area may have something to show for it.
    void ShowFinished(bool isFinished) const;

private:
    MapArea(int index, engine::Object root);

    int m_index;
    engine::Object m_root;
    std::vector<engine::Object> m_mapStages;
    engine::Object m_portalToNextArea, m_portalToNextAreaEffect, m_portalToLastArea;
};
