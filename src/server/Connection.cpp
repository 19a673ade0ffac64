/*
 * Supplies what the kinds of connection share, built on the virtual Run: single values from a
 * query, and a tally of the bytes in parameters.
 */
#include "server/Connection.h"

namespace server {

int64_t Connection::Number(const std::string& sql, const Parameters& parameters, int64_t otherwise) {
    int64_t number = otherwise;
    // Returning false ends the reading after the first row; without a row, the preset value stays.
    Run(sql, parameters, [&](const Row& row) {
        number = row.Int(0);
        return false;
    });
    return number;
}

std::string Connection::Text(const std::string& sql, const Parameters& parameters) {
    std::string text;
    Run(sql, parameters, [&](const Row& row) {
        text = row.Text(0);
        return false;
    });
    return text;
}

void Connection::NoteMoved(const Parameters& parameters) {
    // Texts and byte strings count with their size; numbers and nulls add nothing.
    for (const Parameter& parameter : parameters) {
        if (const std::string_view* text = std::get_if<std::string_view>(&parameter)) NoteMoved(text->size());
        if (const Bytes* bytes = std::get_if<Bytes>(&parameter)) NoteMoved(bytes->Data.size());
    }
}

}  // namespace server
