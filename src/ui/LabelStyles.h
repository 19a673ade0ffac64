// Styles that labels take by the title and the language of the build. Neither changes while the game runs.
#pragma once

#include "engine/scene/Label.h"

enum class ColorEnum { BaseColor, MainBtn, BoardText, BoardText2 };

// The colours of the label's role in this title.
class LabelColor : public engine::Component {
public:
    ColorEnum MyColor = ColorEnum::BaseColor;
    engine::Color SkinColor;  // what the label got

    void RefreshColor();
    static engine::Color intToColor(uint32_t rgba);

    static void Describe(engine::Fields& fields);
    void OnStart() override { RefreshColor(); }
};

// The style of headings, with a font size for Chinese and one for all other languages; 0 keeps the template's.
class LabelFont2Localize : public engine::Component {
public:
    int englishFontSize = 0, chineseFontSize = 0;

    void RefreshColor();

    static void Describe(engine::Fields& fields);
    void OnEnable() override { RefreshColor(); }
};

// What Thai needs: a smaller heading, and more room between the lines of a text.
class LabelFont3Localize : public engine::Component {
public:
    void OnStart() override;
};
class LabelFont5Localize : public engine::Component {
public:
    void OnStart() override;
};

struct LabelStyleData {
    int fontSize = 0;  // 0: the record isn't set
    engine::Color color;
    engine::LabelEffect effectStyle = engine::LabelEffect::None;
    engine::Color effectColor;
    engine::Vector2 effectDistance;
    int spacingX = 0;
    bool applyGradient = false;
    engine::Color gradientTop, gradientBottom;

    void SetLabelStyle(engine::Label& label) const;
    static void Describe(engine::Fields& fields);
};

// A style of its own for English and one for Chinese.
class LabelLocalizeStyle : public engine::Component {
public:
    LabelStyleData english, chinese;
    engine::Ref<engine::Label> label;  // the one on its object unless set

    void RefreshStyle();

    static void Describe(engine::Fields& fields);
    void OnEnable() override { RefreshStyle(); }
};

// A second label behind the one it follows: the one of its parent unless another is set.
class FollowingLabel : public engine::Component {
public:
    engine::Ref<engine::Label> m_label;

    static void Describe(engine::Fields& fields);
    void OnUpdate() override;

protected:
    void Follow(engine::Ref<engine::Label> follower, const char* nameSuffix, int depthBehind);

private:
    engine::Ref<engine::Label> m_follower;
};
class UILabelImgBoder : public FollowingLabel {
public:
    engine::Ref<engine::Label> m_boderlabel;  // the one on its object unless set

    static void Describe(engine::Fields& fields);
    void OnStart() override;
    void OnUpdate() override;
};
class UILabelImgShadow : public FollowingLabel {
public:
    void OnStart() override;
};
