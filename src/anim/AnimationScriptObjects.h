// Animations of windows, by their owner and by what they are for: an item called "Panel_Show" belongs to Panel. An
// owner may have several for special purposes ("Panel_CustomerOpen"). Each is a file in assets/animations/windows/, of
// the form that AgileScriptableObject.h shows, with one item.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "anim/AnimationData.h"

enum class UIAnimationType { Show, Hide, Idle, Click, Customer };

class AnimationScriptObjects {
public:
    using Item = std::shared_ptr<AnimationData>;
    using Items = std::vector<Item>;

    static inline std::unique_ptr<AnimationScriptObjects> Instance;

    Items ShowData, HideData, IdleData, ClickData, Customer1Data;

    static void Load();

    // The owner's item, or null. One for showing or hiding never loops.
    Item Get(const std::string& id, UIAnimationType type) const;
    // Names that contain the id.
    std::vector<std::string> GetAnimNames(const std::string& id) const;
    // The owner's special ones, and their own names.
    Items GetCustomers(const std::string& id) const;
    std::vector<std::string> GetCustomerNames(const std::string& id) const;
    Item GetCustomer(const std::string& id, const std::string& name) const;

    // A new item, or the one that there is.
    Item Create(UIAnimationType type, const std::string& id);
    bool ChangeName(const std::string& id, const std::string& oldName, const std::string& newName) const;
    void RemoveCustomer(const std::string& id, const std::string& name);
    void Remove(UIAnimationType type, const std::string& name);
    // Takes out items that play nothing, and records that move nothing.
    static void Validate(Items& list);
    // Validates all lists, and writes the files of the items that have changed.
    void Save();

private:
    std::vector<std::string> m_stored;  // the items that have files

    std::array<Items*, 5> Lists() { return {&ShowData, &HideData, &IdleData, &ClickData, &Customer1Data}; }
    std::array<const Items*, 5> Lists() const { return {&ShowData, &HideData, &IdleData, &ClickData, &Customer1Data}; }
};
