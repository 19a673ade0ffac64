// An overlay for code that runs every frame: it draws texts, sprites and numbers by an id, each frame anew, and owns no
// objects. What isn't drawn in a frame goes. x and y count from the top left of the game area, y downwards.
//
//     UIDrawer::Singleton->DrawText("cell12", 120, 340, "7");
#pragma once

#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Label.h"
#include "engine/scene/Sprite.h"
#include "ui/UIEffectPlayer.h"
#include "ui/UIWindow.h"

class UIDrawer {
public:
    static inline UIDrawer* Singleton = nullptr;

    // There is one; a second one throws.
    UIDrawer();
    ~UIDrawer();
    UIDrawer(const UIDrawer&) = delete;
    UIDrawer& operator=(const UIDrawer&) = delete;

    // Templates that entries are copied from: at most ten. Answers the template's id. The first three are there
    // already: a label, a sprite, and a number with a digit as its first child.
    int AddPrefab(engine::Object prefab);
    int fontDefaultPrefabID = 0, spriteDefaultPrefabID = 0, numDefaultPrefabID = 0;

    int CurDepth = 0;
    float CurZ = 0;
    UIAnchor DefaultAnchor = UIAnchor::TopLeft;

    // With a parent, the entry stands below it.
    void DrawText(const std::string& id, int x, int y, const std::string& text, int labelID, engine::Object parent,
                  int fontSize);
    void DrawText(const std::string& id, int x, int y, const std::string& text, engine::Object parent = {},
                  int fontSize = 24) {
        DrawText(id, x, y, text, fontDefaultPrefabID, parent, fontSize);
    }
    // The text of that key, which is the id too.
    void DrawText(const std::string& stringKeyName, int x, int y, engine::Object parent = {}, int fontSize = 24);

    // Name and size hold when the entry is made; without a size it takes the sprite's own. None where it can't be
    // drawn.
    engine::Ref<engine::Sprite> DrawSprite(const std::string& id, int x, int y, const std::string& spriteName,
                                           int templateId, int width, int height, engine::Object parent);
    engine::Ref<engine::Sprite> DrawSprite(const std::string& id, int x, int y, const std::string& spriteName,
                                           int width = 0, int height = 0, engine::Object parent = {}) {
        return DrawSprite(id, x, y, spriteName, spriteDefaultPrefabID, width, height, parent);
    }

    // With `floatLenth` digits after the point.
    void DrawNumber(const std::string& id, int x, int y, float numberValue, const std::string& imageNameStart,
                    float xInterval, int maxIntLenth, int floatLenth = 0);

    // Once a frame, after the windows: takes away what wasn't drawn.
    void Update();
    void DestoryObj(const std::string& id);
    int Count() const { return static_cast<int>(mDrawDataMap.Count()); }

private:
    struct UIDrawerData {
        bool DidDrawLastFrame = false;
        int xPos = 0, yPos = 0;
        engine::Object root;
        engine::Ref<UIEffectPlayer> effectPlayer;
        UIWindowStateEnum playingState = UIWindowStateEnum::Hide;
        std::string numberStartName;
        float curNumber = -100'000;
        std::vector<engine::Ref<engine::Sprite>> m_numSpriteList;  // from the left

        void Show();
        void Hide();
        void Update();
        bool IsOver() const { return !effectPlayer || playingState == UIWindowStateEnum::Hide; }
    };

    // The entry, made if need be; null where there is no such template.
    UIDrawerData* Draw(const std::string& id, int x, int y, int templateId, engine::Object parent, bool& isNew);
    void MakeDigits(UIDrawerData& data, float xInterval, int count);
    void LayOutDigits(UIDrawerData& data, int maxIntLenth, int floatLenth);

    std::vector<engine::Object> mPrefabs;
    engine::OrderedMap<std::string, UIDrawerData> mDrawDataMap;
};
