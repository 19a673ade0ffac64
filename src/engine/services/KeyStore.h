// The values that the game keeps between runs: whole numbers, floats and texts by key. Answers come from memory. What
// changes in a frame is committed together, on a thread of its own, right after that frame; the main thread waits for
// the disk only in Flush. A process killed at any moment loses the changes of its last frames at most.
#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/KeyValues.h"

namespace engine {

class KeyStoreWriter;

class KeyStore {
public:
    // In memory only, for tests.
    KeyStore();
    // Opens the store's file, or makes it. A damaged one gives what is left in it and is kept beside a new one; where
    // nothing can be written, the store lives in memory until it can. Where another record has come there meanwhile,
    // the numbers under `progressKeys` tell which of the two is further, and stays.
    explicit KeyStore(const std::filesystem::path& file, const std::vector<std::string>& progressKeys = {});
    ~KeyStore();  // commits everything first
    KeyStore(const KeyStore&) = delete;
    KeyStore& operator=(const KeyStore&) = delete;

    // The running game's store: in memory until one is set.
    static KeyStore& Current();
    static void SetCurrent(std::unique_ptr<KeyStore> store);

    bool Has(std::string_view key) const;
    std::vector<std::string> Keys() const;
    // The three kinds are apart: a key that is missing, or holds another kind, reads as `otherwise`.
    int GetInt(std::string_view key, int otherwise = 0) const;
    float GetFloat(std::string_view key, float otherwise = 0) const;
    std::string GetString(std::string_view key, std::string_view otherwise = "") const;

    // A key holds one value; setting it with another kind replaces the old one.
    void SetInt(std::string_view key, int value);
    void SetFloat(std::string_view key, float value);
    void SetString(std::string_view key, std::string_view value);

    // The value goes to another key, in the place of what was there.
    void Copy(std::string_view key, std::string_view newKey);
    void Rename(std::string_view key, std::string_view newKey);
    void Delete(std::string_view key);
    void DeleteAll();

    // Hands this frame's changes to the writing thread. The main loop calls it once a frame.
    void Pump();
    // Waits until every change is on the disk: at pause and quit. Answers whether it is.
    bool Flush();
    // Whether a record that is further has come into the file's place. It tells once; until the game takes that one,
    // nothing is stored any more.
    bool HasOther() const;
    void TakeOther();
    // Whether the disk refuses at present what is to be stored.
    bool HasFailed() const;

private:
    template <typename Kind>
    const Kind* Find(std::string_view key) const;
    template <typename Kind, typename Argument>
    void Set(std::string_view key, Argument value);

    KeyValues m_values;
    KeyChanges m_changes;
    std::unique_ptr<KeyStoreWriter> m_writer;  // none in memory
};

}  // namespace engine
