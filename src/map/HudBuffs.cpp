#include "map/HudBuffs.h"

#include "core/Timer.h"
#include "economy/SubscribeManager.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"

HudBuffs::HudBuffs(engine::Object hud)
    : m_board(hud.Find("BuffBoard")),
      m_score(hud.Find("BuffScore")),
      m_color(hud.Find("BuffColor")),
      m_tip(hud.Get<engine::TweenScale>("BuffTips")) {
    m_score.Get<engine::Button>()->SetClick([this] { ShowTip(m_score, "Subscribe_Reward4"); });
    m_color.Get<engine::Button>()->SetClick([this] { ShowTip(m_color, "Subscribe_Reward5"); });
}

void HudBuffs::Refresh() const {
    const SubscribeManager* subscription = SubscribeManager::Instance;
    m_board.SetActive(subscription != nullptr && subscription->SubscribeValidity());
    m_color.SetActive(subscription != nullptr && subscription->IsRewardItem());
}

void HudBuffs::ShowAll() const {
    m_board.SetActive(true);
    m_color.SetActive(true);
}

void HudBuffs::ShowTip(engine::Object button, const char* text) {
    constexpr double Shown = 1;
    const engine::Object tip = m_tip->Owner();
    tip.SetParent(button);
    tip.SetLocalPosition({96, 10});
    tip.Get<engine::Label>("LabelBuffTips")->SetText(engine::Localization::Get(text));
    tip.SetActive(true);
    m_tip->SetFinished([this, tip] { Timer::AddDelayFunc(Shown, Tied([tip] { tip.SetActive(false); })); });
    m_tip->Restart();
}
