#include "engine/scene/TemplateReader.h"

#include "engine/scene/BoxCollider.h"
#include "engine/scene/Button.h"
#include "engine/scene/PopupList.h"
#include "engine/scene/ProgressBar.h"
#include "engine/scene/SceneTree.h"
#include "engine/scene/Templates.h"
#include "engine/scene/TextInput.h"
#include "engine/scene/Toggle.h"
#include "engine/scene/Xml.h"

namespace engine {

namespace {

constexpr int DeepestObject = 100;

// The attributes that every object has: its name, place and flags.
bool IsPlacement(std::string_view attribute) {
    static constexpr std::string_view Names[] = {"name", "active",   "enabled",  "x",     "y",
                                                 "z",    "position", "rotation", "scale", "layer"};
    return std::find(std::begin(Names), std::end(Names), attribute) != std::end(Names);
}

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
    return name == "Object" || name == "Include" || name == "Change" || name == "Inside" ||
           Components::Find(name) != nullptr;
}

// Controls can be touched without further words.
void AddColliders(Object object) {
    const bool isControl = object.Get<Button>() || object.Get<Toggle>() || object.Get<Slider>() ||
                           object.Get<TextInput>() || object.Get<PopupList>();
    if (isControl && !object.Get<BoxCollider>()) object.Add<BoxCollider>();
    for (const Object child : object.Children()) AddColliders(child);
}

// Makes all objects first, and reads the fields once they are there, since fields may name any object.
class TemplateReader {
public:
    TemplateReader(std::string_view text, const std::string& file) : m_file(text, file) {}

    void ReadInto(Object root) {
        const pugi::xml_node element = m_file.Root();
        if (!element.attribute("name")) m_file.Fail(element, "the outermost object has no name");
        Build(element, root, 0);
        for (const std::function<void()>& read : m_later) read();
        AddColliders(root);
    }

private:
    void Build(const pugi::xml_node& element, Object object, int depth) {
        if (depth > DeepestObject) m_file.Fail(element, "objects are nested too deeply");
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
                m_later.push_back([this, child, object] { Change(child, object); });
            } else if (name == "Inside") {
                BuildChildren(child, Named(child, object), depth + 1);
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
        m_later.push_back([=, this] { ReadComponent(element, *component, isMain); });
    }

    // The main component shares its element with the object.
    void ReadComponent(const pugi::xml_node& element, Component& component, bool isMain) {
        const Object object = component.Owner();
        if (const pugi::xml_attribute enabled = element.attribute("enabled")) {
            bool value = true;
            m_file.Locate(element, "enabled", [&] { ReadValue(XmlValue(m_file, enabled.value(), object), value); });
            component.SetEnabled(value);
        }
        const auto isEnabled = [](std::string_view name) { return name == "enabled"; };
        ReadXmlFields(m_file, element, component.Type().fields, &component, object, isMain ? IsPlacement : +isEnabled,
                      IsObjectOrComponent);
    }

    void Place(const pugi::xml_node& element, Object object) {
        Vector3 position = object.LocalPosition(), rotation = object.LocalAngles(), scale = object.LocalScale();
        for (const pugi::xml_attribute attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            const XmlValue value(m_file, attribute.value(), object);
            m_file.Locate(element, attribute.name(), [&] {
                if (name == "name") object.SetName(value.Text());
                if (name == "position") ReadValue(value, position);
                if (name == "x") ReadValue(value, position.x);
                if (name == "y") ReadValue(value, position.y);
                if (name == "z") ReadValue(value, position.z);
                if (name == "rotation") ReadRotation(value, rotation);
                if (name == "scale") ReadScale(value, scale);
                if (name == "layer") object.SetLayer(static_cast<Layer>(ReadEnum(value, LayerNames)));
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
        m_later.push_back([=, this] { ChangeFields(element, copy); });
        Place(element, copy);
        BuildChildren(element, copy, depth);
    }

    // The object that a change or an addition is for.
    Object Named(const pugi::xml_node& element, Object below) {
        const std::string path = element.attribute("object").value();
        const Object object = path.empty() ? Object() : below.Find(path);
        if (!object) m_file.Fail(element, "no object \"" + path + "\" to change");
        return object;
    }

    void Change(const pugi::xml_node& element, Object below) {
        const Object object = Named(element, below);
        Place(element, object);
        ChangeFields(element, object);
        for (const pugi::xml_node child : element.children()) {
            const ComponentType* type = child.type() == pugi::node_element ? Components::Find(child.name()) : nullptr;
            if (type == nullptr || child.attribute("name"))
                m_file.Fail(child, "a change holds components only; <Inside> adds objects");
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
            if (IsPlacement(name) || name == "template" || name == "object") continue;
            const XmlValue value(m_file, attribute.value(), object);
            bool known = false;
            for (const Ref<Component>& component : object.Components())
                m_file.Locate(element, attribute.name(),
                              [&] { known = known || component->Type().fields.Read(name, value, &*component); });
            if (!known) m_file.Fail(element, "no component of " + object.Name() + " has a field " + attribute.name());
        }
    }

    XmlFile m_file;
    std::vector<std::function<void()>> m_later;
};

}  // namespace

Object ReadTemplate(std::string_view xml, const std::string& file) {
    TemplateReader reader(xml, file);
    Node* node = SceneTree::Get().Create("");
    node->isTemplate = true;
    const Object root(node);
    try {
        reader.ReadInto(root);
    } catch (...) {
        root.DestroyNow();
        throw;
    }
    return root;
}

}  // namespace engine
