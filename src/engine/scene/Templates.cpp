#include "engine/scene/Templates.h"

#include <algorithm>
#include <map>

#include "engine/base/Log.h"
#include "engine/scene/Anchor.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Clip.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/MeshPicture.h"
#include "engine/scene/Node.h"
#include "engine/scene/ParticleSystem.h"
#include "engine/scene/PopupList.h"
#include "engine/scene/ScrollView.h"
#include "engine/scene/Sprite.h"
#include "engine/scene/TextInput.h"
#include "engine/scene/Toggle.h"
#include "engine/scene/Tween.h"
#include "engine/scene/Xml.h"

namespace engine {

namespace {

constexpr int DeepestNesting = 100;

struct Shelf {
    std::filesystem::path folder;
    std::map<std::string, Object> templates;  // none for those that are missing or faulty
    std::vector<std::string> loading;         // from the outermost
};

Shelf& TheShelf() {
    static Shelf shelf;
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

// The attributes that every object has.
struct Placement {
    static constexpr std::string_view Attributes[] = {"name", "active",   "enabled",  "x",     "y",
                                                      "z",    "position", "rotation", "scale", "layer"};
    static bool Holds(std::string_view attribute) {
        return std::find(std::begin(Attributes), std::end(Attributes), attribute) != std::end(Attributes);
    }
};

// "2" for all axes, or one number each; z stays 1.
void ReadScale(const FieldValue& value, Vector3& target) {
    if (value.Text().find(' ') == std::string_view::npos) {
        ReadValue(value, target.x);
        target = {target.x, target.x, target.x};
    } else {
        target.z = 1;
        ReadValue(value, target);
    }
}

// "30" turns the object in the plane.
void ReadRotation(const FieldValue& value, Vector3& target) {
    if (value.Text().find(' ') == std::string_view::npos)
        ReadValue(value, target.z);
    else
        ReadValue(value, target);
}

// Everything else inside an element is a field.
bool IsObjectOrComponent(const pugi::xml_node& element) {
    const std::string_view name = element.name();
    return name == "Object" || name == "Include" || name == "Change" || Components::Find(name) != nullptr;
}

// Builds a template's objects first, and reads the fields once all of them are there, since fields may name any object.
class TemplateReader {
public:
    TemplateReader(std::string_view text, const std::string& file) : m_file(text, file) {}

    Object Read() {
        Node* node = SceneTree::Get().Create("");
        node->isTemplate = true;
        m_root = Object(node);
        try {
            const pugi::xml_node element = m_file.Root();
            if (!element.attribute("name")) m_file.Fail(element, "the outermost object has no name");
            Build(element, m_root, 0);
            for (const Later& later : m_later) later.read(later.element);
            AddColliders(m_root);
        } catch (...) {
            m_root.DestroyNow();
            throw;
        }
        return m_root;
    }

private:
    struct Later {
        pugi::xml_node element;
        std::function<void(const pugi::xml_node&)> read;
    };

    void Build(const pugi::xml_node& element, Object object, int depth) {
        if (depth > DeepestNesting) m_file.Fail(element, "objects are nested too deeply");
        Place(element, object);
        if (element.name() != std::string_view("Object")) {
            const ComponentType* type = Components::Find(element.name());
            if (type == nullptr) m_file.Fail(element, std::string("no component is called ") + element.name());
            AddComponent(element, object, *type, true);
        }
        BuildChildren(element, object, depth);
    }

    void BuildChildren(const pugi::xml_node& element, Object object, int depth) {
        const bool isPlain = Components::Find(element.name()) == nullptr;
        for (const pugi::xml_node child : element.children()) {
            if (child.type() != pugi::node_element) continue;
            const std::string_view name = child.name();
            if (name == "Include") {
                Include(child, object, depth + 1);
            } else if (name == "Change") {
                m_later.push_back({child, [this, object](const pugi::xml_node& change) { Change(change, object); }});
            } else if (!IsObjectOrComponent(child)) {
                if (isPlain) m_file.Fail(child, "no component is called " + std::string(name));
            } else if (child.attribute("name")) {
                Build(child, Object::Create("", object), depth + 1);
            } else if (name == "Object") {
                m_file.Fail(child, "an object has no name");
            } else {
                AddComponent(child, object, *Components::Find(name), false);
            }
        }
    }

    void AddComponent(const pugi::xml_node& element, Object object, const ComponentType& type, bool isMain) {
        Component* component = object.AddComponent(type);
        m_later.push_back({element, [this, component, isMain](const pugi::xml_node& from) {
                               ReadComponent(from, *component, isMain);
                           }});
    }

    // The main component shares its element with the object.
    void ReadComponent(const pugi::xml_node& element, Component& component, bool isMain) {
        const Object object = component.Owner();
        if (const pugi::xml_attribute enabled = element.attribute("enabled")) {
            bool value = true;
            Value(element, "enabled", [&] { ReadValue(XmlValue(m_file, enabled.value(), object), value); });
            component.SetEnabled(value);
        }
        const auto isEnabled = [](std::string_view name) { return name == "enabled"; };
        ReadXmlFields(m_file, element, component.Type().fields, &component, object,
                      isMain ? Placement::Holds : +isEnabled, IsObjectOrComponent);
    }

    // Name, place and flags.
    void Place(const pugi::xml_node& element, Object object) {
        Vector3 position = object.LocalPosition(), rotation = object.LocalAngles(), scale = object.LocalScale();
        for (const pugi::xml_attribute attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            const XmlValue value(m_file, attribute.value(), object);
            Value(element, attribute.name(), [&] {
                if (name == "name") object.SetName(value.Text());
                if (name == "position") ReadValue(value, position);
                if (name == "x") ReadValue(value, position.x);
                if (name == "y") ReadValue(value, position.y);
                if (name == "z") ReadValue(value, position.z);
                if (name == "rotation") ReadRotation(value, rotation);
                if (name == "scale") ReadScale(value, scale);
                if (name == "layer")
                    object.SetLayer(static_cast<Layer>(ReadEnum(value, {"Inherit", "Map", "Game", "Ui"})));
                if (name == "active") {
                    bool active = true;
                    ReadValue(value, active);
                    object.SetActive(active);
                }
            });
        }
        object.SetLocalPosition(position);
        object.SetLocalAngles(rotation);
        object.SetLocalScale(scale);
    }

    void Include(const pugi::xml_node& element, Object parent, int depth) {
        const std::string name = element.attribute("template").value();
        const Object original = Templates::Get(name);
        if (!original) m_file.Fail(element, "no template \"" + name + "\"");
        const Object copy = original.Clone(parent);
        copy.SetName(original.Name());
        m_later.push_back({element, [this, copy](const pugi::xml_node& from) { ChangeFields(from, copy); }});
        Place(element, copy);
        BuildChildren(element, copy, depth);
    }

    void Change(const pugi::xml_node& element, Object below) {
        const std::string path = element.attribute("object").value();
        const Object object = path.empty() ? Object() : below.Find(path);
        if (!object) m_file.Fail(element, "no object \"" + path + "\" to change");
        Place(element, object);
        ChangeFields(element, object);
        for (const pugi::xml_node child : element.children()) {
            const ComponentType* type = child.type() == pugi::node_element ? Components::Find(child.name()) : nullptr;
            if (type == nullptr || child.attribute("name"))
                m_file.Fail(child, "a change holds components only; objects can be added beside it");
            Component* component = nullptr;
            for (const Ref<Component>& one : object.Components())
                if (&one->Type() == type) component = &*one;
            if (component == nullptr) component = object.AddComponent(*type);
            ReadComponent(child, *component, false);
        }
    }

    // Each attribute goes to the first component that has such a field.
    void ChangeFields(const pugi::xml_node& element, Object object) {
        for (const pugi::xml_attribute attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            if (Placement::Holds(name) || name == "template" || name == "object") continue;
            const XmlValue value(m_file, attribute.value(), object);
            bool known = false;
            for (const Ref<Component>& component : object.Components())
                Value(element, attribute.name(),
                      [&] { known = known || component->Type().fields.Read(name, value, &*component); });
            if (!known) m_file.Fail(element, "no component of " + object.Name() + " has a field " + attribute.name());
        }
    }

    template <typename Reading>
    void Value(const pugi::xml_node& element, const char* name, Reading&& read) {
        try {
            read();
        } catch (const XmlError&) {
            throw;
        } catch (const std::exception& problem) {
            m_file.Fail(element, std::string(name) + ": " + problem.what());
        }
    }

    // Controls can be touched without further words.
    static void AddColliders(Object object) {
        const bool isControl = object.Get<Button>() || object.Get<Toggle>() || object.Get<Slider>() ||
                               object.Get<TextInput>() || object.Get<PopupList>();
        if (isControl && !object.Get<BoxCollider>()) object.Add<BoxCollider>();
        for (const Object child : object.Children()) AddColliders(child);
    }

    XmlFile m_file;
    Object m_root;
    std::vector<Later> m_later;
};

std::filesystem::path FileOf(std::string_view name) {
    constexpr std::string_view Windows = "UIPrefab/";
    if (name.starts_with(Windows)) name.remove_prefix(Windows.size());
    if (name.empty() || name.starts_with('/') || name.find("..") != std::string_view::npos)
        throw Error("not a template's name: " + std::string(name));
    return TheShelf().folder / (std::string(name) + ".xml");
}

}  // namespace

void Templates::SetFolder(std::filesystem::path folder) {
    ReleaseAll();
    TheShelf().folder = std::move(folder);
}

const std::filesystem::path& Templates::Folder() {
    return TheShelf().folder;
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
    return TemplateReader(xml, file).Read();
}

Object Templates::Get(const std::string& name) {
    Shelf& shelf = TheShelf();
    if (const auto found = shelf.templates.find(name); found != shelf.templates.end()) return found->second;
    if (std::find(shelf.loading.begin(), shelf.loading.end(), name) != shelf.loading.end())
        throw Error("the template includes itself: " + name);
    Object made;
    shelf.loading.push_back(name);
    Guard("template " + name, [&] {
        const std::filesystem::path file = FileOf(name);
        made = Parse(ReadTextFile(file), file.string());
    });
    shelf.loading.pop_back();
    return shelf.templates[name] = made;
}

Object Templates::Instantiate(const std::string& name, Object parent) {
    const Object original = Get(name);
    if (!original) return {};
    const Object copy = original.Clone(parent);
    if (copy) copy.SetName(original.Name());
    return copy;
}

void Templates::Release(const std::string& name) {
    const auto found = TheShelf().templates.find(name);
    if (found == TheShelf().templates.end()) return;
    found->second.DestroyNow();
    TheShelf().templates.erase(found);
}

void Templates::ReleaseAll() {
    for (const auto& [name, object] : TheShelf().templates) object.DestroyNow();
    TheShelf().templates.clear();
}

}  // namespace engine
