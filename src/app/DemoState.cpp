#include "app/DemoState.h"

#include "core/BaseApplication.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"

namespace {

engine::Object OnScreen(const std::string& prefab) {
    return engine::Templates::Instantiate(prefab, engine::Scene::FindAny("UIRoot/CenterAnchor"));
}

}  // namespace

class DemoState::Panel : public ModalWindow {
public:
    Panel(DemoState& state, int number) : m_name("DemoPanel" + std::to_string(number)) {
        m_object = OnScreen("UIPrefab/DemoPanel");
        m_object.SetName(m_name);
        m_object.SetActive(false);
        m_object.Get<engine::Label>("Title")->SetText("Panel " + std::to_string(number));
        m_object.Get<engine::Button>("MoreBtn")->SetClick([&state] { state.OpenPanel(); });
        m_object.Get<engine::Button>("CloseBtn")->SetClick([&state] { state.ClosePopUpWindow(true, false); });
    }
    ~Panel() override { m_object.Destroy(); }

    void ShowWindow() override { m_object.SetActive(true); }
    void HideWindow(bool bShowEffect) override { m_object.SetActive(false); }
    void HideWindow(engine::Call onHidden) override {
        HideWindow(true);
        onHidden();
    }
    bool Visible() const override { return m_object.IsActive(); }
    const std::string& TemplateName() const override { return m_name; }

private:
    std::string m_name;
    engine::Object m_object;
};

DemoState::DemoState() = default;
DemoState::~DemoState() = default;

void DemoState::DoInitState() {
    if (!m_screen) {
        m_screen = OnScreen("UIPrefab/DemoScreen");
        m_screen.Get<engine::Button>("OpenBtn")->SetClick([this] { OpenPanel(); });
    }
    m_screen.SetActive(true);
    const engine::Ref<engine::Label> delayed = m_screen.Get<engine::Label>("DelayedText");
    Timer::AddDelayFunc(1.5, engine::Free([delayed] { delayed->SetText("Here it is!"); }));
    StartCounting();
}

void DemoState::OpenPanel() {
    const int number = SubWindowCount() + (GetPopUpWindow() != nullptr ? 2 : 1);
    while (static_cast<int>(m_panels.size()) < number)
        m_panels.push_back(std::make_unique<Panel>(*this, static_cast<int>(m_panels.size()) + 1));
    PopUpSubWindow(m_panels[number - 1].get());
}

void DemoState::StartCounting() const {
    const engine::Ref<engine::Label> text = m_screen.Get<engine::Label>("JobText");
    const auto primes = std::make_shared<int>(0);
    BaseApplication::RunAsync(
        [primes] {
            constexpr int Last = 10'000;
            std::vector<bool> isComposite(Last + 1);
            for (int number = 2; number <= Last; ++number) {
                if (isComposite[number]) continue;
                ++*primes;
                for (int multiple = number * 2; multiple <= Last; multiple += number) isComposite[multiple] = true;
            }
        },
        engine::Free([text, primes] { text->SetText(std::to_string(*primes) + " primes below 10 000"); }));
}
