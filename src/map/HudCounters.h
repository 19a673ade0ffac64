// The player's coins, pet points and hearts at the top of the screen.
#pragma once

#include "ui/HudManager.h"
#include "ui/NumberDrawer.h"

class HudCounters : public engine::Living {
public:
    HudCounters(engine::Object hud, HudManager& manager);

    // To what the player has, but for what is still flying there.
    void RollCoins() { m_coinNumber->SetNumber(ShownCoins(), 0.2f); }
    void RollPetPoints() { m_campaionPointNumber->SetNumber(ShownPetPoints(), 0.1f); }
    void ShowAtOnce();

    // The hearts, and the time to the next one; one more while the lost one is still to be seen. While they are free,
    // none can be added.
    void RefreshHeart(bool showFakeHeart, bool canAdd);

private:
    int ShownCoins() const;
    int ShownPetPoints() const;
    void ShowFreeHearts();
    void ShowHearts(int count);
    void OnAddHeart();
    void OnAddCoins();

    HudManager& m_manager;
    engine::Ref<NumberDrawer> m_coinNumber, m_campaionPointNumber;
    engine::Ref<engine::Sprite> Heart;
    engine::Ref<engine::Label> m_heartNum, m_heartTime;
    engine::Object m_maxHeart, m_addHeartBtn;
};
