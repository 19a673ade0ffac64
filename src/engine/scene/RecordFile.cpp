/*
 * Turns described records into XML text and back. Reading checks the outermost element's name
 * before it fills any field; writing lets the fields call an XmlWriter, which makes attributes of
 * plain values and child elements of nested records.
 */
#include "engine/scene/RecordFile.h"

#include <sstream>

#include "engine/scene/Xml.h"

namespace engine {

namespace {

class XmlWriter : public FieldWriter {
public:
    explicit XmlWriter(pugi::xml_node element) : m_element(element) {}
    void Value(const std::string& name, const std::string& text) override {
        m_element.append_attribute(name.c_str()) = text.c_str();
    }
    // The nested record gets a writer of its own on the new child, so its values land there and
    // deeper records nest in the same way.
    void Record(const std::string& name, const Fields& fields, const void* record) override {
        XmlWriter inner(m_element.append_child(name.c_str()));
        fields.Write(record, inner);
    }

private:
    pugi::xml_node m_element;
};

}  // namespace

void detail::ReadXmlRecord(std::string_view text, const std::string& file, const char* rootName, const Fields& fields,
                           void* record) {
    const XmlFile xml(text, file);
    if (xml.Root().name() != std::string_view(rootName)) xml.Fail(xml.Root(), std::string("not a ") + rootName);
    ReadXmlFields(xml, xml.Root(), fields, record, {});
}

std::string detail::WriteXmlRecord(const char* rootName, const Fields& fields, const void* record) {
    pugi::xml_document document;
    XmlWriter writer(document.append_child(rootName));
    fields.Write(record, writer);
    std::ostringstream text;
    document.save(text, "    ", pugi::format_indent | pugi::format_no_declaration);
    return text.str();
}

}  // namespace engine
