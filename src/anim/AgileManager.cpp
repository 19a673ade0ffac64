#include "anim/AgileManager.h"

#include <algorithm>

#include "anim/AnimComponents.h"
#include "core/GameObjectPool.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Scene.h"

using engine::Object;
using engine::Vector3;

void AgileManager::Init() {
    RegisterAnimComponents();
    AgileScriptableObject::Load();
    m_agileUIPanel = MakePanel(engine::ScreenRoot::UiName, m_agileUICacheMap);
    m_agileGamePanel = MakePanel(engine::ScreenRoot::GameName, m_agilGameCacheMap);
}

Object AgileManager::MakePanel(const char* root, Templates& templates) {
    constexpr int ReadyCopies = 5;
    const std::string name = "TweenAnimationPanel";
    GameObjectPool& pool = GameObjectPool::Instance();
    const Object panel = pool.InstantiateResource(name, GameObjectPool::CacheLevel::NoRelease);
    if (!panel) throw engine::Error("there is no " + name);
    panel.SetParent(engine::Scene::FindAny(std::string(root) + "/TopLeftAnchor"));
    panel.SetName(name);
    panel.SetLocalPosition({});
    panel.SetLocalScale(1);
    panel.SetActive(true);
    templates.clear();
    for (const Object child : panel.Children()) {
        if (child.Name().find("Clone") != std::string::npos) break;
        if (std::any_of(templates.begin(), templates.end(), [&](const auto& t) { return t.first == child.Name(); }))
            throw engine::Error("two flying objects are called " + child.Name());
        templates.emplace_back(child.Name(), child);
    }
    for (const auto& [childName, child] : templates)
        pool.PreLoadGameObject(child, ReadyCopies, GameObjectPool::CacheLevel::Cache30min);
    return panel;
}

void AgileManager::Update() {
    const double now = engine::Time::SinceStart();
    for (size_t i = 0; i < m_list.size();) {
        if (m_list[i]->startTime + m_list[i]->delay >= now) {
            ++i;
            continue;
        }
        const std::shared_ptr<BaseMode> builder = m_list[i];
        m_list.erase(m_list.begin() + static_cast<std::ptrdiff_t>(i));
        builder->delay = 0;
        // Whoever waits for its end must not wait for ever.
        if (!engine::Guard("delayed animation", [&] { builder->Play(); }))
            engine::Guard("end of an animation", [&] { builder->RunOnAll(); });
    }
    if (m_list.empty()) {
        for (const Object& object : m_destoryObjs)
            if (object) object.Destroy();
        m_destoryObjs.clear();
    }
    AnimationManager::Update();
}

void AgileManager::Reset() {
    m_list.clear();
    m_destoryObjs.clear();
    m_agileUICacheMap.clear();
    m_agilGameCacheMap.clear();
    m_agileUIPanel = m_agileGamePanel = {};
    AnimationManager::Reset();
}

std::shared_ptr<AgileManager::Mode1Agile> AgileManager::Mode1(std::string_view agileName) {
    return engine::MakeRecycled<Mode1Agile>(agileName);
}
std::shared_ptr<AgileManager::Mode2Agile> AgileManager::Mode2(std::string_view agileName, Object target) {
    return engine::MakeRecycled<Mode2Agile>(agileName, target);
}
std::shared_ptr<AgileManager::Mode3Agile> AgileManager::Mode3(std::string_view agileName, Object target) {
    return engine::MakeRecycled<Mode3Agile>(agileName, target);
}
std::shared_ptr<AgileManager::Mode4Agile> AgileManager::Mode4(const std::string& mergeAgile) {
    return engine::MakeRecycled<Mode4Agile>(mergeAgile);
}

float AgileManager::angle_360(const Vector3& from, const Vector3& to) {
    const float dx = from.x - to.x, dy = from.y - to.y;
    if (dx == 0 && dy == 0) return 90;
    const float angle = dy == 0 ? (dx < 0 ? 180.0f : 0.0f) : engine::ToDegrees(std::atan2(dy, dx));
    return angle + 90;
}

engine::Ref<UIAgileObject> AgileManager::Get(UIType ui, AgileAtlas atlas, bool withoutAnim) {
    struct Family {
        std::string_view sprite, animation;
    };
    static constexpr Family Families[] = {{"AgileSprite_GameElement", "AgileAnimation_GameElement"},
                                          {"AgileSprite_UISingle", "AgileAnimation_UISingle"},
                                          {"AgileSprite_UIBoard", "AgileAnimation_UIBoard"},
                                          {"AgileSprite_UIActivity", "AgileAnimation_UIActivity"},
                                          {"AgileSprite_UIRiddle", "AgileAnimation_UIRiddle"},
                                          {"AgileObject", "AgileObject"}};
    const Family& family = Families[static_cast<size_t>(atlas)];
    const std::string_view name = withoutAnim ? family.sprite : family.animation;
    const Templates& templates = ui == UIType::Game ? m_agilGameCacheMap : m_agileUICacheMap;
    const auto found = std::find_if(templates.begin(), templates.end(), [&](const auto& t) { return t.first == name; });
    if (found == templates.end()) throw engine::Error("there is no flying object " + std::string(name));
    // The copy is given back when it has played, also when its panel is hidden meanwhile.
    const Object copy = GameObjectPool::Instance().Instantiate(found->second, GameObjectPool::CacheLevel::NoRelease);
    if (!copy) return {};
    constexpr float OutOfView = 2000;
    copy.SetLocalPosition({OutOfView, OutOfView, 0});
    // Whoever had it last may have left it pale, and triggers that never fired.
    if (const auto widget = copy.Get<engine::Widget>()) widget->SetColor(engine::Color::White());
    const engine::Ref<UIAgileObject> agile = copy.Get<UIAgileObject>();
    if (agile) agile->ForgetTriggers();
    return agile;
}

void AgileManager::DestroyLater(Object object) {
    if (!object) return;
    object.SetActive(false);
    m_destoryObjs.push_back(object);
}

bool AgileManager::AnimationManager::Play(const engine::Ref<engine::ClipPlayer>& anim, const std::string& animName,
                                          engine::Function<void()> onPlayed) {
    if (!IsPlayed(anim)) return false;
    anim->SetEnabled(true);
    anim->Play(animName);
    m_playingList.push_back({anim->Id(), std::move(onPlayed), engine::Time::SinceStart() + anim->Length(animName)});
    return true;
}

bool AgileManager::AnimationManager::IsPlayed(const engine::Ref<engine::ClipPlayer>& anim) {
    return std::none_of(m_playingList.begin(), m_playingList.end(),
                        [&](const AnimData& one) { return anim && one.id == anim->Id(); });
}

void AgileManager::AnimationManager::Update() {
    for (size_t i = 0; i < m_playingList.size();) {
        AnimData& clip = m_playingList[i];
        if (!std::exchange(clip.isPlaying, true) || engine::Time::SinceStart() <= clip.endTime) {
            ++i;
            continue;
        }
        const engine::Function<void()> onPlayed = std::move(clip.onPlayed);
        m_playingList.erase(m_playingList.begin() + static_cast<std::ptrdiff_t>(i));
        if (onPlayed) engine::Guard("end of a clip", onPlayed);
    }
}
