// Starts every stored animation of the game: a builder says what moves and how, and Play starts it.
//
//     AgileManager::Mode1("ItemRewardFlyLeft")
//         ->Image(AgileAtlas::UIBoard, "Item_Coins")
//         .FromTo(button.Position(), counter.Position())
//         .Dely(0.1f)
//         .OnAllComplete([] { … })
//         .Play();
//
// Mode1 flies a picture, or an object, from the pool. Mode2 animates an object itself. Mode3 hides an object and
// animates a copy of it. Mode4 flies the pictures of a merged animation.
//
// An animation's end action runs once, also when the animation waits behind another on the same object. It doesn't run
// when the object is destroyed meanwhile.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "anim/AgileAtlas.h"
#include "anim/UIAgileObject.h"
#include "engine/base/Recycled.h"
#include "engine/scene/Clip.h"

struct AgileComplex;

class AgileManager {
public:
    using AgileAtlas = ::AgileAtlas;
    enum class UIType { UI, Game };  // the layer that an object flies on

    class BaseMode;
    template <typename Mode>
    class Builder;
    class Mode1Agile;
    class Mode2Agile;
    class Mode3Agile;
    class Mode4Agile;
    class AnimationManager;

    // Marks a vector that was not given.
    static constexpr engine::Vector3 defaultValue{-999, -999, -999};

    // Loads the stored animations and makes the panels and the first flying objects. Once, before anything plays.
    static void Init();
    // Once a frame: starts what has waited long enough.
    static void Update();
    // Forgets what waits, and the panels; for tests.
    static void Reset();

    static std::shared_ptr<Mode1Agile> Mode1(std::string_view agileName);
    static std::shared_ptr<Mode2Agile> Mode2(std::string_view agileName, engine::Object target);
    static std::shared_ptr<Mode3Agile> Mode3(std::string_view agileName, engine::Object target);
    // Throws for an unknown name.
    static std::shared_ptr<Mode4Agile> Mode4(const std::string& mergeAgile);

    // Turns a picture that points up so that it points from `from` to `to`: degrees, above -90 and up to 270.
    static float angle_360(const engine::Vector3& from, const engine::Vector3& to);

    // Where what flies over the windows lives.
    static engine::Object UIPanel() { return m_agileUIPanel; }

private:
    // A panel and the templates of its flying objects.
    using Templates = std::vector<std::pair<std::string, engine::Object>>;
    static engine::Object MakePanel(const char* root, Templates& templates);
    static engine::Ref<UIAgileObject> Get(UIType ui, AgileAtlas atlas, bool withoutAnim);
    static void DestroyLater(engine::Object object);

    static inline std::vector<std::shared_ptr<BaseMode>> m_list;  // those that wait
    static inline std::vector<engine::Object> m_destoryObjs;      // until nothing waits
    static inline engine::Object m_agileUIPanel, m_agileGamePanel;
    static inline Templates m_agileUICacheMap, m_agilGameCacheMap;
};

// What all builders have in common. Used once.
class AgileManager::BaseMode : public std::enable_shared_from_this<BaseMode> {
public:
    BaseMode(const BaseMode&) = delete;
    virtual ~BaseMode() = default;

    // Now, or when the delay since the builder was made is over. Throws where there is no such animation.
    void Play();
    // Seconds that the animation takes, without delay and loops. It needs no screen.
    float GetDuration() const { return AgileScriptableObject::Instance->GetDuration(m_agileName); }

protected:
    explicit BaseMode(std::string_view agileName);

    // The object to animate, or none.
    virtual engine::Ref<UIAgileObject> GetAgile() = 0;
    // Gives the object everything that was set; false where there is none.
    bool Prepare();
    virtual void PlayAgile() = 0;
    void RunOnAll();

    std::pmr::string m_agileName;
    double startTime;
    float delay = 0;
    std::shared_ptr<const AgileScriptableObject::AgileName> m_data;
    engine::Ref<UIAgileObject> m_agileObj;

    engine::Vector3 m_from;
    std::pmr::vector<engine::Vector3> m_to{engine::RecycledMemory()};
    engine::Vector3 m_startPos = defaultValue, m_scaleTo = defaultValue;
    engine::Vector3 m_rotateTo = defaultValue, m_rotateFrom = defaultValue;
    std::pmr::string m_sound{engine::RecycledMemory()};

    using Triggers = std::vector<std::vector<UIAgileObject::TriggerItem>>;
    void OpenTrigger(Triggers& triggers, const char* complaint);
    void AddTrigger(const std::string& agile, engine::Object target, bool isMain);
    Triggers m_StartTriggers, m_EndTriggers;
    Triggers* m_currentTriggers = nullptr;  // the group opened last is its newest

    engine::Function<void()> m_onAll;
    engine::Function<void(int)> m_onSingle;
    engine::Function<void(int, engine::Object)> m_onSingle1;
    engine::Function<void(int, UITweenType)> m_onTween;
    engine::Function<void(const std::string&)> m_onTrigger;
    engine::Function<void(engine::Object)> m_onStart;

    friend class AgileManager;
};

// The settings that every builder takes.
template <typename Mode>
class AgileManager::Builder : public BaseMode {
public:
    // The path in the world: its start and first target, once, and further targets.
    Mode& FromTo(const engine::Vector3& from, const engine::Vector3& to) {
        if (!m_to.empty()) throw engine::Error("FromTo只能调用一次！");
        m_from = from;
        m_to.push_back(to);
        return Self();
    }
    Mode& ThenTo(const engine::Vector3& to) {
        if (m_to.empty()) throw engine::Error("调用FromTo后才能调用ThenTo");
        m_to.push_back(to);
        return Self();
    }
    Mode& Dely(float dely) { return Set(delay, dely); }
    Mode& Sound(std::string_view sound) { return Set(m_sound, sound); }
    Mode& SetStartPos(const engine::Vector3& pos) { return Set(m_startPos, pos); }
    Mode& RotateTo(const engine::Vector3& targetRotate) { return Set(m_rotateTo, targetRotate); }
    Mode& RotateFromTo(const engine::Vector3& from, const engine::Vector3& to) {
        m_rotateFrom = from;
        return Set(m_rotateTo, to);
    }
    Mode& ScaleTo(const engine::Vector3& targetScale) { return Set(m_scaleTo, targetScale); }

    // Animations of other objects that start when an item of this one starts, or ends: a group for the first item, the
    // next group for the second. After a main one, further groups go with whichever of the two comes first.
    Mode& OpenStartTrigger() {
        OpenTrigger(m_StartTriggers,
                    "请检查逻辑代码,不要连续调用2次OpenStartTrigger,请至少调用一次SetTriggers后再调用OpenStartTrigger");
        return Self();
    }
    Mode& OpenEndTrigger() {
        OpenTrigger(
            m_EndTriggers,
            "请检查逻辑代码,不要连续调用2次 OpenEndTrigger() ,请至少调用一次SetTriggers 后再调用OpenEndTrigger()");
        return Self();
    }
    Mode& SetTriggers(const std::string& triggerAgile, engine::Object triggerObj, bool isMain) {
        AddTrigger(triggerAgile, triggerObj, isMain);
        return Self();
    }

    Mode& OnAllComplete(engine::Function<void()> action) { return Set(m_onAll, std::move(action)); }
    // With the number of the item, from 1.
    Mode& OnSubItemComplete(engine::Function<void(int)> action) { return Set(m_onSingle, std::move(action)); }
    Mode& OnSubItemComplete(engine::Function<void(int, engine::Object)> action) {
        return Set(m_onSingle1, std::move(action));
    }
    Mode& OnTweenComplete(engine::Function<void(int, UITweenType)> action) { return Set(m_onTween, std::move(action)); }
    // With the name of an animation that a trigger had started.
    Mode& OnTriggerComplete(engine::Function<void(const std::string&)> action) {
        return Set(m_onTrigger, std::move(action));
    }
    Mode& OnStart(engine::Function<void(engine::Object)> action) { return Set(m_onStart, std::move(action)); }

protected:
    using BaseMode::BaseMode;

    template <typename Field, typename Value>
    Mode& Set(Field& field, Value&& value) {
        field = std::forward<Value>(value);
        return Self();
    }
    Mode& Self() { return static_cast<Mode&>(*this); }
};

class AgileManager::Mode1Agile : public Builder<Mode1Agile> {
public:
    explicit Mode1Agile(std::string_view agileName) : Builder(agileName) {}

    // The flight has no picture, or carries an object, which goes back to its pool at the end, or is destroyed.
    Mode1Agile& Object();
    Mode1Agile& Object(engine::Object obj);
    // Size zero is the picture's own.
    Mode1Agile& Image(AgileAtlas atlas, std::string_view spriteName, engine::Vector2 size = {});
    Mode1Agile& Camera(UIType ui) { return Set(m_ui, ui); }
    Mode1Agile& Depth(int depth) { return Set(m_playingDepth, depth); }
    Mode1Agile& Depth(engine::Object parent, int depth);

    // Further flying objects that hang on this one: Merge opens a group, MergeBrother adds to it. A second group hangs
    // on the first object of the group before.
    Mode1Agile& Merge(const std::shared_ptr<Mode1Agile>& mode1);
    Mode1Agile& Merge(std::string_view agileName) { return Merge(Part(agileName)); }
    Mode1Agile& Merge(std::string_view agileName, AgileAtlas atlas, std::string_view spriteName,
                      engine::Vector2 size = {}) {
        return Merge(Part(agileName, atlas, spriteName, size));
    }
    Mode1Agile& MergeBrother(const std::shared_ptr<Mode1Agile>& mode1);
    Mode1Agile& MergeBrother(std::string_view agileName) { return MergeBrother(Part(agileName)); }
    Mode1Agile& MergeBrother(std::string_view agileName, AgileAtlas atlas, std::string_view spriteName,
                             engine::Vector2 size = {}) {
        return MergeBrother(Part(agileName, atlas, spriteName, size));
    }

    // The flying object, once it plays.
    engine::Object GetTrans() const { return m_agileObj ? m_agileObj->Owner() : engine::Object(); }

protected:
    engine::Ref<UIAgileObject> GetAgile() override;
    void PlayAgile() override;

private:
    static std::shared_ptr<Mode1Agile> Part(std::string_view agileName);
    static std::shared_ptr<Mode1Agile> Part(std::string_view agileName, AgileAtlas atlas, std::string_view spriteName,
                                            engine::Vector2 size);
    engine::Ref<engine::Sprite> ShowImage() const;
    void PlayMerged();
    void End(const engine::Ref<engine::Sprite>& sprite, engine::Object formerParent);

    UIType m_ui = UIType::UI;
    int m_playingDepth = 0;
    engine::Object m_parent;
    engine::Object m_obj;
    engine::Vector2 m_size;
    std::pmr::string m_image{engine::RecycledMemory()};
    AgileAtlas m_atlas = AgileAtlas::GameElement;
    std::vector<std::vector<std::shared_ptr<Mode1Agile>>> m_mergeItems;

    friend class Mode4Agile;
};

class AgileManager::Mode2Agile : public Builder<Mode2Agile> {
public:
    Mode2Agile(std::string_view agileName, engine::Object obj) : Builder(agileName), m_target(obj) {}

    // The object stays as the animation left it, also when it is disabled.
    Mode2Agile& DisableRestOriginal() { return Set(m_resetOriginal, false); }

protected:
    engine::Ref<UIAgileObject> GetAgile() override;
    void PlayAgile() override;

private:
    engine::Object m_target;
    bool m_resetOriginal = true;
};

class AgileManager::Mode3Agile : public Builder<Mode3Agile> {
public:
    Mode3Agile(std::string_view agileName, engine::Object obj) : Builder(agileName), m_target(obj) {}

protected:
    engine::Ref<UIAgileObject> GetAgile() override;
    void PlayAgile() override;

private:
    engine::Object m_target;
};

class AgileManager::Mode4Agile : public Builder<Mode4Agile> {
public:
    explicit Mode4Agile(const std::string& mergeAgile);

    // The picture of its last part.
    Mode4Agile& Image(AgileAtlas atlas, const std::string& img, engine::Vector2 size = {});

protected:
    engine::Ref<UIAgileObject> GetAgile() override;
    void PlayAgile() override;

private:
    engine::Object PlayPart(size_t index, engine::Object parent);

    std::shared_ptr<const AgileComplex> m_mergeData;
    AgileAtlas m_atlas = AgileAtlas::GameElement;
    std::string m_img = "none";
    engine::Vector2 m_size;
};

// Plays clips and tells when they have played.
class AgileManager::AnimationManager {
public:
    // False, and nothing happens, while a clip started here still plays on the component.
    static bool Play(const engine::Ref<engine::ClipPlayer>& anim, const std::string& animName,
                     engine::Function<void()> onPlayed);
    static bool IsPlayed(const engine::Ref<engine::ClipPlayer>& anim);
    static void Update();
    static void Reset() { m_playingList.clear(); }

private:
    struct AnimData {
        int id;  // of the component
        engine::Function<void()> onPlayed;
        double endTime;
        bool isPlaying = false;  // from the step after Play on
    };
    static inline std::vector<AnimData> m_playingList;
};
