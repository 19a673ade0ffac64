// Who has earned the most reputation in this week's challenges. A tap on a row shows the player behind it, and each of
// the others can be liked here. The player's own row stays in view.
#pragma once

#include "social/WeekRanking.h"
#include "ui/ListRows.h"
#include "ui/UIWindow.h"

class UIWeekRankList : public UIWindow {
public:
    void OnCreate() override;
    // Asks for the list; the window goes, with a message, where there is none.
    void OnOpen() override;
    void OnShow() override;
    void OnUpdate() override;

private:
    void RefreshData();
    void DisplayList();
    void RefreshRankItem(engine::Object row, int rank, const CloudChallengeMonthData& player);

    engine::Ref<ListRows> m_rows;
    engine::Object m_myRankItem;         // lies over the player's row of the list, or at the edge behind which that is
    engine::Object m_myRow;              // none while it is still to be made
    engine::Object m_highest, m_lowest;  // where the own row stays at the edges
    bool m_isLoading = false;
};
