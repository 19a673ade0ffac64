/*
 * Builds a list of rows below the outermost object when the button is clicked, and takes it down
 * again on a choice, a touch beside it or a second click. Open puts a cover, a background and
 * clipped rows below m_list, which also serves as the sign that the list is open. A click on a row
 * closes the list and then sets the value, which updates the label and runs the change action.
 */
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
constexpr float ListMargin = 8;

}  // namespace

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
    // At most 60% of the screen's height: on a screen 1000 high, 20 rows of 40 want 800 but get
    // 600, and the rest is reached by scrolling.
    const float height = std::min(Items.size() * ItemHeight, Screen::Height() * 0.6f);

    // Below the root, so that no panel around the button clips it.
    Object root = owner;
    while (root.Parent()) root = root.Parent();
    m_list = Object::Create("PopupList", root);
    m_list.Add<Panel>()->SetDepth(ListDepth);
    const Object cover = AddCover();

    const Ref<Sprite> background = Object::Create("Background", m_list).Add<Sprite>();
    background->SetSprite(Family, BackgroundSprite);
    background->Type = FillType::Sliced;
    background->SetColor(BackgroundColor);
    background->SetSize({width + 2 * ListMargin, height + 2 * ListMargin});

    AddRows({width, height});

    // Below the button, or above it where there is no room.
    const float below = -((widget ? widget->Height() : ItemHeight) + height) / 2 - ListMargin;
    // Positions are centres, so a button 60 high and a list 200 high are (60 + 200) / 2 + 8 = 138
    // apart. The list fits if its lower edge stays above the screen's, at minus half the height.
    const bool fits = owner.Position().y + below - height / 2 > -Screen::Height() / 2.0f;
    m_list.SetPosition(owner.Position() + Vector3(0, fits ? below : -below));
    // Moving m_list took the cover along, so it goes back to the middle of the world.
    cover.SetPosition({0, 0});
}

Object PopupList::AddCover() {
    const Object cover = Object::Create("Cover", m_list);
    cover.Add<BoxCollider>()->Size = {10'000, 10'000, 0};
    // The list doesn't hang below this object, so the click asks a Ref whether the popup still
    // exists.
    cover.Add<Button>()->SetClick([self = Ref<PopupList>(this)] {
        if (self) self->Close();
    });
    return cover;
}

void PopupList::AddRows(Vector2 size) {
    const Object rows = Object::Create("Rows", m_list);
    const Ref<Panel> panel = rows.Add<Panel>();
    panel->SetDepth(ListDepth + 1);
    panel->Clips = true;
    panel->ClipSize = size;
    rows.Add<ScrollView>()->OnlyIfNeeded = true;
    for (size_t i = 0; i < Items.size(); ++i) {
        const Object row = Object::Create(Items[i], rows);
        // Rows are placed by their centres from the top: in a height of 200, rows of 40 stand at
        // 80, 40, 0 and so on.
        row.SetLocalPosition({0, (size.y - ItemHeight) / 2 - i * ItemHeight});
        const Ref<Label> label = row.Add<Label>();
        label->SetSize({size.x, ItemHeight});
        label->SetFontSize(FontSize);
        label->SetColor(ItemColor);
        label->SetText(Items[i]);
        row.Add<BoxCollider>();
        // The text is copied, since Items may change while the list is open. Closing first lets
        // the change action find the list closed.
        row.Add<Button>()->SetClick([self = Ref<PopupList>(this), item = Items[i]] {
            if (!self) return;
            self->Close();
            self->SetValue(item);
        });
    }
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
