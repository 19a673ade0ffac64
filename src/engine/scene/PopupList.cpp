#include "engine/scene/PopupList.h"

#include "engine/render/Screen.h"
#include "engine/scene/Action.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Panel.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Sprite.h"

namespace engine {

namespace {

constexpr int ListDepth = 10'000;  // in front of every window
constexpr float Margin = 8;

}  // namespace

int PopupList::ValueIndex() const {
    const auto found = std::find(Items.begin(), Items.end(), m_value);
    return found == Items.end() ? -1 : static_cast<int>(found - Items.begin());
}

void PopupList::SetValue(std::string_view value) {
    if (m_value == value) return;
    m_value = value;
    Show();
    RunChange<PopupList>("popup list", m_change, m_value);
}

void PopupList::Show() {
    if (!Shown) Shown = Owner().GetBelow<Label>();
    if (Shown) Shown->SetText(m_value);
}

void PopupList::Open() {
    if (IsOpen() || Items.empty()) return;
    const Object owner = Owner();
    const Ref<Widget> widget = owner.Get<Widget>();
    const float width = widget ? widget->Width() : 200;
    const float full = Items.size() * ItemHeight;
    const float height = std::min(full, Screen::Height() * 0.6f);

    m_list = Object::Create("PopupList", owner);
    m_list.Add<Panel>()->SetDepth(ListDepth);
    // A touch beside the list closes it.
    const Object cover = Object::Create("Cover", m_list);
    cover.Add<BoxCollider>()->Size = {10'000, 10'000, 0};
    const Ref<PopupList> self = this;
    cover.Add<Button>()->SetClick([self] {
        if (self) self->Close();
    });

    const Ref<Sprite> background = Object::Create("Background", m_list).Add<Sprite>();
    background->SetSprite(Family, BackgroundSprite);
    background->Type = FillType::Sliced;
    background->SetColor(BackgroundColor);
    background->SetSize({width + 2 * Margin, height + 2 * Margin});

    const Object rows = Object::Create("Rows", m_list);
    const Ref<Panel> panel = rows.Add<Panel>();
    panel->SetDepth(ListDepth + 1);
    panel->Clips = true;
    panel->ClipSize = {width, height};
    const Ref<ScrollView> scroll = rows.Add<ScrollView>();
    scroll->OnlyIfNeeded = true;
    for (size_t i = 0; i < Items.size(); ++i) {
        const Object row = Object::Create(Items[i], rows);
        row.SetLocalPosition({0, (height - ItemHeight) / 2 - i * ItemHeight});
        const Ref<Label> label = row.Add<Label>();
        label->SetSize({width, ItemHeight});
        label->SetFontSize(FontSize);
        label->SetColor(ItemColor);
        label->SetText(Items[i]);
        row.Add<BoxCollider>();
        row.Add<Button>()->SetClick([self, item = Items[i]] {
            if (!self) return;
            self->Close();
            self->SetValue(item);
        });
    }
    // Below the button, or above it where there is no room.
    const float below = -((widget ? widget->Height() : ItemHeight) + height) / 2 - Margin;
    const bool fits = owner.ToWorld(Vector2{0, below - height / 2}).y > -Screen::Height() / 2.0f;
    m_list.SetLocalPosition({0, fits ? below : -below});
    cover.SetPosition({0, 0});
}

void PopupList::Close() {
    if (m_list) m_list.Destroy();
    m_list = {};
}

void PopupList::OnClick() {
    IsOpen() ? Close() : Open();
}

void PopupList::Describe(Fields& fields) {
    fields.Add("items", &PopupList::Items)
        .Add("value", &PopupList::m_value)
        .Add("label", &PopupList::Shown)
        .Add("atlas", &PopupList::Family)
        .Add("background", &PopupList::BackgroundSprite)
        .Add("backgroundColor", &PopupList::BackgroundColor)
        .Add("itemColor", &PopupList::ItemColor)
        .Add("fontSize", &PopupList::FontSize)
        .Add("itemHeight", &PopupList::ItemHeight);
}

}  // namespace engine
