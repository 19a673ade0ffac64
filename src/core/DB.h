// The local key store: every value that the game keeps on the device between two runs goes through it. A key is read
// with the form it was written with; a missing key reads as the default. A stored text that isn't what the reading form
// expects throws. The tokens of the back end and of the social platform lie in the device's secure storage instead, and
// are written and read alike.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Math.h"

class DB {
public:
    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetString(const std::string& key, const std::string& value);
    static void SetLong(const std::string& key, int64_t value);

    // An empty array is refused with false, and an older value stays.
    static bool SetIntArray(const std::string& key, const std::vector<int>& values);
    static bool SetFloatArray(const std::string& key, const std::vector<float>& values);
    static bool SetBoolArray(const std::string& key, const std::vector<bool>& values);
    static bool SetStringArray(const std::string& key, const std::vector<std::string>& values);  // joined by newlines
    static bool SetStringArray(const std::string& key, char separator, const std::vector<std::string>& values);
    static bool SetVector3(const std::string& key, engine::Vector3 value);

    static bool HasKey(const std::string& key);

    static int GetInt(const std::string& key, int otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static std::string GetString(const std::string& key, const std::string& otherwise = "");
    // Throws where the key is missing.
    static int64_t GetLong(const std::string& key);
    static int64_t GetLong(const std::string& key, int64_t otherwise);

    // A missing key gives an empty array.
    static std::vector<int> GetIntArray(const std::string& key);
    static std::vector<float> GetFloatArray(const std::string& key);
    static std::vector<bool> GetBoolArray(const std::string& key);
    static std::vector<std::string> GetStringArray(const std::string& key, char separator = '\n');
    // A missing key gives `size` copies (at least one) of the value. A stored int array that is shorter than `size` is
    // filled up with zeros; the other kinds come as they were stored.
    static std::vector<int> GetIntArray(const std::string& key, int otherwise, int size);
    static std::vector<float> GetFloatArray(const std::string& key, float otherwise, int size);
    static std::vector<bool> GetBoolArray(const std::string& key, bool otherwise, int size);
    static std::vector<std::string> GetStringArray(const std::string& key, const std::string& otherwise, int size);
    static std::vector<std::string> GetStringArray(const std::string& key, char separator, const std::string& otherwise,
                                                   int size);
    // Zero where the key is missing or holds fewer than three numbers.
    static engine::Vector3 GetVector3(const std::string& key);

    static void DeleteKey(const std::string& key);
    // A full local reset.
    static void DeleteAll();

    // Does nothing: every write reaches the store at once, and the store persists on its own.
    static void Save() {}
    // Does nothing: no key counts as a core resource.
    static void ClearCoreResourceChange() {}
};
