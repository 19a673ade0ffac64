#include "anim/AgileScriptableObject.h"

#include <algorithm>

#include "anim/MergeAgileScriptableObject.h"
#include "engine/scene/RecordFile.h"
#include "engine/scene/Templates.h"

namespace {

struct TriggerText {
    std::string object, animation;

    static void Describe(engine::Fields& fields) {
        fields.Add("object", &TriggerText::object).Add("animation", &TriggerText::animation);
    }
};

// An item as its file has it. Each property comes once at most.
struct ItemText {
    std::vector<TweenerData_Pos> position;
    std::vector<TweenerData_Scale> scale;
    std::vector<TweenerData_Alpha> alpha;
    std::vector<TweenerData_Rotation> rotation;
    std::vector<TweenerData_Color> color;
    std::vector<TriggerText> triggers;

    static void Describe(engine::Fields& fields) {
        fields.Add("position", &ItemText::position)
            .Add("scale", &ItemText::scale)
            .Add("alpha", &ItemText::alpha)
            .Add("rotation", &ItemText::rotation)
            .Add("color", &ItemText::color)
            .Add("trigger", &ItemText::triggers);
    }
};

struct AnimationText {
    engine::ClipPtr clip;
    std::vector<ItemText> items;

    static void Describe(engine::Fields& fields) {
        fields.Add("clip", &AnimationText::clip).Add("item", &AnimationText::items);
    }
};

// Answers whether the item uses the property.
template <typename Record>
bool Store(const std::vector<Record>& given, const std::string& id, std::vector<std::shared_ptr<Record>>& records) {
    if (given.empty()) return false;
    records.push_back(std::make_shared<Record>(given.front()));
    records.back()->id = id;
    return true;
}

}  // namespace

void AgileScriptableObject::Load() {
    Instance = std::make_unique<AgileScriptableObject>();
    TweenerDataScriptableObject::Load();
    const std::filesystem::path animations = engine::Templates::Folder().parent_path() / "animations";
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(animations / "agile"))
        if (entry.path().extension() == ".xml") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (const std::filesystem::path& file : files)
        engine::Guard("stored animation", [&] { Instance->ReadFile(file); });
    for (const auto& item : Instance->AgileDatas) item->FillData();
    Instance->LoadRuntimeData();
    MergeAgileScriptableObject::Load();
}

void AgileScriptableObject::ReadFile(const std::filesystem::path& file) {
    const auto text = engine::ReadRecordFile<AnimationText>(file, "animation");
    const auto entry = std::make_shared<AgileName>();
    entry->Name = file.stem().string();
    entry->Id = "/" + entry->Name + "/";  // never part of another's
    entry->animation = text.clip;
    AgileNames.push_back(entry);
    TweenerDataScriptableObject& records = *TweenerDataScriptableObject::Instance;
    for (const ItemText& given : text.items) {
        const std::shared_ptr<AgileData> item = CreateAgileAnimation(entry->Name);
        item->usePos = Store(given.position, item->name, records.PosDatas);
        item->useScale = Store(given.scale, item->name, records.ScaleDatas);
        item->useAlpha = Store(given.alpha, item->name, records.AlphaDatas);
        item->useRotation = Store(given.rotation, item->name, records.RotateDatas);
        item->useColor = Store(given.color, item->name, records.ColorDatas);
        for (const TriggerText& trigger : given.triggers) {
            item->endTriggerObj.push_back(trigger.object);
            item->endTriggerAgile.push_back(trigger.animation);
        }
        item->endTriggerCount = static_cast<int>(given.triggers.size());
    }
}

void AgileScriptableObject::LoadRuntimeData() {
    m_dataMaps.clear();
    for (const auto& name : AgileNames) {
        Entry entry{name, {}};
        for (const auto& item : AgileDatas)
            if (item->name.find(name->Id) != std::string::npos) entry.items.push_back(item);
        if (!m_dataMaps.emplace(name->Name, std::move(entry)).second)
            throw engine::Error("two stored animations are called " + name->Name);
    }
}

const AgileScriptableObject::AgileName* AgileScriptableObject::GetAgileName(std::string_view agileName) const {
    const auto found = m_dataMaps.find(agileName);
    return found == m_dataMaps.end() ? nullptr : found->second.name.get();
}

const AgileScriptableObject::Items* AgileScriptableObject::GetDatas(std::string_view agileName) const {
    const auto found = m_dataMaps.find(agileName);
    return found == m_dataMaps.end() ? nullptr : &found->second.items;
}

float AgileScriptableObject::GetDuration(std::string_view agileName) const {
    const Items* items = GetDatas(agileName);
    if (items == nullptr) throw engine::Error("there is no stored animation " + std::string(agileName));
    float seconds = 0;
    for (const auto& item : *items) seconds += item->GetMaxTime();
    return seconds;
}
