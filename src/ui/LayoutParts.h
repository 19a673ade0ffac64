// Parts of templates that fit one template to the title, the language and the screen.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/Sprite.h"
#include "ui/MeshAtlas.h"

// Puts its object to another place in some titles.
class SkinOffset : public engine::Component {
public:
    // For Ambertide, Belvista and Dunmarra, in this order.
    std::vector<float> xOffSet, yOffSet;

    static void Describe(engine::Fields& fields);
    void OnEnable() override;
};

// Scales a background so that it fills the screen.
class AdaptationBackground : public engine::Component {
public:
    int width = 640, height = 1136;  // where the object has no picture

    static void Describe(engine::Fields& fields);
    void OnStart() override;
};

// What waits beside the screen for its way in. The template has it beside a phone's; a wide screen needs it farther
// out.
class BesideScreen : public engine::Component {
public:
    void OnCreate() override;
};

// A board as high as what stands on it. On its object lie the sprite "Board", with its top there, and "Parts": grids
// and widgets, each around its middle, that go below each other.
class FittedBoard : public engine::Component {
public:
    float title = 72, gap = 22, foot = 36;  // above the first part, between two, and below the last

    // As much as is shown now.
    void Fit() const;
    float Height() const { return Owner().Get<engine::Sprite>("Board")->Height(); }

    static void Describe(engine::Fields& fields);
};

class HideByChinese : public engine::Component {
public:
    void OnUpdate() override;
};
class HideByEnglish : public engine::Component {
public:
    void OnUpdate() override;
};

// A picture with an atlas and a name for English, and others for Chinese. An empty one changes nothing.
template <typename Target>
class LocalizedPicture : public engine::Component {
public:
    std::shared_ptr<engine::Atlas> english, chinese;
    std::string englishName, chineseName;
    engine::Ref<Target> sprite;  // the one on its object unless set

    void RefreshSprite();

    static void Describe(engine::Fields& fields);
    void OnEnable() override { RefreshSprite(); }
};
class UILocalizeSprite : public LocalizedPicture<engine::Sprite> {};
class UILocalizeMeshAtlas : public LocalizedPicture<MeshAtlas> {};

// Switches a group of objects between stored layouts.
class UIGroupTransform : public engine::Component {
public:
    // The value i of each list belongs to object i. An object beyond a list's end is hidden; an empty list leaves all.
    struct GroupData {
        std::vector<engine::Vector3> pos, scale, rotation;
        static void Describe(engine::Fields& fields);
    };

    int useGroupIndex = -1;  // the layout that the template shows
    std::vector<GroupData> groupDatas;
    std::vector<engine::Object> linkTrans;  // some may be missing

    void SetGroup(int index);
    void SetActivite(bool activite);

    static void Describe(engine::Fields& fields);

private:
    void Effect(const GroupData& group);
};

// An icon that is named with its atlas, such as "UIBoard:Item_Coins". It has a sprite for each atlas.
class UniIcon : public engine::Component {
public:
    engine::Ref<engine::Sprite> uiSingleIcon, uiBoardIcon, uiBackgroundIcon, uiRiddle, uiActivity;
    std::string iconString;  // the last one set

    // Shows nothing where the atlas is unknown.
    void SetIcon(const std::string& str, bool makePixelPerfect);

    static void Describe(engine::Fields& fields);
};
