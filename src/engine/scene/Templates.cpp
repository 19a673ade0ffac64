#include "engine/scene/Templates.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/Log.h"
#include "engine/scene/Anchor.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/MeshPicture.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/PopupList.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/TemplateReader.h"
#include "engine/scene/TextInput.h"
#include "engine/scene/Toggle.h"
#include "engine/scene/Tween.h"
#include "engine/services/Files.h"

namespace engine {

namespace {

struct TemplateShelf {
    std::filesystem::path folder;
    std::map<std::string, Object> templates;
    std::set<std::string> faulty;      // missing ones too
    std::vector<std::string> loading;  // from the outermost
};

TemplateShelf& TheTemplates() {
    static TemplateShelf shelf;
    return shelf;
}

void RegisterComponents() {
    [[maybe_unused]] static const bool done = [] {
        Components::Register<Anchor>("Anchor");
        Components::Register<BoxCollider>("BoxCollider");
        Components::Register<Button>("Button");
        Components::Register<Camera>("Camera");
        Components::Register<ClipPlayer>("ClipPlayer");
        Components::Register<Grid>("Grid");
        Components::Register<Label>("Label");
        Components::Register<LocalizedText>("LocalizedText");
        Components::Register<MeshPicture>("MeshPicture");
        Components::Register<Panel>("Panel");
        Components::Register<ParticleSystem>("ParticleSystem");
        Components::Register<Picture>("Picture");
        Components::Register<PopupList>("PopupList");
        Components::Register<ProgressBar>("ProgressBar");
        Components::Register<ScrollView>("ScrollView");
        Components::Register<Slider>("Slider");
        Components::Register<Sprite>("Sprite");
        Components::Register<Table>("Table");
        Components::Register<TextInput>("TextInput");
        Components::Register<Toggle>("Toggle");
        Components::Register<TweenAlpha>("TweenAlpha");
        Components::Register<TweenBar>("TweenBar");
        Components::Register<TweenColor>("TweenColor");
        Components::Register<TweenPosition>("TweenPosition");
        Components::Register<TweenRotation>("TweenRotation");
        Components::Register<TweenScale>("TweenScale");
        Components::Register<Typewriter>("Typewriter");
        Components::Register<Widget>("Widget");
        return true;
    }();
}

std::filesystem::path FileOf(std::string_view name) {
    constexpr std::string_view Windows = "UIPrefab/";
    if (name.starts_with(Windows)) name.remove_prefix(Windows.size());
    if (name.empty() || name.starts_with('/') || name.find("..") != std::string_view::npos)
        throw Error("not a template's name: " + std::string(name));
    return TheTemplates().folder / (std::string(name) + ".xml");
}

}  // namespace

void Templates::SetFolder(std::filesystem::path folder) {
    ReleaseAll();
    TheTemplates().folder = std::move(folder);
}

const std::filesystem::path& Templates::Folder() {
    return TheTemplates().folder;
}

bool Templates::Exists(const std::string& name) {
    bool exists = false;
    Guard("templates", [&] { exists = std::filesystem::is_regular_file(FileOf(name)); });
    return exists;
}

std::vector<std::string> Templates::Names() {
    std::vector<std::string> names;
    if (!std::filesystem::is_directory(Folder())) return names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(Folder())) {
        if (entry.path().extension() != ".xml") continue;
        const std::filesystem::path name = std::filesystem::relative(entry.path(), Folder()).replace_extension();
        names.push_back(name.has_parent_path() ? name.generic_string() : "UIPrefab/" + name.string());
    }
    std::sort(names.begin(), names.end());
    return names;
}

Object Templates::Parse(std::string_view xml, const std::string& file) {
    RegisterComponents();
    return ReadTemplate(xml, file);
}

Object Templates::Get(const std::string& name) {
    TemplateShelf& shelf = TheTemplates();
    // A template that somebody has destroyed is read again.
    if (const auto found = shelf.templates.find(name); found != shelf.templates.end() && found->second)
        return found->second;
    if (shelf.faulty.contains(name)) return {};
    if (std::find(shelf.loading.begin(), shelf.loading.end(), name) != shelf.loading.end())
        throw Error("the template includes itself: " + name);
    Object made;
    shelf.loading.push_back(name);
    Guard("template " + name, [&] {
        const std::filesystem::path file = FileOf(name);
        made = Parse(Files::ReadExisting(file), file.string());
    });
    shelf.loading.pop_back();
    if (made)
        shelf.templates[name] = made;
    else
        shelf.faulty.insert(name);
    return made;
}

Object Templates::Instantiate(const std::string& name, Object parent) {
    const Object original = Get(name);
    if (!original) return {};
    const Object copy = original.Clone(parent);
    if (copy) copy.SetName(original.Name());
    return copy;
}

void Templates::Release(const std::string& name) {
    TheTemplates().faulty.erase(name);
    const auto found = TheTemplates().templates.find(name);
    if (found == TheTemplates().templates.end()) return;
    found->second.DestroyNow();
    TheTemplates().templates.erase(found);
}

void Templates::ReleaseAll() {
    for (const auto& [name, object] : TheTemplates().templates) object.DestroyNow();
    TheTemplates().templates.clear();
    TheTemplates().faulty.clear();
}

}  // namespace engine
