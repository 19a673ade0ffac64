/*
 * Carries animation items between their XML files and the AnimationData that plays. Read parses a
 * file, and Store puts an item's properties into the collection at
 * TweenerDataScriptableObject::Instance, so Load has to come first. Of goes the other way, and
 * Write saves the result. A property is a vector of at most one record, and an empty one means
 * that the item doesn't use it.
 */
#include "anim/StoredItem.h"

#include <algorithm>

#include "engine/scene/RecordFile.h"
#include "engine/scene/Templates.h"
#include "engine/services/Files.h"

namespace {

// Answers whether the item uses the property.
template <typename Record>
bool Keep(const std::vector<Record>& given, const std::string& id, std::vector<std::shared_ptr<Record>>& records) {
    if (given.empty()) return false;
    // Only the first record counts. The file has no id, so the item's name becomes it here, and
    // FillData later finds the record by that name.
    records.push_back(std::make_shared<Record>(given.front()));
    records.back()->id = id;
    return true;
}

template <typename Record>
std::vector<Record> Used(bool isUsed, const std::shared_ptr<Record>& record) {
    // A used property without a record comes out empty too, so storing the result again clears its
    // flag.
    return isUsed && record ? std::vector<Record>{*record} : std::vector<Record>();
}

void Keep(const std::vector<StoredItem::Trigger>& triggers, std::vector<std::string>& objects,
          std::vector<std::string>& animations, int& count) {
    for (const StoredItem::Trigger& trigger : triggers) {
        objects.push_back(trigger.object);
        animations.push_back(trigger.animation);
    }
    // The lists were appended to, but the count is set: they have to come in empty for it to cover
    // them.
    count = static_cast<int>(triggers.size());
}

std::vector<StoredItem::Trigger> Used(const std::vector<std::string>& objects,
                                      const std::vector<std::string>& animations, int count) {
    std::vector<StoredItem::Trigger> triggers;
    const size_t known = std::min(objects.size(), animations.size());
    // The shortest of the three decides: 3 objects, 2 animations and a count of 5 give 2 triggers.
    // A negative count becomes 0 before the cast, which would make it huge.
    for (size_t i = 0; i < std::min(known, static_cast<size_t>(std::max(count, 0))); ++i)
        triggers.push_back({objects[i], animations[i]});
    return triggers;
}

std::filesystem::path Folder(const char* name) {
    return engine::Templates::Folder().parent_path() / "animations" / name;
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
        .Add("trigger", &StoredItem::triggers)
        .Add("startTrigger", &StoredItem::startTriggers);
}

void StoredItem::Store(AnimationData& item) const {
    TweenerDataScriptableObject& records = *TweenerDataScriptableObject::Instance;
    item.usePos = Keep(position, item.name, records.PosDatas);
    item.useScale = Keep(scale, item.name, records.ScaleDatas);
    item.useAlpha = Keep(alpha, item.name, records.AlphaDatas);
    item.useRotation = Keep(rotation, item.name, records.RotateDatas);
    item.useColor = Keep(color, item.name, records.ColorDatas);
    Keep(triggers, item.endTriggerObj, item.endTriggerAgile, item.endTriggerCount);
    Keep(startTriggers, item.startTriggerObj, item.startTriggerAgile, item.startTriggerCount);
}

StoredItem StoredItem::Of(const AnimationData& item) {
    // The order is that of the members of StoredItem. The last two have the same type, so the
    // compiler wouldn't notice if they were swapped.
    return {Used(item.usePos, item.posData),
            Used(item.useScale, item.scaleData),
            Used(item.useAlpha, item.alphaData),
            Used(item.useRotation, item.rotateData),
            Used(item.useColor, item.colorData),
            Used(item.endTriggerObj, item.endTriggerAgile, item.endTriggerCount),
            Used(item.startTriggerObj, item.startTriggerAgile, item.startTriggerCount)};
}

void StoredAnimation::Describe(engine::Fields& fields) {
    fields.Add("clip", &StoredAnimation::clip).Add("item", &StoredAnimation::items);
}

StoredAnimation StoredAnimation::Read(const std::filesystem::path& file) {
    return engine::ReadRecordFile<StoredAnimation>(file, "animation");
}

void StoredAnimation::Write(const std::filesystem::path& file) const {
    const std::string text = engine::RecordText(*this, "animation");
    // Both sides are compared as generated text, so layout alone doesn't cause a write. If the
    // present file can't be read, the error leaves here and the file stays as it is.
    if (std::filesystem::exists(file) && engine::RecordText(Read(file), "animation") == text) return;
    engine::Files::Write(file, text);
}

std::filesystem::path StoredAnimation::FileOf(const char* folder, const std::string& name) {
    return Folder(folder) / (name + ".xml");
}

void StoredAnimation::RemoveFiles(const char* folder, const std::vector<std::string>& before,
                                  const std::vector<std::string>& now) {
    // With a and b before and only b now, a.xml goes. A file that is already gone is no error.
    for (const std::string& name : before)
        if (std::find(now.begin(), now.end(), name) == now.end()) std::filesystem::remove(FileOf(folder, name));
}

std::vector<std::filesystem::path> StoredAnimation::FilesIn(const char* folder) {
    const std::filesystem::path path = Folder(folder);
    std::vector<std::filesystem::path> files;
    // The iterator would throw for a folder that doesn't exist.
    if (!std::filesystem::is_directory(path)) return files;
    for (const auto& entry : std::filesystem::directory_iterator(path))
        if (entry.path().extension() == ".xml") files.push_back(entry.path());
    // A directory is listed in no particular order; sorting makes the result repeatable.
    std::sort(files.begin(), files.end());
    return files;
}
