// A file that holds one record, as XML: its attributes and elements are the record's described fields.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "engine/scene/Fields.h"

namespace engine {

// Throws an Error with file and line.
void ReadXmlRecord(std::string_view text, const std::string& file, const char* rootName, const Fields& fields,
                   void* record);

// Throws where there is no such file.
std::string ReadTextFile(const std::filesystem::path& file);

// The whole file, whose outermost element has that name.
template <typename Record>
Record ReadRecordFile(const std::filesystem::path& file, const char* rootName) {
    Record record;
    ReadXmlRecord(ReadTextFile(file), file.string(), rootName, detail::FieldsOf<Record>(), &record);
    return record;
}

// The same text, with what a new record wouldn't have.
std::string WriteXmlRecord(const char* rootName, const Fields& fields, const void* record);

template <typename Record>
std::string RecordText(const Record& record, const char* rootName) {
    return WriteXmlRecord(rootName, detail::FieldsOf<Record>(), &record);
}

}  // namespace engine
