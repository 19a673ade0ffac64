#include "server/Connection.h"

namespace server {

int64_t Connection::Number(const std::string& sql, const Parameters& parameters, int64_t otherwise) {
    int64_t number = otherwise;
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

}  // namespace server
