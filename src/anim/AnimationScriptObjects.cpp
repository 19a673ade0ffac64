#include "anim/AnimationScriptObjects.h"

#include <algorithm>

#include "anim/StoredItem.h"

namespace {

constexpr std::array<const char*, 5> TypeNames{"_Show", "_Hide", "_Idle", "_Click", "_Customer"};

std::string NameOf(const std::string& id, UIAnimationType type) {
    return id + TypeNames[static_cast<size_t>(type)];
}

std::string CustomerName(const std::string& id, const std::string& name) {
    return NameOf(id, UIAnimationType::Customer) + name;
}

AnimationScriptObjects::Item Find(const AnimationScriptObjects::Items& list, const std::string& name) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const auto& item) { return item->name == name; });
    return found == list.end() ? nullptr : *found;
}

// "Panel_CustomerOpen" is a special one.
UIAnimationType TypeOf(const std::string& name) {
    for (size_t type = 0; type < TypeNames.size(); ++type) {
        const size_t place = name.rfind(TypeNames[type]);
        const bool isCustomer = type == static_cast<size_t>(UIAnimationType::Customer);
        if (place != std::string::npos && (isCustomer || name.ends_with(TypeNames[type])))
            return static_cast<UIAnimationType>(type);
    }
    throw engine::Error(name + " doesn't say what it is for");
}

template <typename Record>
void DropEmpty(std::shared_ptr<Record>& record) {
    if (record && record->IsEmpty()) record = nullptr;
}

}  // namespace

void AnimationScriptObjects::Load() {
    Instance = std::make_unique<AnimationScriptObjects>();
    if (!TweenerDataScriptableObject::Instance) TweenerDataScriptableObject::Load();
    for (const std::filesystem::path& file : StoredAnimation::FilesIn("windows"))
        engine::Guard("window animation", [&] {
            const StoredAnimation stored = StoredAnimation::Read(file);
            const std::string name = file.stem().string();
            if (stored.items.size() != 1) throw engine::Error(name + " needs exactly one item");
            const auto item = std::make_shared<AnimationData>();
            item->name = name;
            stored.items.front().Store(*item);
            item->FillData();
            Instance->Lists()[static_cast<size_t>(TypeOf(name))]->push_back(item);
            Instance->m_stored.push_back(name);
        });
}

AnimationScriptObjects::Item AnimationScriptObjects::Get(const std::string& id, UIAnimationType type) const {
    Item item = Find(*Lists()[static_cast<size_t>(type)], NameOf(id, type));
    if (!item || (type != UIAnimationType::Show && type != UIAnimationType::Hide)) return item;
    const auto playOnce = [](TweenerData* record) {
        if (record != nullptr) record->type = TweenerData::Style::Once;
    };
    playOnce(item->posData.get());
    playOnce(item->scaleData.get());
    playOnce(item->alphaData.get());
    playOnce(item->rotateData.get());
    playOnce(item->colorData.get());
    return item;
}

std::vector<std::string> AnimationScriptObjects::GetAnimNames(const std::string& id) const {
    std::vector<std::string> names;
    for (const Items* list : Lists())
        for (const Item& item : *list)
            if (item->name.find(id) != std::string::npos) names.push_back(item->name);
    return names;
}

AnimationScriptObjects::Items AnimationScriptObjects::GetCustomers(const std::string& id) const {
    Items found = Customer1Data;
    std::erase_if(found, [&](const Item& item) { return item->name.find(id) == std::string::npos; });
    return found;
}

std::vector<std::string> AnimationScriptObjects::GetCustomerNames(const std::string& id) const {
    const std::string prefix = CustomerName(id, "");
    std::vector<std::string> names;
    for (const Item& item : GetCustomers(prefix)) {
        std::string name = item->name;
        for (size_t place; (place = name.find(prefix)) != std::string::npos;) name.erase(place, prefix.size());
        names.push_back(name);
    }
    return names;
}

AnimationScriptObjects::Item AnimationScriptObjects::GetCustomer(const std::string& id, const std::string& name) const {
    return Find(Customer1Data, CustomerName(id, name));
}

AnimationScriptObjects::Item AnimationScriptObjects::Create(UIAnimationType type, const std::string& id) {
    Items& list = *Lists()[static_cast<size_t>(type)];
    const std::string name = NameOf(id, type);
    if (Item item = Find(list, name)) return item;
    list.push_back(std::make_shared<AnimationData>());
    list.back()->name = name;
    return list.back();
}

bool AnimationScriptObjects::ChangeName(const std::string& id, const std::string& oldName,
                                        const std::string& newName) const {
    const Item item = GetCustomer(id, oldName);
    if (item) item->name = CustomerName(id, newName);
    return item != nullptr;
}

void AnimationScriptObjects::RemoveCustomer(const std::string& id, const std::string& name) {
    std::erase_if(Customer1Data, [&](const Item& item) { return item->name == CustomerName(id, name); });
}

void AnimationScriptObjects::Remove(UIAnimationType type, const std::string& name) {
    std::erase_if(*Lists()[static_cast<size_t>(type)],
                  [&](const Item& item) { return item->name == NameOf(name, type); });
}

void AnimationScriptObjects::Validate(Items& list) {
    std::erase_if(list, [](const Item& item) { return !item || !item->HasConfig(); });
    for (const Item& item : list) {
        DropEmpty(item->posData);
        DropEmpty(item->scaleData);
        DropEmpty(item->alphaData);
        DropEmpty(item->rotateData);
        DropEmpty(item->colorData);
    }
}

void AnimationScriptObjects::Save() {
    for (Items* list : Lists()) {
        Validate(*list);
        for (const Item& item : *list)
            StoredAnimation{nullptr, {StoredItem::Of(*item)}}.Write(StoredAnimation::FileOf("windows", item->name));
    }
    StoredAnimation::RemoveFiles("windows", std::exchange(m_stored, GetAnimNames("")), m_stored);
}
