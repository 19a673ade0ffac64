// A file that holds one record, as XML: its attributes and elements are the record's described fields.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/scene/Fields.h"
#include "engine/services/Files.h"

namespace engine {

namespace detail {

void ReadXmlRecord(std::string_view text, const std::string& file, const char* rootName, const Fields& fields,
                   void* record);
std::string WriteXmlRecord(const char* rootName, const Fields& fields, const void* record);

}  // namespace detail

// The record that a text or a file holds, whose outermost element has that name. Throws an Error with file and line.
template <typename Record>
Record ParseRecord(std::string_view text, const std::string& file, const char* rootName) {
    Record record;
    detail::ReadXmlRecord(text, file, rootName, detail::FieldsOf<Record>(), &record);
    return record;
}
template <typename Record>
Record ReadRecordFile(const std::filesystem::path& file, const char* rootName) {
    return ParseRecord<Record>(Files::ReadExisting(file), file.string(), rootName);
}

// The same text, with what a new record wouldn't have.
template <typename Record>
std::string RecordText(const Record& record, const char* rootName) {
    return detail::WriteXmlRecord(rootName, detail::FieldsOf<Record>(), &record);
}

}  // namespace engine
