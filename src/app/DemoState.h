// Stands for the map: a screen on which panels pop up, stack, and close under the back key, while a delayed call and a
// background job come home.
#pragma once

#include <memory>
#include <vector>

#include "core/State.h"
#include "engine/scene/Object.h"

class DemoState : public State {
public:
    DemoState();
    ~DemoState() override;

    void OnBackKey() override { ClosePopUpWindow(true, false); }

protected:
    void DoInitState() override;
    void DoDeInitState() override { m_screen.SetActive(false); }

private:
    class Panel;

    void OpenPanel();
    void StartCounting() const;

    engine::Object m_screen;
    std::vector<std::unique_ptr<Panel>> m_panels;
};
