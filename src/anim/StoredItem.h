// An item of a stored animation as its file has it.
#pragma once

#include <filesystem>
#include <vector>

#include "anim/AnimationData.h"
#include "engine/scene/Clip.h"

struct StoredItem {
    struct Trigger {
        std::string object, animation;

        static void Describe(engine::Fields& fields);
    };
    // Each property comes once at most.
    std::vector<TweenerData_Pos> position;
    std::vector<TweenerData_Scale> scale;
    std::vector<TweenerData_Alpha> alpha;
    std::vector<TweenerData_Rotation> rotation;
    std::vector<TweenerData_Color> color;
    std::vector<Trigger> triggers, startTriggers;

    static void Describe(engine::Fields& fields);
    // Gives the item, which has its name already, what it uses, and its records to the collection of them.
    void Store(AnimationData& item) const;
    // And back.
    static StoredItem Of(const AnimationData& item);
};

struct StoredAnimation {
    engine::ClipPtr clip;
    std::vector<StoredItem> items;

    static void Describe(engine::Fields& fields);
    // Throws an Error with file and line.
    static StoredAnimation Read(const std::filesystem::path& file);
    // Writes the file, unless it says the same already: what people wrote there stays.
    void Write(const std::filesystem::path& file) const;
    static std::filesystem::path FileOf(const char* folder, const std::string& name);
    // Removes the files of those that there were and that aren't there any more.
    static void RemoveFiles(const char* folder, const std::vector<std::string>& before,
                            const std::vector<std::string>& now);
    // The animation files of a folder below assets/animations/, by name; none where there is no such folder.
    static std::vector<std::filesystem::path> FilesIn(const char* folder);
};
