/*
 * Gives labels their colours, effects, spacing and font sizes by the title and language in
 * GameEnviroment. LabelColor looks its role up in a table and changes only what the entry holds,
 * while the heading and Thai styles have their values in the code and LabelLocalizeStyle has them
 * in its described records. FollowingLabel ties a second label to a first: Follow copies the
 * layout once, and OnUpdate copies the text from then on. Without a label the style components do
 * nothing, whereas Follow throws if there is none to follow.
 */
#include "ui/LabelStyles.h"

#include <optional>

#include "core/GameEnviroment.h"
#include "engine/base/Errors.h"

using engine::Color;
using engine::LabelEffect;

namespace {

constexpr Color Bytes(int r, int g, int b, int a = 255) {
    return Color::FromBytes(r, g, b, a);
}

struct Gradient {
    Color top, bottom;
};

// What a role changes of a label; the rest stays as the template has it.
struct RoleStyle {
    // Empty means that the label keeps its own value, which no colour could express.
    std::optional<Color> color = {};
    std::optional<Gradient> gradient = {};
    // Switches the gradient off; an empty `gradient` alone would leave the template's.
    bool noGradient = false;
    std::optional<LabelEffect> effect = {};
    std::optional<Color> effectColor = {};
    bool isRecorded = false;  // in SkinColor
};

constexpr Color White = Bytes(255, 255, 255);
constexpr Color Cream = Bytes(255, 253, 202), Brown = Bytes(112, 42, 0);

// Sets no colour, so the text of the button keeps the template's.
constexpr RoleStyle PlainButton{.noGradient = true, .effect = LabelEffect::None};
constexpr RoleStyle BrownOnBoard{
    .color = Brown, .noGradient = true, .effectColor = Bytes(255, 233, 142), .isRecorded = true};
constexpr RoleStyle DarkOnBoard{.color = White,
                                .gradient = Gradient{Bytes(89, 33, 0), Bytes(114, 41, 0)},
                                .effectColor = Bytes(255, 232, 196),
                                .isRecorded = true};

struct SkinStyle {
    SkinName title;
    // RefreshColor uses the role as index, so the order must be that of ColorEnum: BoardText is 2
    // and takes the third entry.
    RoleStyle roles[4];  // by ColorEnum
};

// A title without an entry, such as Corallume, leaves the label and SkinColor as they are.
constexpr SkinStyle Styles[] = {
    {SkinName::Ambertide,
     {{.color = Cream, .noGradient = true, .isRecorded = true}, PlainButton, BrownOnBoard, DarkOnBoard}},
    {SkinName::Belvista,
     {{.color = Bytes(149, 67, 48), .isRecorded = true},
      {.gradient = Gradient{White, Bytes(255, 205, 0)},
       .effect = LabelEffect::Outline,
       .effectColor = Bytes(82, 0, 0, 199)},
      {.color = White,
       .gradient = Gradient{White, Bytes(255, 184, 0)},
       .effectColor = Bytes(52, 0, 0, 188),
       .isRecorded = true},
      {.color = Bytes(255, 242, 219), .noGradient = true, .effectColor = Bytes(78, 19, 19), .isRecorded = true}}},
    {SkinName::Dunmarra, {{.color = Cream}, PlainButton, BrownOnBoard, DarkOnBoard}},
    {SkinName::Elmshade,
     {{.color = Brown, .noGradient = true, .isRecorded = true}, PlainButton, BrownOnBoard, DarkOnBoard}},
};

void SetGradient(engine::Label& label, const Gradient& gradient) {
    label.SetGradient(true);
    label.SetGradientTop(gradient.top);
    label.SetGradientBottom(gradient.bottom);
}

bool IsLanguage(Language language) {
    return GameEnviroment::Instance().CurLanguage == language;
}

}  // namespace

void LabelColor::RefreshColor() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (!label) return;
    for (const SkinStyle& skin : Styles) {
        if (skin.title != GameEnviroment::Instance().CurSkin) continue;
        const RoleStyle& style = skin.roles[static_cast<int>(MyColor)];
        if (style.color) label->SetColor(*style.color);
        if (style.gradient) SetGradient(*label, *style.gradient);
        if (style.noGradient) label->SetGradient(false);
        if (style.effect) label->SetEffectStyle(*style.effect);
        if (style.effectColor) label->SetEffectColor(*style.effectColor);
        // Read back after the changes, so it is the label's own colour where the style sets none.
        // An entry that isn't recorded, such as BaseColor of Dunmarra, leaves SkinColor alone.
        if (style.isRecorded) SkinColor = label->GetColor();
    }
}

// Red is in the highest byte: 0x702A00FF gives 112, 42, 0, 255. The shifts bind tighter than the
// masks, and as the number is unsigned, the top byte needs no mask.
Color LabelColor::intToColor(uint32_t rgba) {
    return Color::FromBytes(rgba >> 24, rgba >> 16 & 255, rgba >> 8 & 255, rgba & 255);
}

void LabelColor::Describe(engine::Fields& fields) {
    // The names stand in the order of ColorEnum; a new role belongs in both, and in each skin's
    // `roles`.
    fields.Add("MyColor", &LabelColor::MyColor, {"BaseColor", "MainBtn", "BoardText", "BoardText2"});
}

// Runs at every OnEnable. It sets fixed values and adds to nothing, so repeating it does no harm,
// but it overwrites what other code has set on these properties meanwhile.
void LabelFont2Localize::RefreshColor() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (!label) return;
    const SkinName title = GameEnviroment::Instance().CurSkin;
    label->SetSpacingX(2);
    if (title == SkinName::Corallume) {
        label->SetEffectStyle(LabelEffect::Shadow);
        label->SetEffectColor(Bytes(8, 23, 30, 50));
        label->SetEffectDistance({2, 2});
        label->SetGradient(false);
        label->SetColor(Bytes(72, 72, 72));
    } else {
        const float distance = title == SkinName::Belvista ? 1 : 2;
        label->SetEffectStyle(LabelEffect::Outline8);
        label->SetEffectColor(Bytes(93, 7, 14));
        label->SetEffectDistance({distance, distance});
        SetGradient(*label, {Bytes(255, 249, 72), Bytes(254, 180, 29)});
    }
    const int fontSize = IsLanguage(Language::Chinese) ? chineseFontSize : englishFontSize;
    if (fontSize >= 1) label->SetFontSize(static_cast<float>(fontSize));
}

void LabelFont2Localize::Describe(engine::Fields& fields) {
    fields.Add("englishFontSize", &LabelFont2Localize::englishFontSize)
        .Add("chineseFontSize", &LabelFont2Localize::chineseFontSize);
}

void LabelFont3Localize::OnStart() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (!label || !IsLanguage(Language::Thailand)) return;
    constexpr float Lower = 8;
    label->SetEffectStyle(LabelEffect::Outline);
    label->SetFontSize(42);
    label->SetSpacingX(0);
    // Relative to where the label is, so a second run would lower it by 16 in all. That is why
    // this belongs in OnStart and not in OnEnable.
    Owner().SetLocalY(Owner().LocalPosition().y - Lower);
    label->SetEffectColor({0.2f, 0.149f, 0.07f, 1});
    SetGradient(*label, {White, {0.854f, 0.66f, 0.27f, 1}});
}

void LabelFont5Localize::OnStart() {
    const engine::Ref<engine::Label> label = Owner().Get<engine::Label>();
    if (label && IsLanguage(Language::Thailand)) label->SetSpacingY(12);
}

// Unlike a RoleStyle this writes every field, defaults included, so a record that is set at all
// has to be complete.
void LabelStyleData::SetLabelStyle(engine::Label& label) const {
    label.SetFontSize(static_cast<float>(fontSize));
    label.SetColor(color);
    label.SetEffectStyle(effectStyle);
    label.SetEffectColor(effectColor);
    label.SetEffectDistance(effectDistance);
    label.SetSpacingX(static_cast<float>(spacingX));
    label.SetGradient(applyGradient);
    label.SetGradientTop(gradientTop);
    label.SetGradientBottom(gradientBottom);
}

void LabelStyleData::Describe(engine::Fields& fields) {
    fields.Add("fontSize", &LabelStyleData::fontSize)
        .Add("color", &LabelStyleData::color)
        .Add("effectStyle", &LabelStyleData::effectStyle, {"None", "Shadow", "Outline", "Outline8"})
        .Add("effectColor", &LabelStyleData::effectColor)
        .Add("effectDistance", &LabelStyleData::effectDistance)
        .Add("spacingX", &LabelStyleData::spacingX)
        .Add("applyGradient", &LabelStyleData::applyGradient)
        .Add("gradientTop", &LabelStyleData::gradientTop)
        .Add("gradientBottom", &LabelStyleData::gradientBottom);
}

void LabelLocalizeStyle::RefreshStyle() {
    // The label found is kept in the field, so later calls don't search again.
    if (!label) label = Owner().Get<engine::Label>();
    if (!label) return;
    // A record with font size 0 is passed over, and languages other than these two keep the
    // template's style.
    if (IsLanguage(Language::English) && english.fontSize != 0) english.SetLabelStyle(*label);
    if (IsLanguage(Language::Chinese) && chinese.fontSize != 0) chinese.SetLabelStyle(*label);
}

void LabelLocalizeStyle::Describe(engine::Fields& fields) {
    fields.Add("english", &LabelLocalizeStyle::english)
        .Add("chinese", &LabelLocalizeStyle::chinese)
        .Add("label", &LabelLocalizeStyle::label);
}

// Copies the layout once; if the followed label later changes its size, font size or depth, the
// follower doesn't. Greater depthBehind means further back: behind a label of depth 5 the border
// gets 4 and the shadow 3, so the border lies between them.
void FollowingLabel::Follow(engine::Ref<engine::Label> follower, const char* nameSuffix, int depthBehind) {
    if (!m_label && Owner().Parent()) m_label = Owner().Parent().Get<engine::Label>();
    // Thrown before anything has been changed.
    if (!m_label) throw engine::Error("没有找到Label");
    // Renames the object of this component, so "Title" gives "Title_boder". The follower may sit
    // on another object if it was set by the template.
    Owner().SetName(m_label->Owner().Name() + nameSuffix);
    m_follower = follower;
    m_follower->SetFontSize(m_label->FontSize());
    m_follower->SetOverflow(m_label->Overflow());
    m_follower->SetAlign(m_label->Align());
    m_follower->SetSize(m_label->Size());
    m_follower->SetPivot(m_label->GetPivot());
    m_follower->SetDepth(m_label->Depth() - depthBehind);
    m_follower->SetGradient(false);
    // The text is copied with its tags, so both labels have to treat them alike.
    m_follower->SetColorTags(m_label->ColorTags());
    // With the same size and pivot, a follower that is a child of the followed label then lies
    // exactly over its place.
    m_follower->Owner().SetLocalPosition({});
}

void FollowingLabel::OnUpdate() {
    // Does nothing until Follow has set the follower.
    if (m_follower && m_label) m_follower->SetText(m_label->Text());
}

void FollowingLabel::Describe(engine::Fields& fields) {
    fields.Add("m_label", &FollowingLabel::m_label);
}

void UILabelImgBoder::OnStart() {
    if (!m_boderlabel) m_boderlabel = Owner().Get<engine::Label>();
    Follow(m_boderlabel, "_boder", 1);
}

void UILabelImgBoder::OnUpdate() {
    FollowingLabel::OnUpdate();
    // Done on each update, so switching the border's label off elsewhere doesn't last.
    if (m_boderlabel) m_boderlabel->SetEnabled(true);
}

void UILabelImgBoder::Describe(engine::Fields& fields) {
    FollowingLabel::Describe(fields);
    fields.Add("m_boderlabel", &UILabelImgBoder::m_boderlabel);
}

void UILabelImgShadow::OnStart() {
    // There must be a label on this object, as Follow uses the follower without asking whether it
    // exists.
    Follow(Owner().Get<engine::Label>(), "_shadow", 2);
}
