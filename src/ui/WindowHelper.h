// While a window waits for data, placeholders with counting dots stand in for the parts that are still empty.
//
//     WindowHelper::LoadingData(*this, true, WhileOpen([this] { ShowOffline(); }));
//     …
//     WindowHelper::LoadingData(*this, false);
#pragma once

#include <map>
#include <vector>

#include "engine/base/Life.h"
#include "engine/scene/Label.h"

class UIWindow;

// A placeholder in a template.
class LoadingConnector : public engine::Component {
public:
    engine::Ref<engine::Label> loadingLabel;  // shows the dots; may be missing
    engine::Object transfromToLoad;           // what it stands in for
    float loadingTextAnimInterval = 0.5f;     // seconds a dot

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

private:
    int m_lastCount = 0;
};

class WindowHelper {
public:
    using Placeholders = std::vector<engine::Ref<LoadingConnector>>;

    // Shows or hides all placeholders of the window, or the given ones. The action runs once if they are still shown
    // after 15 s. Each window has one such action: a later call for it takes its place or drops it.
    static void LoadingData(const UIWindow& popwindow, bool bShowWindow, engine::Call timeOutFunc = {});
    static void LoadingData(const UIWindow& popwindow, const Placeholders& loadingItemList, bool bShowWindow,
                            engine::Call timeOutFunc = {});

    // Every fixed step.
    static void Update();

private:
    struct TimeOut {
        double Time = 0;  // on the application clock
        engine::Call Action;
    };
    static inline std::map<const UIWindow*, TimeOut> m_timeOuts;
};
