#include "anim/StoredItem.h"

#include <algorithm>

#include "engine/scene/RecordFile.h"
#include "engine/scene/Templates.h"

namespace {

// Answers whether the item uses the property.
template <typename Record>
bool Keep(const std::vector<Record>& given, const std::string& id, std::vector<std::shared_ptr<Record>>& records) {
    if (given.empty()) return false;
    records.push_back(std::make_shared<Record>(given.front()));
    records.back()->id = id;
    return true;
}

}  // namespace

void StoredItem::Trigger::Describe(engine::Fields& fields) {
    fields.Add("object", &Trigger::object).Add("animation", &Trigger::animation);
}

void StoredItem::Describe(engine::Fields& fields) {
    fields.Add("position", &StoredItem::position)
        .Add("scale", &StoredItem::scale)
        .Add("alpha", &StoredItem::alpha)
        .Add("rotation", &StoredItem::rotation)
        .Add("color", &StoredItem::color)
        .Add("trigger", &StoredItem::triggers);
}

void StoredItem::Store(AnimationData& item) const {
    TweenerDataScriptableObject& records = *TweenerDataScriptableObject::Instance;
    item.usePos = Keep(position, item.name, records.PosDatas);
    item.useScale = Keep(scale, item.name, records.ScaleDatas);
    item.useAlpha = Keep(alpha, item.name, records.AlphaDatas);
    item.useRotation = Keep(rotation, item.name, records.RotateDatas);
    item.useColor = Keep(color, item.name, records.ColorDatas);
    for (const Trigger& trigger : triggers) {
        item.endTriggerObj.push_back(trigger.object);
        item.endTriggerAgile.push_back(trigger.animation);
    }
    item.endTriggerCount = static_cast<int>(triggers.size());
}

void StoredAnimation::Describe(engine::Fields& fields) {
    fields.Add("clip", &StoredAnimation::clip).Add("item", &StoredAnimation::items);
}

StoredAnimation StoredAnimation::Read(const std::filesystem::path& file) {
    return engine::ReadRecordFile<StoredAnimation>(file, "animation");
}

std::vector<std::filesystem::path> StoredAnimation::FilesIn(const char* folder) {
    const std::filesystem::path path = engine::Templates::Folder().parent_path() / "animations" / folder;
    std::vector<std::filesystem::path> files;
    if (!std::filesystem::is_directory(path)) return files;
    for (const auto& entry : std::filesystem::directory_iterator(path))
        if (entry.path().extension() == ".xml") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}
