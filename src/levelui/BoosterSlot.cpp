/*
 * Shows one booster's state on its button. Refresh reads the player's entry for the item and
 * derives visibility, count, badge and frame from it. The constructor looks up the parts once, so
 * the button must already have them.
 */
#include "levelui/BoosterSlot.h"

#include "core/GlobalVars.h"
#include "economy/GameUserItemManager.h"
#include "play/LevelKind.h"

namespace {

using Type = GameUserItemManager::UserItemType;

// A badge for what isn't the player's own for ever; the empty one hides it.
const char* BadgeOf(Type type) {
    switch (type) {
        case Type::Time:
            return "Icon_LimitedTime";
        case Type::PetItem:
            return "Icon_Companions";
        case Type::FreeBox:
            return "ImgFreeItem";
        default:
            return "";
    }
}

}  // namespace

BoosterSlot::BoosterSlot(PurchasedItem item, engine::Object button)
    : Item(item),
      Button(button),
      Way(button.Get<engine::TweenPosition>()),
      Place(button.LocalPosition()),
      m_frame(button.Get<engine::ParticleSystem>("Frame")),
      m_typeIcon(button.Get<engine::Sprite>("TypeIcon")),
      m_countBoard(button.Get<engine::Sprite>("CountBoard")),
      m_count(button.Get<engine::Label>("Count")) {
    button.Get<engine::Sprite>("ItemIcon")->SetSprite(NameOf(item));
}

bool BoosterSlot::Refresh(bool isPointedAt) const {
    // One of the three is enough: in a run, locked boosters are seen too.
    const bool isSeen =
        GlobalVars::DeveloperMode || LevelKind::Current().IsOfRun() || GameUserItemManager::IsUnlocked(Item);
    Button.SetActive(isSeen);
    GameUserItemManager* items = GameUserItemManager::Instance;
    // Without an item manager the button can be seen, but its count and badge stay as they were.
    if (!isSeen || items == nullptr) return isSeen;
    const GameUserItemManager::GameUserItem* entry = items->GetItem(Item);
    // Without an entry the slot counts as normal and gets no badge.
    const Type type = entry == nullptr ? Type::Normal : entry->Type;
    const int count = items->GetItemCountByItemType(Item, type);
    m_count->SetText(count == 0 ? std::string("+") : std::to_string(count));
    m_countBoard->SetSprite(type == Type::Normal ? "item-unmber-bg" : "item-free-unmber-bg");
    m_typeIcon->Owner().SetActive(type != Type::Normal);
    m_typeIcon->SetSprite(BadgeOf(type));
    // Also puts the frame out when no reason for it is left.
    Highlight(isPointedAt || type == Type::PetItem || type == Type::FreeBox);
    return true;
}

void BoosterSlot::Highlight(bool on) const {
    // Repeated refreshes would otherwise start the effect anew each time.
    if (on == IsHighlighted()) return;
    m_frame->Owner().SetActive(on);
    if (on) m_frame->Play();
}

bool BoosterSlot::IsHighlighted() const {
    // The frame's own state is the only record, so the two can't disagree.
    return m_frame->Owner().IsActive();
}
