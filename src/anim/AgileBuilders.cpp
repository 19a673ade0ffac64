/*
 * Plays stored animations on objects, with settings that the builders collect beforehand. Play
 * starts at once or, with a delay, puts the builder on a list. Each mode's PlayAgile begins with
 * Prepare, which finds the data, gets the object from the mode's own GetAgile and hands the
 * settings over. The handler for the end shares ownership of the builder, so that it outlives the
 * playing. It runs the caller's last call; then Mode1Agile and Mode4Agile give their object to the
 * pool, and Mode3Agile destroys its copy.
 */
#include "anim/AgileManager.h"
#include "anim/MergeAgileScriptableObject.h"
#include "core/GameAudio.h"
#include "core/GameObjectPool.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

using engine::Ref;
using engine::Sprite;
using engine::Vector2;
using engine::Vector3;

namespace {

bool IsSet(const Vector3& value) {
    // A value counts as set when it lies at least 0.00001 away from the default; the squared
    // length is compared, hence 1e-10.
    const Vector3 away = value - AgileManager::defaultValue;
    return Dot(away, away) >= 1e-10f;
}

void ClearPlace(engine::Object object) {
    object.SetLocalScale(1);
    object.SetLocalPosition({});
    object.SetLocalAngles({});
}

void HangOn(engine::Object object, engine::Object parent) {
    object.SetParent(parent);
    ClearPlace(object);
}

void Show(const Ref<Sprite>& sprite, std::string_view image, int depth, Vector2 size) {
    if (!sprite) return;
    sprite->SetSprite(image);
    sprite->SetDepth(depth);
    // A size of zero stands for the picture's natural one. Others lose their fractions: 99.7
    // becomes 99.
    if (size == Vector2())
        sprite->UseNaturalSize();
    else
        sprite->SetSize({std::trunc(size.x), std::trunc(size.y)});
}

void LogMissing(std::string_view agileName) {
    engine::Log::Error("AgileObject:" + std::string(agileName) + " not found!");
}

}  // namespace

AgileManager::BaseMode::BaseMode(std::string_view agileName)
    : m_agileName(agileName, engine::RecycledMemory()), startTime(engine::Time::SinceStart()) {}

void AgileManager::BaseMode::Play() {
    if (delay == 0)
        PlayAgile();
    else
        m_list.push_back(shared_from_this());
}

bool AgileManager::BaseMode::Prepare() {
    // Comes before GetAgile, because Mode1Agile and Mode4Agile choose their object by whether this
    // data has an animation. An unknown name throws; a missing object only answers false, before
    // any sound is played.
    m_data = AgileScriptableObject::Instance->GetAgileName(m_agileName);
    if (m_data == nullptr) throw engine::Error("AgileObject " + std::string(m_agileName) + " not found");
    m_agileObj = GetAgile();
    if (!m_agileObj) return false;
    const engine::Object object = m_agileObj->Owner();
    if (m_sound.find_first_not_of(" \t\n") != std::string::npos) GameAudio::PlaySound(std::string(m_sound));
    if (IsSet(m_startPos)) object.SetPosition(m_startPos);
    // Targets A, B and C become a way from the start to A, then on to B, then to C.
    for (size_t i = 0; i < m_to.size(); ++i) {
        if (i == 0)
            m_agileObj->FromTo(m_from, m_to[0]);
        else
            m_agileObj->ThenTo(m_to[i]);
    }
    if (IsSet(m_scaleTo)) m_agileObj->ScaleTo(m_scaleTo);
    // A start angle without an end angle is passed over.
    if (IsSet(m_rotateTo) && IsSet(m_rotateFrom))
        m_agileObj->RotateFromTo(m_rotateFrom, m_rotateTo);
    else if (IsSet(m_rotateTo))
        m_agileObj->RotateTo(m_rotateTo);
    // Runs after the start position was set, so the HangOn that PlayMerged and PlayPart give here
    // puts a child at its parent's origin instead.
    if (m_onStart) m_onStart(object);

    // The groups are taken out of the builder, so a second Play doesn't set them again.
    for (const auto& group : std::exchange(m_StartTriggers, {})) {
        m_agileObj->OpenStartTrigger();
        for (const UIAgileObject::TriggerItem& item : group) m_agileObj->SetTrigger(item);
    }
    for (const auto& group : std::exchange(m_EndTriggers, {})) {
        m_agileObj->OpenEndTrigger();
        for (const UIAgileObject::TriggerItem& item : group) m_agileObj->SetTrigger(item);
    }
    // It pointed to one of the lists just emptied, whose last group OpenTrigger and AddTrigger
    // would read.
    m_currentTriggers = nullptr;
    m_agileObj->OnTriggerComplete(m_onTrigger);
    // With both handlers set, the plain one runs first, then the one that also gets the object.
    if (m_onSingle1)
        m_agileObj->OnSubItemComplete([single = m_onSingle, withObject = m_onSingle1, object](int code) {
            if (single) single(code);
            withObject(code, object);
        });
    else
        m_agileObj->OnSubItemComplete(m_onSingle);
    m_agileObj->OnTweenComplete(m_onTween);
    return true;
}

void AgileManager::BaseMode::RunOnAll() {
    // Emptied before it runs, so the caller's call comes once at most.
    if (const engine::Function<void()> action = std::exchange(m_onAll, {})) action();
}

void AgileManager::BaseMode::OpenTrigger(Triggers& triggers, const char* complaint) {
    // A further group in a list needs an item in the group opened last. The first group of a list
    // is free of that.
    const bool isCurrentEmpty = m_currentTriggers == nullptr || m_currentTriggers->back().empty();
    if (!triggers.empty() && isCurrentEmpty) throw engine::Error(complaint);
    triggers.emplace_back();
    m_currentTriggers = &triggers;
}

void AgileManager::BaseMode::AddTrigger(const std::string& agile, engine::Object target, bool isMain) {
    if (m_currentTriggers == nullptr)
        throw engine::Error("调用SetTriggers前必须先调用OpenStartTrigger() 或 OpenEndTrigger()");
    m_currentTriggers->back().push_back({agile, target, isMain});
}

AgileManager::Mode1Agile& AgileManager::Mode1Agile::Object() {
    return Set(m_atlas, AgileAtlas::Object);
}

AgileManager::Mode1Agile& AgileManager::Mode1Agile::Object(engine::Object obj) {
    m_obj = obj;
    return Object();
}

AgileManager::Mode1Agile& AgileManager::Mode1Agile::Image(AgileAtlas atlas, std::string_view spriteName, Vector2 size) {
    if (atlas == AgileAtlas::Object) throw engine::Error("调用错误!当Atlas为Object时 不能调用Image");
    m_atlas = atlas;
    m_image = spriteName;
    return Set(m_size, size);
}

AgileManager::Mode1Agile& AgileManager::Mode1Agile::Depth(engine::Object parent, int depth) {
    m_parent = parent;
    return Depth(depth);
}

// Each call opens a new group, one level deeper than the last. MergeBrother adds to the newest
// group and does nothing where there is none.
AgileManager::Mode1Agile& AgileManager::Mode1Agile::Merge(const std::shared_ptr<Mode1Agile>& mode1) {
    m_mergeItems.push_back({mode1});
    return *this;
}

AgileManager::Mode1Agile& AgileManager::Mode1Agile::MergeBrother(const std::shared_ptr<Mode1Agile>& mode1) {
    if (!m_mergeItems.empty()) m_mergeItems.back().push_back(mode1);
    return *this;
}

std::shared_ptr<AgileManager::Mode1Agile> AgileManager::Mode1Agile::Part(std::string_view agileName) {
    const auto part = Mode1(agileName);
    part->Object();
    return part;
}

std::shared_ptr<AgileManager::Mode1Agile> AgileManager::Mode1Agile::Part(std::string_view agileName, AgileAtlas atlas,
                                                                         std::string_view spriteName, Vector2 size) {
    const auto part = Mode1(agileName);
    part->Image(atlas, spriteName, size);
    return part;
}

Ref<UIAgileObject> AgileManager::Mode1Agile::GetAgile() {
    return Get(m_ui, m_atlas, m_data->animation == nullptr);
}

Ref<Sprite> AgileManager::Mode1Agile::ShowImage() const {
    const engine::Object object = m_agileObj->Owner();
    Ref<Sprite> sprite;
    // A stored animation brings its own objects, so the picture is looked for below; otherwise it
    // sits on the object itself. Without a picture the result is empty, which Show and End both
    // allow.
    if (m_data->animation != nullptr)
        sprite = object.GetBelow<Sprite>();
    else if (m_atlas != AgileAtlas::Object)
        sprite = object.Get<Sprite>();
    Show(sprite, m_image, m_playingDepth, m_size);
    return sprite;
}

void AgileManager::Mode1Agile::PlayMerged() {
    // Merge(a), MergeBrother(b), Merge(c) hangs a and b on this object, and c on a: the first of a
    // group carries the next group.
    engine::Object parent = GetTrans();
    for (const auto& group : std::exchange(m_mergeItems, {})) {
        for (const auto& child : group) {
            // Replaces a start handler that the child may have had.
            child->m_onStart = [parent](engine::Object started) { HangOn(started, parent); };
            // Called directly instead of Play: a delay of the child isn't waited for, and its
            // object is there when the next group needs it as parent.
            child->PlayAgile();
        }
        parent = group.front()->GetTrans();
    }
}

void AgileManager::Mode1Agile::PlayAgile() {
    if (!Prepare()) return LogMissing(m_agileName);
    const engine::Object object = GetTrans();
    const Ref<Sprite> sprite = ShowImage();
    if (m_obj) {
        HangOn(m_obj, object);
        m_obj.SetActive(true);
    }
    PlayMerged();
    // Noted before the object may move to the parent given by Depth, so that End can put it back.
    const engine::Object formerParent = object.Parent();
    m_agileObj->OnAllComplete([self = shared_from_this(), sprite, formerParent] {
        static_cast<Mode1Agile&>(*self).End(sprite, formerParent);
    });
    if (m_parent) object.SetParent(m_parent, true);
    object.SetActive(true);
    m_agileObj->Play(m_agileName);
}

void AgileManager::Mode1Agile::End(const Ref<Sprite>& sprite, engine::Object formerParent) {
    // The caller's call comes before the clean-up, while the carried object and the picture are
    // still in place.
    engine::Guard("end of an animation", [this] { RunOnAll(); });
    const engine::Object object = GetTrans();
    GameObjectPool& pool = GameObjectPool::Instance();
    // The builder disposes of the carried object: one of the pool's goes back there, any other is
    // destroyed. The caller can't count on it after the end.
    if (pool.IsCacheObject(m_obj))
        pool.FreeToPool(m_obj, true);
    else
        DestroyLater(m_obj);
    // The object may have been destroyed during the playing or by the caller's call.
    if (!object) return;
    if (sprite) {
        // Place and colour are reset before the object goes to the pool, so that the next user
        // doesn't inherit them from this animation.
        ClearPlace(sprite->Owner());
        sprite->SetColor(engine::Color::White());
    }
    pool.FreeToPool(object);
    if (m_parent && formerParent) object.SetParent(formerParent);
}

Ref<UIAgileObject> AgileManager::Mode2Agile::GetAgile() {
    // Works on the target itself and leaves the component there. Without a target Prepare answers
    // false, and nothing plays.
    return m_target ? m_target.GetOrAdd<UIAgileObject>() : Ref<UIAgileObject>();
}

void AgileManager::Mode2Agile::PlayAgile() {
    if (!Prepare()) return;
    m_agileObj->OnAllComplete([self = shared_from_this(), this] { RunOnAll(); });
    m_target.SetActive(true);
    if (m_resetOriginal)
        m_agileObj->ResetOriginal();
    else
        m_agileObj->DisableResetOriginal();
    m_agileObj->Play(m_agileName);
}

Ref<UIAgileObject> AgileManager::Mode3Agile::GetAgile() {
    if (!m_target) return {};
    // The target is hidden while its copy plays in its place. The copy is made from the hidden
    // one, so it has to be switched on.
    m_target.SetActive(false);
    const engine::Object copy = m_target.CloneInPlace();
    copy.SetName("Agile_" + copy.Name());
    copy.SetActive(true);
    // A component that the target had may hold its settings.
    while (const Ref<UIAgileObject> copied = copy.Get<UIAgileObject>()) copied->DestroyNow();
    return copy.Add<UIAgileObject>();
}

void AgileManager::Mode3Agile::PlayAgile() {
    if (!Prepare()) return;
    m_agileObj->OnAllComplete([self = shared_from_this(), this] {
        engine::Guard("end of an animation", [this] { RunOnAll(); });
        // Target and copy are each checked, since either may have gone by now.
        if (m_target) m_target.SetActive(true);
        if (m_agileObj) DestroyLater(m_agileObj->Owner());
    });
    m_agileObj->Play(m_agileName);
}

AgileManager::Mode4Agile::Mode4Agile(const std::string& mergeAgile)
    : Builder(""), m_mergeData(MergeAgileScriptableObject::GetAgileComplex(mergeAgile)) {
    // The name can only be set here, as it comes from the first part; the list must have one
    // before it is read.
    if (m_mergeData->datas.empty()) throw engine::Error("the merged animation " + mergeAgile + " has no parts");
    m_agileName = m_mergeData->datas.front().agileName;
}

AgileManager::Mode4Agile& AgileManager::Mode4Agile::Image(AgileAtlas atlas, const std::string& img, Vector2 size) {
    m_atlas = atlas;
    m_img = img;
    return Set(m_size, size);
}

Ref<UIAgileObject> AgileManager::Mode4Agile::GetAgile() {
    return Get(UIType::UI, m_mergeData->datas.front().atlas, m_data->animation == nullptr);
}

void AgileManager::Mode4Agile::PlayAgile() {
    if (!Prepare()) return LogMissing(m_agileName);
    const std::vector<AgileComplexData>& parts = m_mergeData->datas;
    const AgileComplexData& main = parts.front();
    const engine::Object object = m_agileObj->Owner();
    if (main.atlas != AgileAtlas::Object) Show(object.GetBelow<Sprite>(), main.img, main.depth, main.size);
    m_agileObj->OnAllComplete([self = shared_from_this(), this] {
        engine::Guard("end of an animation", [this] { RunOnAll(); });
        if (m_agileObj) GameObjectPool::Instance().FreeToPool(m_agileObj->Owner());
    });
    object.SetActive(true);
    m_agileObj->Play(m_agileName);

    // Part 0 is the object itself. With groups 0, 1, 1, 2 the parts 1 and 2 hang on it and part 3
    // on part 1, the first of the group before.
    engine::Object parent = object, firstOfGroup = object;
    for (size_t i = 1; i < parts.size(); ++i) {
        const bool opensGroup = parts[i].group != parts[i - 1].group;
        if (opensGroup) parent = firstOfGroup;
        const engine::Object played = PlayPart(i, parent);
        if (opensGroup) firstOfGroup = played;
    }
}

engine::Object AgileManager::Mode4Agile::PlayPart(size_t index, engine::Object parent) {
    const AgileComplexData& part = m_mergeData->datas[index];
    const auto child = Mode1(part.agileName);
    child->Depth(part.depth);
    if (part.atlas != AgileAtlas::Object) {
        // The picture given to Image replaces that of the last part alone: of four parts, the one
        // with index 3. The name "none" keeps the stored one.
        if (index + 1 == m_mergeData->datas.size() && m_img != "none")
            child->Image(m_atlas, m_img, m_size);
        else
            child->Image(part.atlas, part.img, part.size);
        // Parts with a picture also get the way, but only up to the first target; further targets
        // stay with the main object.
        if (!m_to.empty()) child->FromTo(m_from, m_to.front());
        if (m_rotateFrom != m_rotateTo) child->RotateFromTo(m_rotateFrom, m_rotateTo);
    }
    child->OnStart([parent](engine::Object started) { HangOn(started, parent); });
    child->Play();
    return child->GetTrans();
}
