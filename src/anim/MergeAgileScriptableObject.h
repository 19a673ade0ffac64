// Merged animations: several pictures that fly together, each along an animation of its own. Each is a file in
// assets/animations/merged/:
//
//     <merged>
//         <part animation="BubbleRise" atlas="UISingle" picture="StarBubble" size="120 120"/>
//         <part animation="BubbleText" group="1" picture="PlusOne" depth="1"/>
//     </merged>
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "anim/AgileAtlas.h"
#include "engine/scene/Fields.h"

struct AgileComplexData {
    std::string agileName;
    // Parts of one group stand together. The main part's own group and the next hang on the main one, each later group
    // on the first part of the group before it.
    int group = 0;
    std::string img;
    AgileAtlas atlas = AgileAtlas::UISingle;  // of the first part, Object: it has no picture
    int depth = 0;
    engine::Vector2 size;  // zero for the picture's own

    static void Describe(engine::Fields& fields);
};

struct AgileComplex {
    std::string name;
    std::vector<AgileComplexData> datas;  // the main one first

    static void Describe(engine::Fields& fields);
};

class MergeAgileScriptableObject {
public:
    static inline std::unique_ptr<MergeAgileScriptableObject> Instance;

    std::vector<std::shared_ptr<AgileComplex>> Datas;

    static void Load();
    // Throws for an unknown name.
    static std::shared_ptr<const AgileComplex> GetAgileComplex(const std::string& mergeAgile);
    // For tools: adds it, or puts it in the place of the one with that name, in capitals or not, and writes its file.
    // It can be played after the next Load.
    void Save(const std::shared_ptr<AgileComplex>& data);

private:
    static inline std::unordered_map<std::string, std::shared_ptr<AgileComplex>> m_complexMap;
};
