// The achievements, in two tabs. Those whose reward can be claimed stand first; a tab counts them.
#pragma once

#include <array>
#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Tween.h"
#include "rewards/ArchivementData.h"
#include "ui/UIWindow.h"

class UIArchivement : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { m_needRefreshList = true; }
    void OnHide() override;
    void OnUpdate() override;

private:
    struct Tab {
        ArchivementType type;
        engine::Ref<engine::Button> button;
    };

    void SelectTab(int tab);
    void ShowBadge(const Tab& tab) const;
    void ShowList();
    void FillRow(engine::Object row, const ArchivementData& achievement);
    static void ShowStars(engine::Object row, const ArchivementData& achievement);
    static void ShowProgress(engine::Object row, const ArchivementData& achievement);
    void OnClaim(ArchivementIDEnum id, engine::Object picture);

    std::array<Tab, 2> m_tabs;
    int m_tab = -1;
    std::vector<engine::Object> m_list;  // the rows
    engine::Ref<engine::Grid> m_grid;
    engine::Ref<engine::TweenPosition> m_slidePos;  // under the chosen tab
    bool m_needRefreshList = false;
};
