// The bag: what the player owns, what it does and how long it lasts. Hearts can be used here.
#pragma once

#include <optional>

#include "economy/GameUserItemManager.h"
#include "engine/scene/Label.h"
#include "engine/scene/Tween.h"
#include "ui/UIGridController.h"
#include "ui/UIWindow.h"

class UIBaggage : public UIWindow {
public:
    void OnCreate() override;
    void OnShow() override;
    void OnRecordChanged() override { RefreshItems(); }
    void OnHide() override;
    void OnUpdate() override;

    // "1 day 2 h 5 min", in the player's language.
    static std::string GetTimeCountDownString(engine::TimeSpan span);

private:
    using Entry = GameUserItemManager::GameUserItem;

    class Card : public UIGridItem {
    public:
        Card(UIBaggage& bag, Entry entry) : m_bag(bag), m_entry(std::move(entry)) {}
        void InitUI() override;

    private:
        UIBaggage& m_bag;
        Entry m_entry;
    };

    void RefreshItems();
    void Select(const Entry& entry, engine::Object card);
    void HideIntro();
    // The chosen item helps now, which may change while the player reads what it does.
    bool CanUse() const;
    void OfferUse() const;
    void UseItem();

    std::optional<UIGridController<Card>> m_items;
    engine::Ref<engine::TweenScale> m_introBoard;
    engine::Ref<engine::Label> m_timeCountDown;
    float m_originTimeCountY = 0;
    Entry m_currentItem;
    double m_lastupdatetime = 0;  // of the time that is left
};
