// The players of the challenge's room by rank, as its lobby and the window of its reward show them: the best twenty, or
// the best ten and those around the player. His own row stays at the edge of the list while his place is out of sight.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/Object.h"
#include "play/CloudChallenge.h"
#include "social/RankRow.h"
#include "ui/ListRows.h"

class UIWindow;

class ChallengeRanks {
public:
    // The window has the template Parts/ChallengeRanks.
    explicit ChallengeRanks(const UIWindow& window);

    // Shows the ranking that ChallengeRun has now. Where other players are in it than before, the list is at its top.
    void DisplayList();
    // Every frame.
    void Update() const;

    // Of the row at that place of the list, from 0.
    static int RankOfRow(int row, int myRank);

private:
    void ShowTop();
    void ShowOwn(engine::Object row, int rank, CloudChallenge own);
    static void RefreshRankItem(engine::Object row, RankRow shown, const CloudChallenge& player);

    engine::Ref<ListRows> m_rows;
    std::vector<std::string> m_players;  // whom the list shows
    engine::Object m_myRankItem, m_myRow, m_nobody;
    engine::Object m_highest, m_lowest;  // how far the own row goes
};
