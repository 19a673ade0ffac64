// What tools do with the stored animations: making, finding, cleaning and removing them.
#include <algorithm>
#include <cstdio>

#include "anim/AgileScriptableObject.h"
#include "anim/StoredItem.h"
#include "engine/base/Time.h"

namespace {

std::string Lower(std::string text) {
    // The letter is taken as unsigned because tolower is undefined for negative values, which
    // bytes above 127 would be where char is signed.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}

// Makes the front part of an animation's id. The hour is on a twelve-hour clock: 0 and 12 both
// give 12, and 15:04:09.012 ends the stamp as 030409.012_.
std::string CreationStamp(engine::DateTime now) {
    const int hour = now.Hour() % 12 == 0 ? 12 : now.Hour() % 12;
    char text[40];
    std::snprintf(text, sizeof text, "%04d%02d%02d%02d%02d%02d.%03d_", now.Year(), now.Month(), now.Day(), hour,
                  now.Minute(), now.Second(), now.Millisecond());
    return text;
}

// A flag without a record goes; a record that moves nothing is let go.
template <typename Record>
void ValidateKind(bool& isUsed, std::shared_ptr<Record>& record) {
    if (!isUsed) return;
    if (!record)
        isUsed = false;
    else if (record->IsEmpty())
        record = nullptr;
}

void ValidateItem(AgileData& item) {
    ValidateKind(item.usePos, item.posData);
    ValidateKind(item.useScale, item.scaleData);
    ValidateKind(item.useAlpha, item.alphaData);
    ValidateKind(item.useRotation, item.rotateData);
    ValidateKind(item.useColor, item.colorData);
    // A negative count is taken as 0. The lists are only cut, never filled up: a count of 2 leaves
    // two of five names, and an object list with one entry keeps that one.
    const size_t count = static_cast<size_t>(std::max(item.endTriggerCount, 0));
    if (count >= item.endTriggerAgile.size()) return;
    item.endTriggerAgile.resize(count);
    item.endTriggerObj.resize(std::min(count, item.endTriggerObj.size()));
}

}  // namespace

// Throws for an unknown name. The entry can be changed although the method is const, as the list
// holds pointers; CreateAgileAnimation counts its items up through it.
AgileScriptableObject::AgileName& AgileScriptableObject::EntryOf(const std::string& agileName) const {
    for (const auto& entry : AgileNames)
        if (entry->Name == agileName) return *entry;
    throw engine::Error("there is no stored animation " + agileName);
}

std::shared_ptr<AgileData> AgileScriptableObject::CreateAgile(const std::string& name) {
    const auto isSame = [&](const auto& entry) { return entry->Name == name; };
    // Names are unique: for one that is taken nothing is made, and the answer is null.
    if (std::any_of(AgileNames.begin(), AgileNames.end(), isSame)) return nullptr;
    AgileNames.push_back(
        std::make_shared<AgileName>(AgileName{name, CreationStamp(engine::Time::Now()) + name, 0, nullptr}));
    return CreateAgileAnimation(name);
}

std::shared_ptr<AgileData> AgileScriptableObject::CreateAgileAnimation(const std::string& agileName, int index) {
    AgileName& entry = EntryOf(agileName);
    // With three items, -1 and 3 both append, 0 puts the new one first, and 4 throws.
    const int place = index == -1 ? static_cast<int>(AgileDatas.size()) : index;
    if (place < 0 || place > static_cast<int>(AgileDatas.size()))
        throw engine::Error("no such place among the items: " + std::to_string(index));
    const auto item = std::make_shared<AgileData>();
    // The number rises before it is used, so the first item ends in _1. Removing items doesn't
    // lower it, so a later item gets a new name.
    item->name = entry.Id + "_" + std::to_string(++entry.animId);
    AgileDatas.insert(AgileDatas.begin() + place, item);
    return item;
}

std::shared_ptr<AgileData> AgileScriptableObject::GetAgileAnimData(const std::string& agileName,
                                                                   const std::string& animName) const {
    // The second name is the end of an item's name with its underscore, such as _3, just as
    // GetAgileDataNames gives it.
    const std::string name = EntryOf(agileName).Id + animName;
    for (const auto& item : AgileDatas)
        if (item->name == name) return item;
    return nullptr;
}

std::vector<std::string> AgileScriptableObject::GetAgileDataNames(const std::string& prefixName) const {
    const std::string& id = EntryOf(prefixName).Id;
    std::vector<std::string> ends;
    for (std::string name : GetAnimNames(id)) {
        while (Contains(name, id)) name.erase(name.find(id), id.size());
        ends.push_back(name);
    }
    return ends;
}

std::vector<std::string> AgileScriptableObject::SearchAgileDataNames(const std::string& keyward) const {
    std::vector<std::string> names = GetAllAgileNames();
    // Upper and lower case count as the same, and an empty word keeps all names.
    std::erase_if(names, [word = Lower(keyward)](const std::string& name) { return !Contains(Lower(name), word); });
    return names;
}

std::vector<std::string> AgileScriptableObject::GetAllAgileNames() const {
    std::vector<std::string> names;
    for (const auto& entry : AgileNames) names.push_back(entry->Name);
    return names;
}

void AgileScriptableObject::RemoveAgile(const std::string& agileName) {
    const auto isIt = [&](const auto& entry) { return entry->Name == agileName; };
    const auto found = std::find_if(AgileNames.begin(), AgileNames.end(), isIt);
    if (found == AgileNames.end()) return;
    // A copy, because the last erase destroys the entry while it still compares with this id.
    const std::string id = (*found)->Id;
    std::erase_if(AgileDatas, [&](const auto& item) { return Contains(item->name, id); });
    std::erase_if(AgileNames, [&](const auto& entry) { return entry->Id == id; });
}

void AgileScriptableObject::RemoveAnims(const std::string& agileName, const std::string& animName) {
    const std::string name = EntryOf(agileName).Id + animName;
    std::erase_if(AgileDatas, [&](const auto& item) { return item->name == name; });
}

std::vector<std::string> AgileScriptableObject::GetAnimNames(const std::string& id) const {
    std::vector<std::string> names;
    for (const auto& item : AgileDatas)
        if (Contains(item->name, id)) names.push_back(item->name);
    return names;
}

void AgileScriptableObject::Validate(Items& list) {
    // Items go before entries: an entry stays only while at least one item with a configuration is
    // left for it.
    std::erase_if(list, [](const auto& item) { return !item || !item->HasConfig(); });
    for (const auto& item : list) ValidateItem(*item);
    std::erase_if(AgileNames, [&](const auto& entry) {
        // Cuts at the last underscore, since the id has one of its own after the stamp: an item's
        // number 12 goes with its underscore, and the whole id remains.
        return std::none_of(list.begin(), list.end(),
                            [&](const auto& item) { return item->name.substr(0, item->name.rfind('_')) == entry->Id; });
    });
}

void AgileScriptableObject::Save() {
    // Must come first, so that an animation which has just lost its last item is neither kept in
    // the list of stored names nor written below.
    Validate(AgileDatas);
    StoredAnimation::RemoveFiles("agile", std::exchange(m_stored, GetAllAgileNames()), m_stored);
    for (const auto& entry : AgileNames) {
        StoredAnimation stored{entry->animation, {}};
        // All animations share one list of items. Each file takes those whose names contain its
        // id, in the order of the list.
        for (const auto& item : AgileDatas)
            if (Contains(item->name, entry->Id)) stored.items.push_back(StoredItem::Of(*item));
        stored.Write(StoredAnimation::FileOf("agile", entry->Name));
    }
}
