#include "core/TextValues.h"

#include <algorithm>

#include "core/TypeExtend.h"
#include "engine/base/Errors.h"

namespace {

template <typename Number>
std::vector<Number> ReadAll(std::string_view text, std::string_view separators, Pieces pieces,
                            Number (*read)(std::string_view)) {
    std::vector<Number> numbers;
    for (std::string_view piece : Split(text, separators, pieces)) numbers.push_back(read(piece));
    return numbers;
}

std::string_view Filled(std::string_view text) {
    if (text.empty()) throw engine::Error("a number is missing");
    return text;
}

}  // namespace

std::vector<std::string_view> Split(std::string_view text, std::string_view separators, Pieces pieces) {
    std::vector<std::string_view> result;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find_first_of(separators, start), text.size());
        if (end > start || pieces == Pieces::All) result.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return result;
}

int ReadInt(std::string_view text) {
    return TypeExtend::ToInt(text);
}
int64_t ReadInt64(std::string_view text) {
    return TypeExtend::ToInt64(Filled(text));
}
float ReadFloat(std::string_view text) {
    return TypeExtend::ToSingle(Filled(text));
}

std::vector<int> ReadInts(std::string_view text, std::string_view separators, Pieces pieces) {
    return ReadAll(text, separators, pieces, &ReadInt);
}
std::vector<float> ReadFloats(std::string_view text, std::string_view separators, Pieces pieces) {
    return ReadAll(text, separators, pieces, &ReadFloat);
}

std::string WithBlanks(std::string text) {
    std::replace(text.begin(), text.end(), '_', ' ');
    return text;
}
