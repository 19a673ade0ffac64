#include "boardview/BoardOverlays.h"

#include "board/GameArea.h"
#include "board/GameUitil.h"
#include "core/GlobalVars.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "play/GameLogic.h"

namespace {

constexpr float BirthSize = 20;
constexpr int BirthsOnTop = 4;  // the others stand down the left side

std::string NameOf(Position cell) {
    return std::to_string(cell.x) + ", " + std::to_string(cell.y);
}

}  // namespace

void BoardOverlays::Draw() {
    const bool wanted = GlobalVars::ShowXYInfo || GlobalVars::ShowFlagInfo || GlobalVars::EditStageMode;
    if (!wanted && m_usedLabels + m_usedPictures == 0) return;
    m_usedLabels = m_usedPictures = 0;
    if (wanted) {
        DrawCoordinates();
        if (GlobalVars::EditStageMode) {
            for (const Position cell : BoardGeometry::UsedCells()) DrawBirths(cell);
            DrawEditorLabels();
        }
    }
    for (size_t i = m_usedLabels; i < m_labels.size(); ++i) m_labels[i].SetActive(false);
    for (size_t i = m_usedPictures; i < m_pictures.size(); ++i) m_pictures[i].SetActive(false);
}

void BoardOverlays::DrawCoordinates() {
    const GameLogic& logic = *GameLogic::Singleton;
    for (const Position cell : BoardGeometry::UsedCells()) {
        if (logic.PlayingStageData.GridData[cell.x][cell.y] == 0) continue;
        const bool hatches = logic.PlayingStageData.CheckFlag(cell.x, cell.y, GridFlag::FishBirth);
        if (GlobalVars::ShowFlagInfo && hatches)
            Text("hp:" + std::to_string(logic.m_blockArea.Grid(cell).hp), cell, -15, -10);
        else if (GlobalVars::ShowXYInfo)
            Text(NameOf(cell), cell, -15, -10);
    }
}

void BoardOverlays::DrawBirths(Position cell) {
    const auto& births = GameLogic::Singleton->PlayingStageData.ExtendBirths;
    const size_t key = static_cast<size_t>(cell.ToInt());
    if (key >= births.size() || !births[key]) return;
    int i = 0;
    for (const TSpecialBlock kind : *births[key]) {
        const float along = BirthSize * static_cast<float>(i) - 34;
        if (i < BirthsOnTop)
            Picture(GameUitil::GetSpecialImgStr(kind), cell, along, -34);
        else
            Picture(GameUitil::GetSpecialImgStr(kind), cell, -34, along - 60);
        ++i;
    }
}

void BoardOverlays::DrawEditorLabels() {
    Text(GlobalVars::EditStageModeStr, {0, -2}, 0, 0);
    Text(GlobalVars::EditGridModeStr, {0, -1}, 0, 0);
    for (const auto& [key, portal] : GameLogic::Singleton->PlayingStageData.PortalToMap) {
        Text(NameOf(portal->from), portal->from, -15, -10);
        Text(NameOf(portal->to), portal->to, -15, -10);
        Text(NameOf(portal->to), portal->from, -10, 40);
        Text(NameOf(portal->from), portal->to, -10, -60);
    }
}

engine::Object BoardOverlays::Next(std::vector<engine::Object>& objects, size_t& used, const char* name) {
    if (used == objects.size()) objects.push_back(engine::Templates::Instantiate(name, m_stage.GridPanel));
    const engine::Object object = objects[used++];
    object.SetActive(true);
    return object;
}

void BoardOverlays::Text(std::string_view text, Position cell, float x, float y) {
    const engine::Object label = Next(m_labels, m_usedLabels, "StartObjects/OverlayLabel");
    label.Get<engine::Label>()->SetText(text);
    label.SetLocalPosition(BoardStage::PlaceOf(cell) + engine::Vector3(x, -y));
}

void BoardOverlays::Picture(std::string_view sprite, Position cell, float x, float y) {
    const engine::Object picture = Next(m_pictures, m_usedPictures, "StartObjects/OverlaySprite");
    picture.Get<engine::Sprite>()->SetSprite(sprite);
    picture.SetLocalPosition(BoardStage::PlaceOf(cell) + engine::Vector3(x, -y));
}
