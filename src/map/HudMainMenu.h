// The main menu of the heads-up display: one button that unfolds the others. On the map they lead to settings, bag and
// achievements; in a level, which pauses meanwhile, they switch sound and music, help, and lead out.
#pragma once

#include <vector>

#include "engine/base/Life.h"
#include "engine/scene/Button.h"
#include "engine/scene/Tween.h"

class HudMainMenu : public engine::Living {
public:
    explicit HudMainMenu(engine::Object hud);

    // The group comes, folded, or goes.
    void Prepare(bool isShown);
    // True once after the player has come from the map into a level, or back: it comes anew then.
    bool HasOtherScreen() const;
    bool IsUnfolded() const { return m_isUnfolded; }
    // Unfolds it, or folds it again. Refused while the board or the head on the map moves.
    void OnMainBtn();
    // Asks whether to leave the level, or the game.
    void OnQuitClicked();

    // The menu shows the bag, into which items fly. Answers the seconds until it is open.
    double OpenForBag();
    // Folds the menu after a moment, and a little later for a greater `stay`: the number of items that came together.
    void CloseBag(int stay, engine::Call closed);

    void RefreshIcons() const;
    // Every fixed step while it is shown: how many achievements can be claimed.
    void RefreshBadge();

private:
    using Buttons = std::vector<engine::Ref<engine::TweenPosition>>;

    const Buttons& Shown() const;
    // From the lower left corner.
    void PutTo(engine::Vector2 place) const;
    void Unfold(bool isUnfolded);
    static void ShowButtons(const Buttons& buttons, bool isShown);
    void EnableButtons(bool enabled) const;
    double LengthOf(const char* button) const;
    void BindButtons(engine::Object hud);

    engine::Object m_hud, m_menu, m_flyBag;
    engine::Ref<engine::TweenAlpha> m_mainMask;
    Buttons m_inLevel, m_onMap;
    bool m_isShown = false, m_isUnfolded = false;
    bool m_isInLevel = false;  // what it was prepared for
    int m_badge = -1;          // the number that is shown
};
