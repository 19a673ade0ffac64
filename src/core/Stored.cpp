#include "core/Stored.h"

#include <algorithm>

#include "core/DB.h"

namespace {

std::vector<StoredValue*>& ValuesInCloud() {
    static std::vector<StoredValue*> values;
    return values;
}

}  // namespace

StoredValue::StoredValue(std::string key, CloudRule cloud) : m_key(std::move(key)), m_cloud(cloud) {
    if (!cloud.Key.empty()) ValuesInCloud().push_back(this);
}

StoredValue::~StoredValue() {
    if (!m_cloud.Key.empty()) std::erase(ValuesInCloud(), this);
}

const std::vector<StoredValue*>& StoredValue::InCloud() {
    return ValuesInCloud();
}

void StoredForm::Read(const std::string& key, int& value) {
    value = DB::GetInt(key, value);
}
void StoredForm::Read(const std::string& key, bool& value) {
    value = DB::GetInt(key, value ? 1 : 0) != 0;
}
void StoredForm::Read(const std::string& key, float& value) {
    value = DB::GetFloat(key, value);
}
void StoredForm::Read(const std::string& key, int64_t& value) {
    value = DB::GetLong(key, value);
}
void StoredForm::Read(const std::string& key, std::string& value) {
    value = DB::GetString(key, value);
}
void StoredForm::Read(const std::string& key, engine::DateTime& value) {
    const engine::DateTime read{DB::GetLong(key, value.Ticks)};
    // With others nobody can reckon.
    static const engine::DateTime Last = engine::DateTime::From(9999, 12, 31);
    if (read < engine::DateTime() || read > Last) throw engine::Error("there is no such moment");
    value = read;
}
void StoredForm::Read(const std::string& key, std::vector<int>& value) {
    value = DB::GetIntArray(key);
}

void StoredForm::Write(const std::string& key, int value) {
    DB::SetInt(key, value);
}
void StoredForm::Write(const std::string& key, bool value) {
    DB::SetInt(key, value ? 1 : 0);
}
void StoredForm::Write(const std::string& key, float value) {
    DB::SetFloat(key, value);
}
void StoredForm::Write(const std::string& key, int64_t value) {
    DB::SetLong(key, value);
}
void StoredForm::Write(const std::string& key, const std::string& value) {
    DB::SetString(key, value);
}
void StoredForm::Write(const std::string& key, engine::DateTime value) {
    DB::SetLong(key, value.Ticks);
}
void StoredForm::Write(const std::string& key, const std::vector<int>& value) {
    DB::SetIntArray(key, value);
}

const std::vector<int>& StoredList::Get() const {
    if (!IsDue()) return m_values;
    m_values.clear();
    if (!Key().empty()) engine::Guard("stored " + Key(), [this] { StoredForm::Read(Key(), m_values); });
    m_values.resize(std::max<size_t>(m_values.size(), static_cast<size_t>(std::max(0, LeastSize()))));
    return m_values;
}

void StoredList::operator=(std::vector<int> values) {
    Get();
    m_values = std::move(values);
    m_values.resize(std::max<size_t>(m_values.size(), static_cast<size_t>(std::max(0, LeastSize()))));
    if (!Key().empty()) StoredForm::Write(Key(), m_values);
}

void StoredList::Set(size_t index, int value) {
    std::vector<int> values = Get();
    if (index >= values.size()) values.resize(index + 1);
    values[index] = value;
    *this = std::move(values);
}
