#include "engine/scene/Xml.h"

#include <fstream>
#include <sstream>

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
    if (m_text.find_first_not_of(" \t\r\n") == std::string_view::npos) return 0;
    return static_cast<int>(std::count(m_text.begin(), m_text.end(), ';')) + 1;
}

void XmlValue::ReadItem(int index, void (*read)(const FieldValue&, void*), void* target) const {
    if (!m_elements.empty()) return read(XmlValue(m_file, {m_elements[index]}, m_owner), target);
    std::string_view rest = m_text;
    for (int i = 0; i < index; ++i) rest.remove_prefix(rest.find(';') + 1);
    rest = rest.substr(0, rest.find(';'));
    const size_t first = rest.find_first_not_of(" \t\r\n");
    rest = first == std::string_view::npos ? std::string_view() : rest.substr(first);
    read(XmlValue(m_file, rest.substr(0, rest.find_last_not_of(" \t\r\n") + 1), m_owner), target);
}

void ReadXmlFields(const XmlFile& file, const pugi::xml_node& element, const Fields& fields, void* target, Object owner,
                   bool (*skipAttribute)(std::string_view), bool (*skipElement)(const pugi::xml_node&)) {
    const auto read = [&](const char* name, const FieldValue& value, const pugi::xml_node& at) {
        bool known = false;
        try {
            known = fields.Read(name, value, target);
        } catch (const XmlError&) {
            throw;
        } catch (const std::exception& problem) {
            file.Fail(at, std::string(name) + ": " + problem.what());
        }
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

void ReadXmlRecord(std::string_view text, const std::string& file, const char* rootName, const Fields& fields,
                   void* record) {
    const XmlFile xml(text, file);
    if (xml.Root().name() != std::string_view(rootName)) xml.Fail(xml.Root(), std::string("not a ") + rootName);
    ReadXmlFields(xml, xml.Root(), fields, record, {});
}

namespace {

class XmlWriter : public FieldWriter {
public:
    explicit XmlWriter(pugi::xml_node element) : m_element(element) {}
    void Value(const std::string& name, const std::string& text) override {
        m_element.append_attribute(name.c_str()) = text.c_str();
    }
    void Record(const std::string& name, const Fields& fields, const void* record) override {
        XmlWriter inner(m_element.append_child(name.c_str()));
        fields.Write(record, inner);
    }

private:
    pugi::xml_node m_element;
};

}  // namespace

std::string WriteXmlRecord(const char* rootName, const Fields& fields, const void* record) {
    pugi::xml_document document;
    XmlWriter writer(document.append_child(rootName));
    fields.Write(record, writer);
    std::ostringstream text;
    document.save(text, "    ", pugi::format_indent | pugi::format_no_declaration);
    return text.str();
}

std::string ReadTextFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream || std::filesystem::is_directory(file)) throw Error("no file " + file.string());
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace engine
