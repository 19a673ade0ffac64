/*
 * Keeps an overlay of texts, sprites and numbers that callers draw anew, by id, for as long as
 * they want to see them. The first call for an id clones a template and starts its show effect;
 * later calls find the same object in mDrawDataMap and update it. Each call marks its entry, and
 * Update takes the mark away again. An entry without a mark plays its hide effect and is then
 * destroyed.
 */
#include "ui/UIDrawer.h"

#include <cmath>

#include "core/TextTable.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Panel.h"
#include "engine/scene/Templates.h"
#include "ui/UIWindowManager.h"

namespace {

// The drawer's own three templates count too, which leaves seven places for others.
constexpr int MostPrefabs = 10;
constexpr int MostRemovals = 100;  // in one update
// Texts and sprites are lifted by this above CurDepth; the digits of numbers aren't.
constexpr int DepthOverBase = 500;

engine::Object Parse(const char* xml) {
    return engine::Templates::Parse(xml, "overlay");
}

// The panel lies over the board, and below the windows around it.
engine::Object PanelAt(UIAnchor place) {
    constexpr int Depth = 40;
    const engine::Object anchor = UIWindowManager::Singleton->GameAnchorObject(place);
    // One panel for each anchor, found again by its name.
    if (const engine::Object panel = anchor.Child("Overlay")) return panel;
    const engine::Object panel = engine::Object::Create("Overlay", anchor);
    panel.Add<engine::Panel>()->SetDepth(Depth);
    return panel;
}

// Place 0 is the units: place 2 of 1234 is 2. The remainder of a negative number is negative, so
// -37 gives 7 only through abs.
int DigitAt(int64_t number, int place) {
    for (; place > 0; --place) number /= 10;
    return static_cast<int>(std::abs(number % 10));
}

}  // namespace

UIDrawer::UIDrawer() {
    // Thrown before anything is made. As the destructor doesn't run for an object whose
    // constructor threw, the first overlay stays in Singleton.
    if (Singleton != nullptr) throw engine::Error("there is an overlay already");
    fontDefaultPrefabID = AddPrefab(
        Parse(R"(<Label name="Text" size="0 30" overflow="Grow" effect="Outline" effectColor="#000000c0"/>)"));
    spriteDefaultPrefabID = AddPrefab(Parse(R"(<Sprite name="Sprite" atlas="UISingle"/>)"));
    numDefaultPrefabID =
        AddPrefab(Parse(R"(<Widget name="Number"><Sprite name="Digit" atlas="UISingle" size="24 30"/></Widget>)"));
    Singleton = this;
}

UIDrawer::~UIDrawer() {
    for (const auto& [id, data] : mDrawDataMap)
        if (data.root) data.root.Destroy();
    // Only the templates made by the constructor are destroyed here; others handed to AddPrefab
    // are left alone.
    for (const int own : {fontDefaultPrefabID, spriteDefaultPrefabID, numDefaultPrefabID})
        if (mPrefabs[own]) mPrefabs[own].DestroyNow();
    Singleton = nullptr;
}

// The id is the place in mPrefabs, so entries must not be removed or reordered while ids are in
// use.
int UIDrawer::AddPrefab(engine::Object prefab) {
    if (mPrefabs.size() == MostPrefabs) throw engine::Error("the overlay has no place for another template");
    mPrefabs.push_back(prefab);
    return static_cast<int>(mPrefabs.size()) - 1;
}

// Finds or makes the entry of an id and marks it as drawn. Null comes back only for a new id with
// an unknown template; for a known id, templateId is ignored. Callers use isNew to set up what is
// fixed from the first call on.
UIDrawer::UIDrawerData* UIDrawer::Draw(const std::string& id, int x, int y, int templateId, engine::Object parent,
                                       bool& isNew) {
    UIDrawerData* data = mDrawDataMap.TryGet(id);
    isNew = data == nullptr;
    if (isNew) {
        if (templateId < 0 || templateId >= static_cast<int>(mPrefabs.size())) {
            engine::Log::Error("Use Undefine PrefabID : " + std::to_string(templateId) + " When Draw " + id);
            return nullptr;
        }
        UIDrawerData made;
        made.root = mPrefabs[templateId].Clone(PanelAt(DefaultAnchor));
        made.root.SetLocalScale(1);
        data = &mDrawDataMap.Add(id, std::move(made));
    }
    // Callers count y downwards, so 30 becomes -30. CurZ takes effect only when x or y changes or
    // the entry is new.
    if (isNew || data->xPos != x || data->yPos != y) {
        data->xPos = x;
        data->yPos = y;
        data->root.SetLocalPosition({static_cast<float>(x), static_cast<float>(-y), CurZ});
    }
    // Without a parent the object stays where it hangs, so it isn't moved back to the default
    // panel.
    if (parent && data->root.Parent() != parent) data->root.SetParent(parent);
    data->DidDrawLastFrame = true;
    return data;
}

void UIDrawer::DrawText(const std::string& id, int x, int y, const std::string& text, int labelID,
                        engine::Object parent, int fontSize) {
    bool isNew = false;
    UIDrawerData* data = Draw(id, x, y, labelID, parent, isNew);
    if (data == nullptr) return;
    const engine::Ref<engine::Label> label = data->root.Get<engine::Label>();
    if (label->Text() != text) label->SetText(text);
    label->SetDepth(CurDepth + DepthOverBase);
    label->SetFontSize(static_cast<float>(fontSize));
    // Last, so that the effect begins with the text and size in place.
    if (isNew) data->Show();
}

void UIDrawer::DrawText(const std::string& stringKeyName, int x, int y, engine::Object parent, int fontSize) {
    // The key is the id as well, so drawing one key at two places moves a single object.
    DrawText(stringKeyName, x, y, TextTable::Singleton->GetString(stringKeyName), parent, fontSize);
}

engine::Ref<engine::Sprite> UIDrawer::DrawSprite(const std::string& id, int x, int y, const std::string& spriteName,
                                                 int templateId, int width, int height, engine::Object parent) {
    bool isNew = false;
    UIDrawerData* data = Draw(id, x, y, templateId, parent, isNew);
    if (data == nullptr) return {};
    const engine::Ref<engine::Sprite> sprite = data->root.Get<engine::Sprite>();
    // The sprite's name and size count in the first call only; later changes go through the
    // returned sprite. With width and height both 0, the picture's own size is used.
    if (isNew) {
        sprite->SetSprite(spriteName);
        if (width != 0 || height != 0)
            sprite->SetSize({static_cast<float>(width), static_cast<float>(height)});
        else
            sprite->UseNaturalSize();
        data->Show();
    }
    sprite->SetDepth(CurDepth + DepthOverBase);
    return sprite;
}

void UIDrawer::DrawNumber(const std::string& id, int x, int y, float numberValue, const std::string& imageNameStart,
                          float xInterval, int maxIntLenth, int floatLenth) {
    bool isNew = false;
    UIDrawerData* data = Draw(id, x, y, numDefaultPrefabID, {}, isNew);
    if (data == nullptr) return;
    if (isNew) {
        data->numberStartName = imageNameStart;
        // With decimals, one more sprite is needed for the point: 3 whole digits and 2 decimals
        // take 6.
        MakeDigits(*data, xInterval, floatLenth < 1 ? maxIntLenth : maxIntLenth + floatLenth + 1);
        data->Show();
    }
    // An unchanged number keeps its digits, and their depth too, as both are set in LayOutDigits.
    if (data->curNumber == numberValue) return;
    data->curNumber = numberValue;
    LayOutDigits(*data, maxIntLenth, floatLenth);
}

void UIDrawer::MakeDigits(UIDrawerData& data, float xInterval, int count) {
    const engine::Object first = data.root.Child(0);
    for (int i = 0; i < count; ++i) {
        // The template's one digit serves as the first sprite, and the others are cloned from it.
        // They stay inactive until LayOutDigits knows which are needed.
        const engine::Object digit = i == 0 ? first : first.CloneInPlace();
        // The interval is cut to a whole number first, so 24.5 puts the digits 24 apart.
        digit.SetLocalPosition({static_cast<float>(i * static_cast<int>(xInterval)), 0, 0});
        digit.SetActive(false);
        data.m_numSpriteList.push_back(digit.Get<engine::Sprite>());
    }
}

void UIDrawer::LayOutDigits(UIDrawerData& data, int maxIntLenth, int floatLenth) {
    const auto& sprites = data.m_numSpriteList;
    const auto set = [&](int index, const std::string& name) {
        // The sprites were counted in the first call; a later one with greater lengths must not
        // reach past them.
        if (index >= static_cast<int>(sprites.size())) return;
        sprites[index]->SetSprite(data.numberStartName + name);
        sprites[index]->SetDepth(CurDepth);
    };
    const auto whole = static_cast<int64_t>(data.curNumber);
    // Sprites run from the left, digits from the right. For 42 with a maxIntLenth of 4, sprites 3
    // and 2 get 2 and 4, and first ends at 2, so two leading zeros are hidden below. For 0 it
    // stays at 3, and a single 0 is seen.
    int first = maxIntLenth - 1;
    for (int i = maxIntLenth - 1; i >= 0; --i) {
        const int digit = DigitAt(whole, maxIntLenth - 1 - i);
        set(i, std::to_string(digit));
        if (digit != 0) first = i;
    }
    if (floatLenth > 0) set(maxIntLenth, "Point");
    // In floats, where 3.3 times 10 is 33.
    float power = 1;
    // Decimals are cut, not rounded: 2.57 with one decimal shifts to 25.7, whose units are 5, and
    // shows as 2.5.
    for (int i = 1; i <= floatLenth; ++i) {
        power *= 10;
        const float shifted = data.curNumber * power;
        set(maxIntLenth + i, std::to_string(DigitAt(static_cast<int64_t>(shifted), 0)));
    }
    for (int i = 0; i < static_cast<int>(sprites.size()); ++i) sprites[i]->Owner().SetActive(i >= first);
}

void UIDrawer::Update() {
    // Ids are collected as copies and removed after the loop, since removing an entry while
    // walking the map would break the walk.
    std::vector<std::string> toRemove;
    for (auto& [id, data] : mDrawDataMap) {
        data.Update();
        // Taking the mark back here means that an entry has to be drawn again before the next
        // Update to stay.
        const bool isDrawn = std::exchange(data.DidDrawLastFrame, false);
        if (isDrawn) continue;
        // Hide is called in each update until the effect has ended, and returns at once after the
        // first time. It needs an effect player, so entries without one have to be over already.
        // Those above MostRemovals stay in the map for a later update.
        if (!data.IsOver())
            data.Hide();
        else if (toRemove.size() < MostRemovals)
            toRemove.push_back(id);
    }
    for (const std::string& id : toRemove) DestoryObj(id);
}

void UIDrawer::DestoryObj(const std::string& id) {
    const UIDrawerData* data = mDrawDataMap.TryGet(id);
    if (data == nullptr) {
        engine::Log::Info("Remove an not exist obj id = " + id);
        return;
    }
    // Before the entry is removed, as data points into the map.
    if (data->root) data->root.Destroy();
    mDrawDataMap.Remove(id);
}

void UIDrawer::UIDrawerData::Show() {
    // Without an effect player the object simply appears, and playingState keeps its first value.
    effectPlayer = root.Get<UIEffectPlayer>();
    if (!effectPlayer) return;
    effectPlayer->CreateEffect();
    effectPlayer->ShowEffect();
    playingState = UIWindowStateEnum::PlayingShowEffect;
}

void UIDrawer::UIDrawerData::Hide() {
    if (playingState == UIWindowStateEnum::PlayingHideEffect) return;
    effectPlayer->HideEffect();
    playingState = UIWindowStateEnum::PlayingHideEffect;
}

void UIDrawer::UIDrawerData::Update() {
    if (!effectPlayer) return;
    effectPlayer->DoUpdate();
    // A delay counts as playing, so that a hide effect that hasn't begun yet isn't taken for one
    // that has ended.
    if (effectPlayer->IsPlaying() || effectPlayer->IsDelaying()) return;
    if (playingState == UIWindowStateEnum::PlayingShowEffect) playingState = UIWindowStateEnum::Show;
    if (playingState == UIWindowStateEnum::PlayingHideEffect) playingState = UIWindowStateEnum::Hide;
}
