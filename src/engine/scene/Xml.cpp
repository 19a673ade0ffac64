#include "engine/scene/Xml.h"

#include "engine/base/Text.h"
#include "engine/scene/Templates.h"

namespace engine {

XmlFile::XmlFile(std::string_view text, std::string file) : m_text(text), m_file(std::move(file)) {
    const pugi::xml_parse_result result = m_document.load_buffer(m_text.data(), m_text.size());
    if (!result) FailAt(result.offset, result.description());
}

void XmlFile::Fail(const pugi::xml_node& at, const std::string& message) const {
    FailAt(at.offset_debug(), message);
}

void XmlFile::FailAt(ptrdiff_t offset, const std::string& message) const {
    const auto end = m_text.begin() + std::clamp<ptrdiff_t>(offset, 0, m_text.size());
    const auto line = std::count(m_text.begin(), end, '\n') + 1;
    throw XmlError(m_file + ":" + std::to_string(line) + ": " + message);
}

std::string_view XmlValue::Text() const {
    return m_elements.empty() ? m_text : m_elements.front().child_value();
}

Object XmlValue::FindObject(std::string_view path) const {
    if (path.starts_with('@')) {
        const Object found = Templates::Get(std::string(path.substr(1)));
        if (!found) throw Error("no template " + std::string(path.substr(1)));
        return found;
    }
    if (path == ".") return m_owner;
    for (Object above = m_owner; above; above = above.Parent()) {
        if (above.Name() == path) return above;
        if (const Object found = above.Find(path)) return found;
    }
    throw Error("no object " + std::string(path));
}

void XmlValue::ReadRecord(const Fields& fields, void* record) const {
    if (m_elements.size() != 1) throw Error("it takes one element of its own");
    ReadXmlFields(m_file, m_elements.front(), fields, record, m_owner);
}

int XmlValue::ItemCount() const {
    if (!m_elements.empty()) return static_cast<int>(m_elements.size());
    if (Trim(m_text).empty()) return 0;
    return static_cast<int>(std::count(m_text.begin(), m_text.end(), ';')) + 1;
}

void XmlValue::ReadItem(int index, void (*read)(const FieldValue&, void*), void* target) const {
    if (!m_elements.empty()) return read(XmlValue(m_file, {m_elements[index]}, m_owner), target);
    std::string_view rest = m_text;
    for (int i = 0; i < index; ++i) TakePart(rest, ';');
    read(XmlValue(m_file, Trim(TakePart(rest, ';')), m_owner), target);
}

void ReadXmlFields(const XmlFile& file, const pugi::xml_node& element, const Fields& fields, void* target, Object owner,
                   bool (*skipAttribute)(std::string_view), bool (*skipElement)(const pugi::xml_node&)) {
    const auto read = [&](const char* name, const FieldValue& value, const pugi::xml_node& at) {
        bool known = false;
        file.Locate(at, name, [&] { known = fields.Read(name, value, target); });
        if (known) return;
        std::string names;
        for (const std::string& one : fields.Names()) names += " " + one;
        file.Fail(at, std::string(element.name()) + " has no field " + name + "; it has" + names);
    };
    for (const pugi::xml_attribute attribute : element.attributes())
        if (skipAttribute == nullptr || !skipAttribute(attribute.name()))
            read(attribute.name(), XmlValue(file, attribute.value(), owner), element);
    for (const pugi::xml_node child : element.children()) {
        if (child.type() != pugi::node_element || (skipElement != nullptr && skipElement(child))) continue;
        if (child.previous_sibling(child.name())) continue;  // read with the first one
        std::vector<pugi::xml_node> group;
        for (const pugi::xml_node one : element.children(child.name())) group.push_back(one);
        read(child.name(), XmlValue(file, std::move(group), owner), child);
    }
}

}  // namespace engine
