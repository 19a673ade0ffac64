// The other rooms of the challenge: how full each is, who leads there, and a way in.
#pragma once

#include <array>

#include "engine/scene/Button.h"
#include "social/ChallengeResults.h"
#include "ui/ListRows.h"
#include "ui/UIWindow.h"

class UIChallengeRoomList : public UIWindow {
public:
    // What the player wants to see: all rooms, or those of a level.
    enum class FilterType { Recomanded, Star1, Star2, Star3 };

    void OnCreate() override;
    void OnShow() override;

private:
    void RefreshData(FilterType filter);
    void RefreshItem(engine::Object row, const CloudRoom& room);
    void RefreshMyItem() const;
    void Join(int room);
    void ChangeRoom(int room);

    std::array<engine::Ref<engine::Button>, 4> m_filters;
    engine::Ref<ListRows> m_rows;
};
