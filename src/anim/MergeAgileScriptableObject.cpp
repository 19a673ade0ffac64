/*
 * Keeps the merged animations in two places: Datas of the instance, which tools edit, and
 * m_complexMap, from which playing takes them by name. Load fills both from the files. Save
 * changes only Datas and the file on disk, and GetAgileComplex reads only the map.
 */
#include "anim/MergeAgileScriptableObject.h"

#include <algorithm>

#include "anim/StoredItem.h"
#include "engine/scene/RecordFile.h"
#include "engine/services/Files.h"

namespace {

bool IsSameName(const std::string& a, const std::string& b) {
    // The ends of both strings are given, so "Glow" and "Glow2" differ. The characters are
    // unsigned because std::tolower is undefined for negative values.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

}  // namespace

void AgileComplexData::Describe(engine::Fields& fields) {
    fields.Add("animation", &AgileComplexData::agileName)
        .Add("group", &AgileComplexData::group)
        .Add("picture", &AgileComplexData::img)
        .Add("atlas", &AgileComplexData::atlas,
             {"GameElement", "UISingle", "UIBoard", "UIActivity", "UIRiddle", "Object"})
        .Add("depth", &AgileComplexData::depth)
        .Add("size", &AgileComplexData::size);
}

void AgileComplex::Describe(engine::Fields& fields) {
    fields.Add("part", &AgileComplex::datas);
}

void MergeAgileScriptableObject::Load() {
    // The old instance dies here, so don't keep pointers to it across a Load.
    Instance = std::make_unique<MergeAgileScriptableObject>();
    m_complexMap.clear();
    for (const std::filesystem::path& file : StoredAnimation::FilesIn("merged"))
        engine::Guard("merged animation", [&] {
            // Reading comes before both insertions: a file that can't be read ends up in neither
            // place.
            const auto merged = std::make_shared<AgileComplex>(engine::ReadRecordFile<AgileComplex>(file, "merged"));
            // The record holds no name of its own; Describe leaves it out.
            merged->name = file.stem().string();
            Instance->Datas.push_back(merged);
            m_complexMap.emplace(merged->name, merged);
        });
}

std::shared_ptr<const AgileComplex> MergeAgileScriptableObject::GetAgileComplex(const std::string& mergeAgile) {
    // Capitals matter here, unlike in Save.
    const auto found = m_complexMap.find(mergeAgile);
    if (found == m_complexMap.end()) throw engine::Error("there is no merged animation " + mergeAgile);
    return found->second;
}

void MergeAgileScriptableObject::Save(const std::shared_ptr<AgileComplex>& data) {
    const auto place =
        std::find_if(Datas.begin(), Datas.end(), [&](const auto& one) { return IsSameName(one->name, data->name); });
    if (place == Datas.end()) {
        Datas.push_back(data);
    } else {
        // The new name may differ in capitals, as "glow" for "Glow", and then both files could
        // stay side by side. The old name is needed for this, so it comes before the replacement.
        std::filesystem::remove(StoredAnimation::FileOf("merged", (*place)->name));
        *place = data;
    }
    engine::Files::Write(StoredAnimation::FileOf("merged", data->name), engine::RecordText(*data, "merged"));
}
