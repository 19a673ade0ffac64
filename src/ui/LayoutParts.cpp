/*
 * Components that templates carry to fit themselves to the skin, the language and the screen, or
 * to lay out and switch what they hold. Some work by themselves when they are created, started or
 * enabled, or in each frame; others wait for a call such as Fit, SetGroup or SetIcon. They take
 * the skin and the language from GameEnviroment and the measures from Screen, and write the
 * results straight to their own object, its children or linked ones. None of them calls another.
 */
#include "ui/LayoutParts.h"

#include "core/GameEnviroment.h"
#include "engine/base/Log.h"
#include "engine/render/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Tween.h"

void SkinOffset::OnEnable() {
    constexpr SkinName Titles[] = {SkinName::Ambertide, SkinName::Belvista, SkinName::Dunmarra};
    // The shortest of the three lists sets the limit, so a title without both an x and a y keeps
    // the template's position. With two values in xOffSet and three in yOffSet, Dunmarra isn't
    // moved.
    for (size_t i = 0; i < std::min({std::size(Titles), xOffSet.size(), yOffSet.size()}); ++i)
        if (Titles[i] == GameEnviroment::Instance().CurSkin) Owner().SetLocalPosition({xOffSet[i], yOffSet[i], 0});
}

void SkinOffset::Describe(engine::Fields& fields) {
    fields.Add("xOffSet", &SkinOffset::xOffSet).Add("yOffSet", &SkinOffset::yOffSet);
}

void AdaptationBackground::OnStart() {
    constexpr int HighestPlain = 1140;
    // The size of a picture on the object replaces the values from the template, which count only
    // without one.
    if (const engine::Ref<engine::BasicSprite> picture = Owner().Get<engine::BasicSprite>()) {
        width = static_cast<int>(picture->Width());
        height = static_cast<int>(picture->Height());
    }
    // Both sizes are divisors below, so an empty picture leaves the scale as it is.
    if (width <= 0 || height <= 0) return;
    // Chooses the side that has to match the screen. The default height of 1136 isn't above 1140,
    // so on a screen 1334 high that isn't wide the scale is 1334 / 1136, about 1.17. A picture
    // 1280 high is scaled by the widths instead.
    const bool fitsWidth = engine::Screen::IsWide() || height > HighestPlain;
    Owner().SetLocalScale(fitsWidth ? engine::Screen::Width() / static_cast<float>(width)
                                    : engine::Screen::Height() / static_cast<float>(height));
}

void AdaptationBackground::Describe(engine::Fields& fields) {
    fields.Add("width", &AdaptationBackground::width).Add("height", &AdaptationBackground::height);
}

void BesideScreen::OnCreate() {
    constexpr int PhoneWidth = 640;
    const engine::Ref<engine::TweenPosition> way = Owner().Get<engine::TweenPosition>();
    if (!way) return;
    // Moves the start outward by half of the width beyond a phone's, to the side on which it lies
    // already. On a screen 1136 wide that is 248: a start at -640 goes to -888, one at 640 to 888.
    way->From.x += std::copysign(static_cast<float>(engine::Screen::Width() - PhoneWidth) / 2, way->From.x);
    // The object goes to the new start at once, so that it doesn't stand at the template's place
    // until the tween moves it.
    Owner().SetLocalX(way->From.x);
}

void FittedBoard::Fit() const {
    // Each part adds a gap before itself, so one gap is taken off here and the first part begins
    // right below the title. With the default values and parts 100 and 50 high, the sum starts at
    // 50, the parts go to -122 and -219, and the board becomes 280 high.
    float height = title - gap;
    for (const engine::Object part : Owner().Find("Parts").Children()) {
        // A hidden part takes neither height nor a gap.
        if (!part.IsActive()) continue;
        const engine::Ref<engine::Grid> grid = part.Get<engine::Grid>();
        // The grid has to be arranged before its size is read, or the board would fit the rows of
        // an earlier state. A part without a grid needs a Widget, which gives its height.
        if (grid) grid->Reposition();
        const float partHeight = grid ? grid->Size().y : part.Get<engine::Widget>()->Height();
        part.SetLocalY(-height - gap - partHeight / 2);
        height += gap + partHeight;
    }
    height += foot;
    Owner().Get<engine::Sprite>("Board")->SetHeight(height);
    // The board hangs down from this object, so raising it by half the height centres the board on
    // the parent's origin: 280 high, it reaches from 140 to -140.
    Owner().SetLocalY(height / 2);
}

void FittedBoard::Describe(engine::Fields& fields) {
    fields.Add("title", &FittedBoard::title).Add("gap", &FittedBoard::gap).Add("foot", &FittedBoard::foot);
}

// Asked in each frame, so a switch of language while the object is shown hides it too. It only
// ever hides; showing it again is up to others.
void HideByChinese::OnUpdate() {
    if (GameEnviroment::Instance().CurLanguage == Language::Chinese) Owner().SetActive(false);
}
void HideByEnglish::OnUpdate() {
    if (GameEnviroment::Instance().CurLanguage == Language::English) Owner().SetActive(false);
}

namespace {

// One name for both kinds of target, so that RefreshSprite needs no case for each.
void SetName(engine::Sprite& sprite, const std::string& name) {
    sprite.SetSprite(name);
}
void SetName(MeshAtlas& mesh, const std::string& name) {
    mesh.SetSpriteName(name);
}

// A sprite keeps the English atlas where the Chinese one lacks its picture.
template <typename Target>
bool HasPicture(const engine::Atlas& atlas, const Target& target) {
    // A MeshAtlas is not looked up: it takes the Chinese atlas whatever that holds.
    if constexpr (std::is_same_v<Target, engine::Sprite>)
        return atlas.Find(target.SpriteName()) != nullptr;
    else
        return true;
}

}  // namespace

template <typename Target>
void LocalizedPicture<Target>::RefreshSprite() {
    // Looked up once and kept. A sprite set in the template goes first, and without either nothing
    // happens.
    if (!sprite) sprite = Owner().template Get<Target>();
    if (!sprite) return;
    // A language other than these two leaves the atlas and the name as they are.
    const Language language = GameEnviroment::Instance().CurLanguage;
    if (language == Language::English) {
        if (english) sprite->SetAtlas(english);
        if (!englishName.empty()) SetName(*sprite, englishName);
    } else if (language == Language::Chinese) {
        // The name tested is the one that the sprite has at this point, before chineseName is set.
        // Without an English atlas to stay with, the Chinese one is taken in any case.
        if (chinese) sprite->SetAtlas(HasPicture(*chinese, *sprite) || !english ? chinese : english);
        if (!chineseName.empty()) SetName(*sprite, chineseName);
    }
}

template <typename Target>
void LocalizedPicture<Target>::Describe(engine::Fields& fields) {
    fields.Add("english", &LocalizedPicture::english)
        .Add("chinese", &LocalizedPicture::chinese)
        .Add("englishName", &LocalizedPicture::englishName)
        .Add("chineseName", &LocalizedPicture::chineseName)
        .Add("sprite", &LocalizedPicture::sprite);
}

// The template's methods are defined in this source file, so other files can link only to the
// targets named here. A new target needs its own line.
template class LocalizedPicture<engine::Sprite>;
template class LocalizedPicture<MeshAtlas>;

void UIGroupTransform::SetGroup(int index) {
    if (index == useGroupIndex) return;
    // A wrong index is logged and changes no object. The size is cast so that the comparison stays
    // a signed one.
    if (index < 0 || index >= static_cast<int>(groupDatas.size())) {
        engine::Log::Error(Owner().Name() + " UIGroupTransform 索引设置错误!");
        return;
    }
    Effect(groupDatas[index]);
}

void UIGroupTransform::Effect(const GroupData& group) {
    using Setter = void (engine::Object::*)(const engine::Vector3&) const;
    // Pairs each list with the setter that takes its values, so that one loop serves all three.
    // The lists are held by reference and not copied.
    const std::pair<const std::vector<engine::Vector3>&, Setter> lists[] = {
        {group.pos, &engine::Object::SetLocalPosition},
        {group.scale, &engine::Object::SetLocalScale},
        {group.rotation, &engine::Object::SetLocalAngles},
    };
    for (size_t i = 0; i < linkTrans.size(); ++i) {
        const engine::Object object = linkTrans[i];
        // A missing object still uses up its index, so the values after it stay with their own
        // objects.
        if (!object) continue;
        for (const auto& [values, set] : lists) {
            if (values.empty()) continue;
            if (i < values.size()) (object.*set)(values[i]);
            object.SetActive(i < values.size());
        }
    }
}

// Shows or hides all linked objects whatever the layout; their positions, scales and angles stay.
void UIGroupTransform::SetActivite(bool activite) {
    for (const engine::Object object : linkTrans)
        if (object) object.SetActive(activite);
}

void UIGroupTransform::GroupData::Describe(engine::Fields& fields) {
    fields.Add("pos", &GroupData::pos).Add("scale", &GroupData::scale).Add("rotation", &GroupData::rotation);
}

void UIGroupTransform::Describe(engine::Fields& fields) {
    fields.Add("useGroupIndex", &UIGroupTransform::useGroupIndex)
        .Add("groupDatas", &UIGroupTransform::groupDatas)
        .Add("linkTrans", &UIGroupTransform::linkTrans);
}

// Compares the text with each prefix, shows the sprite that matches and hides the others.
// "UIBoard:Item_Coins" shows uiBoardIcon with the picture "Item_Coins". No prefix is the beginning
// of another, so at most one matches.
void UniIcon::SetIcon(const std::string& str, bool makePixelPerfect) {
    const std::pair<std::string_view, const engine::Ref<engine::Sprite>&> icons[] = {
        {"UISingle:", uiSingleIcon}, {"UIBoard:", uiBoardIcon},   {"UIBackground:", uiBackgroundIcon},
        {"UIRiddle:", uiRiddle},     {"UIActivity:", uiActivity},
    };
    iconString = str;
    for (const auto& [prefix, sprite] : icons) {
        // A template may have only some of the sprites.
        if (!sprite) continue;
        const bool isShown = str.starts_with(prefix);
        sprite->Owner().SetActive(isShown);
        if (!isShown) continue;
        sprite->SetSprite(std::string_view(str).substr(prefix.size()));
        // After the new picture is set, since the natural size depends on it.
        if (makePixelPerfect) sprite->UseNaturalSize();
    }
}

void UniIcon::Describe(engine::Fields& fields) {
    fields.Add("uiSingleIcon", &UniIcon::uiSingleIcon)
        .Add("uiBoardIcon", &UniIcon::uiBoardIcon)
        .Add("uiBackgroundIcon", &UniIcon::uiBackgroundIcon)
        .Add("uiRiddle", &UniIcon::uiRiddle)
        .Add("uiActivity", &UniIcon::uiActivity);
}
