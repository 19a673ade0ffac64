// The parts of which the editor's window is made. Each adds one to a grid of the window, under the name by which it is
// found later.
#pragma once

#include <string>
#include <string_view>

#include "core/TypeExtend.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/Templates.h"
#include "engine/scene/TextInput.h"
#include "ui/UIToolkits.h"

namespace EditorParts {

inline engine::Object Add(engine::Object grid, const char* part, const std::string& name, std::string_view caption) {
    const engine::Object object = engine::Templates::Instantiate(std::string("Parts/") + part, grid);
    object.SetName(name);
    object.Get<engine::Label>("Caption")->SetText(caption);
    return object;
}

// A picture that is tapped, or with "EditorBox" one that is switched on and off.
inline engine::Object AddPicture(engine::Object grid, const char* part, const std::string& name,
                                 std::string_view picture, std::string_view caption = {}) {
    const engine::Object object = Add(grid, part, name, caption);
    const engine::Ref<engine::Sprite> sprite = object.Get<engine::Sprite>("Picture");
    sprite->Owner().SetActive(!picture.empty());
    if (!picture.empty()) sprite->SetSprite(picture);
    return object;
}

// The input gets the name.
inline engine::Object AddField(engine::Object grid, const std::string& name, std::string_view caption,
                               std::string_view text = {}) {
    const engine::Object object = Add(grid, "EditorField", name + "Field", caption);
    const engine::Object input = object.Find("Input");
    input.SetName(name);
    input.Get<engine::TextInput>()->SetText(text);
    return object;
}

// The number that was typed into an input below the object.
inline int NumberIn(engine::Object object, const std::string& input) {
    return TypeExtend::ToInt(object.Get<engine::TextInput>(input)->Text());
}
inline void Write(engine::Object object, const std::string& input, int64_t number) {
    object.Get<engine::TextInput>(input)->SetText(std::to_string(number));
}

// The name of a part that belongs to one of the level's targets.
inline std::string OfTarget(int slot, const char* part) {
    return "Collects" + std::to_string(slot) + part;
}

}  // namespace EditorParts
