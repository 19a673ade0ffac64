// Configuration texts that are one JSON record. Apart from ConfigOperator.h, since it brings in the JSON library.
#pragma once

#include <memory>

#include "core/BaseApplication.h"
#include "core/ConfigOperator.h"
#include "engine/base/Errors.h"
#include "engine/services/JsonRecord.h"

// The file's record; none where there is no such text. An unreadable text throws.
template <typename Record>
std::optional<Record> ReadAs(const ConfigOperator& config) {
    const std::optional<std::string> text = config.FindText();
    if (!text) return std::nullopt;
    return engine::ReadRecord<Record>(engine::ParseJson(*text));
}

// The same, parsed on a background job; the callback runs on the main thread. Where there is no such text it runs at
// once, with none. An unreadable text is logged and gives none.
template <typename Record>
void ReadAsyncAs(const ConfigOperator& config, engine::Callback<void(std::optional<Record>)> callback) {
    std::optional<std::string> text = config.FindText();
    if (!text) {
        callback(std::nullopt);
        return;
    }
    auto record = std::make_shared<std::optional<Record>>();
    BaseApplication::RunAsync(
        [record, text = std::move(*text)] {
            engine::Guard("configuration record",
                          [&] { *record = engine::ReadRecord<Record>(engine::ParseJson(text)); });
        },
        engine::Free([record, callback = std::move(callback)] { callback(std::move(*record)); }));
}
