/*
 * Unpacks a fetched package into texts by path, and turns each into a template when Load first
 * asks for it.
 */
#include "core/ResourcePackage.h"

#include "engine/base/Errors.h"
#include "engine/scene/Templates.h"
#include "engine/services/Codec.h"
#include "engine/services/Json.h"

ResourcePackage::ResourcePackage(std::string_view bytes) {
    const engine::Json document = engine::ParseJson(engine::Codec::Gunzip(bytes));
    if (!document.is_object()) throw engine::Error("no package of resources");
    // A member that is no string makes the whole package fail here, while faulty XML shows only in
    // Load.
    for (const auto& [path, text] : document.items()) m_texts.Set(path, engine::JsonAs<std::string>(text));
}

engine::Object ResourcePackage::Load(const std::string& path) {
    if (const std::string* text = m_texts.TryGet(path)) {
        engine::Guard("template " + path,
                      [&] { m_templates.Set(path, engine::Templates::Parse(*text, "package/" + path)); });
        // Removed whether or not parsing worked, so a faulty text is tried once and later calls
        // find none.
        m_texts.Remove(path);
    }
    const engine::Object* found = m_templates.TryGet(path);
    return found == nullptr ? engine::Object() : *found;
}
