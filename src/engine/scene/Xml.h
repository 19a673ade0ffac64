// Reads described fields from XML, with file and line in every error. Only the engine's own files include this.
#pragma once

#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Fields.h"

namespace engine {

class XmlError : public Error {
public:
    using Error::Error;
};

// A parsed file.
class XmlFile {
public:
    // Throws where the text isn't XML.
    XmlFile(std::string_view text, std::string file);

    pugi::xml_node Root() const { return m_document.document_element(); }
    [[noreturn]] void Fail(const pugi::xml_node& at, const std::string& message) const;
    // Runs the reading of a field; its failure gets the field's name, the file and the line.
    template <typename Reading>
    void Locate(const pugi::xml_node& at, const char* field, Reading&& read) const;

private:
    [[noreturn]] void FailAt(ptrdiff_t offset, const std::string& message) const;

    std::string m_text, m_file;
    pugi::xml_document m_document;
};

template <typename Reading>
void XmlFile::Locate(const pugi::xml_node& at, const char* field, Reading&& read) const {
    try {
        read();
    } catch (const XmlError&) {
        throw;
    } catch (const std::exception& problem) {
        Fail(at, std::string(field) + ": " + problem.what());
    }
}

// One attribute, or all elements of one name.
class XmlValue : public FieldValue {
public:
    XmlValue(const XmlFile& file, std::string_view text, Object owner) : m_file(file), m_text(text), m_owner(owner) {}
    XmlValue(const XmlFile& file, std::vector<pugi::xml_node> elements, Object owner)
        : m_file(file), m_elements(std::move(elements)), m_owner(owner) {}

    std::string_view Text() const override;
    Object FindObject(std::string_view path) const override;
    void ReadRecord(const Fields& fields, void* record) const override;
    int ItemCount() const override;
    void ReadItem(int index, void (*read)(const FieldValue&, void*), void* target) const override;

private:
    const XmlFile& m_file;
    std::string_view m_text;
    std::vector<pugi::xml_node> m_elements;
    Object m_owner;  // whose field it is; paths begin there
};

// Reads every attribute of the element and every group of child elements into the field of its name. The two functions
// tell which of them are no fields.
void ReadXmlFields(const XmlFile& file, const pugi::xml_node& element, const Fields& fields, void* target, Object owner,
                   bool (*skipAttribute)(std::string_view) = nullptr,
                   bool (*skipElement)(const pugi::xml_node&) = nullptr);

}  // namespace engine
