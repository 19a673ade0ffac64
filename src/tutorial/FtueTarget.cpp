#include "tutorial/FtueTarget.h"

#include "engine/base/Log.h"
#include "engine/scene/BoxCollider.h"

void FtueTarget::Take(engine::Object object, engine::Object panel) {
    TakeInPlace(object);
    m_isRaised = true;
    m_targetParent = object.Parent();
    m_targetOriPos = object.LocalPosition();
    m_siblingIndex = object.SiblingIndex();
    object.SetParent(panel, true);
    engine::Log::Info("ChangeTargetPanel target = " + object.Name() + " parent = " + panel.Name());
}

void FtueTarget::WaitForTap(std::function<void()> tapped) {
    if (!m_curTarget.Get<engine::BoxCollider>()) return;
    m_curTargetPressReceiver = m_curTarget.Add<PressReceiver>();
    m_curTargetPressReceiver->OnClickFunc = std::move(tapped);
}

void FtueTarget::Return() {
    if (m_curTargetPressReceiver) {
        m_curTargetPressReceiver->OnClickFunc = nullptr;
        m_curTargetPressReceiver->Destroy();
        m_curTargetPressReceiver = {};
    }
    const engine::Object target = std::exchange(m_curTarget, {});
    if (!std::exchange(m_isRaised, false) || !target) return;
    if (!m_targetParent) return target.Destroy();  // its window has gone
    target.SetParent(m_targetParent, true);
    target.SetSiblingIndex(m_siblingIndex);
    target.SetLocalPosition(m_targetOriPos);
    engine::Log::Info("RecoverTargetPanel target = " + target.Name() + " parent = " + m_targetParent.Name());
}
