// The stored animations by name. Each is a file in assets/animations/agile/, which a person edits:
//
//     <!-- A star lands in its mark: it stretches, flattens and settles. -->
//     <animation>
//         <item>
//             <scale from="1.4 1.4 1" to="1 1 1" duration="0.3" ease="OutBack"/>
//             <alpha from="0" to="1" duration="0.1"/>
//             <trigger object="Bubble" animation="BubblePop"/>
//         </item>
//     </animation>
//
// Items play one after another; the properties of an item move together. TweenerData.cpp names the fields of each.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "anim/AnimationData.h"
#include "engine/scene/Clip.h"

class AgileScriptableObject {
public:
    struct AgileName {
        std::string Name;
        std::string Id;             // the names of its items begin with it
        int animId = 0;             // how many items were ever made for it
        engine::ClipPtr animation;  // plays along; may be none
    };
    using Items = std::vector<std::shared_ptr<AgileData>>;

    static inline std::unique_ptr<AgileScriptableObject> Instance;

    // In the order in which they were made; the items of one animation in the order in which they play.
    std::vector<std::shared_ptr<AgileName>> AgileNames;
    Items AgileDatas;

    // Reads every stored animation and merged animation. A faulty file is logged and left out.
    static void Load();
    // Makes the animations known under their names, as the lists have them now. Throws where a name comes twice.
    void LoadRuntimeData();

    // The animation and its items, or null.
    std::shared_ptr<const AgileName> GetAgileName(std::string_view agileName) const;
    const Items* GetDatas(std::string_view agileName) const;
    // Seconds that its items take one after another, without loops. Throws for an unknown name.
    float GetDuration(std::string_view agileName) const;

    // For tools that make animations. What they change can be played after LoadRuntimeData.

    // A new animation with its first item; null where there is one of that name.
    std::shared_ptr<AgileData> CreateAgile(const std::string& name);
    // A further item: the last one, or at that place among all items.
    std::shared_ptr<AgileData> CreateAgileAnimation(const std::string& agileName, int index = -1);
    bool Contaions(std::string_view agileName) const { return GetAgileName(agileName) != nullptr; }
    // An item by the end of its name ("_2"), or null; and those ends.
    std::shared_ptr<AgileData> GetAgileAnimData(const std::string& agileName, const std::string& animName) const;
    std::vector<std::string> GetAgileDataNames(const std::string& prefixName) const;
    // Animations whose name contains the word, in capitals or not.
    std::vector<std::string> SearchAgileDataNames(const std::string& keyward) const;
    std::vector<std::string> GetAllAgileNames() const;
    void RemoveAgile(const std::string& agileName);
    void RemoveAnims(const std::string& agileName, const std::string& animName);
    std::vector<std::string> GetAnimNames(const std::string& id) const;
    // Takes out items that play nothing, and animations that have none of the items.
    void Validate(Items& list);
    // Validates every item, and writes the files of the animations that have changed; those of removed ones go.
    void Save();

private:
    struct Entry {
        std::shared_ptr<AgileName> name;
        Items items;
    };
    struct TextHash {
        using is_transparent = void;
        size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
    };

    void ReadFile(const std::filesystem::path& file);
    AgileName& EntryOf(const std::string& agileName) const;

    std::unordered_map<std::string, Entry, TextHash, std::equal_to<>> m_dataMaps;
    std::vector<std::string> m_stored;  // the animations that have files
};
