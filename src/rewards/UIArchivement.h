// The achievements, in two tabs. Those whose reward can be claimed stand first; a tab counts them.
#pragma once

#include <vector>

#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Sprite.h"
#include "rewards/ArchivementData.h"
#include "ui/TabBar.h"
#include "ui/UIWindow.h"

class UIArchivement : public UIWindow {
public:
    void OnCreate() override;
    void OnOpen() override;
    void OnShow() override;
    void OnRecordChanged() override { m_needRefreshList = true; }
    void OnHide() override;
    void OnUpdate() override;

private:
    void SelectTab(int tab);
    void ShowList();
    void FillRow(engine::Object row, const ArchivementData& achievement);
    static void ShowStars(engine::Object row, const ArchivementData& achievement);
    static void ShowProgress(engine::Object row, const ArchivementData& achievement);
    void OnClaim(ArchivementIDEnum id, engine::Object picture);

    TabBar m_tabs;
    int m_tab = -1;
    std::vector<engine::Object> m_list;  // the rows
    engine::Ref<engine::Grid> m_grid;
    bool m_needRefreshList = false;
};
