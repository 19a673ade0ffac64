// The key store's file, a database. What the disk refuses throws a Sqlite::Failure or a file system's error.
#pragma once

#include <filesystem>
#include <memory>

#include "engine/services/KeyValues.h"

namespace engine {

class KeyStoreFile {
public:
    // Opens it to read and write, or makes it. A damaged one is refused.
    explicit KeyStoreFile(const std::filesystem::path& file);
    ~KeyStoreFile();

    KeyValues Read() const;
    // All of the changes or none. They survive the end of the process at once, and that of the machine after Settle.
    void Write(const KeyChanges& changes);
    void Settle();
    // Whether another file stands in its place by now, or none.
    bool HasMoved() const;

    // What is left in a file that is damaged or can't be opened. A bad page costs only what stood on it.
    static KeyValues Salvage(const std::filesystem::path& file);
    // Puts a new file with all the values in its place, and keeps beside it what stands there, damaged or another's.
    static void Replace(const std::filesystem::path& file, const KeyValues& values);

private:
    struct Handles;
    std::unique_ptr<Handles> m_handles;
};

}  // namespace engine
