// Templates that were fetched together. A package is the gzip of a JSON object: each member is a template's path, such
// as "UIPrefab/UIStore", and its XML text.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/OrderedMap.h"
#include "engine/scene/Object.h"

class ResourcePackage {
public:
    // Throws on anything that is no package.
    explicit ResourcePackage(std::string_view bytes);

    // The template of that path, read when it is first asked for; none where the package lacks it, or it is faulty.
    engine::Object Load(const std::string& path);

private:
    engine::OrderedMap<std::string, std::string> m_texts;  // not yet asked for
    engine::OrderedMap<std::string, engine::Object> m_templates;
};
