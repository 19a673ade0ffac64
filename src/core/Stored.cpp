/*
 * Moves kept values between memory, the device's key store and the player's cloud record.
 * StoredForm holds the key store's format for each type, and Stored and StoredList read and write
 * through it. A value whose rule has a cloud key is listed in ValuesInCloud as long as it lives,
 * where a sync finds it by InCloud. ForCloud works out what to send and changes nothing, while
 * MergeFromCloud and TakeFromCloud hand their result to Take, which also stores it. The overloads
 * of Merged, Mixed and Valid treat numbers, lists and texts each in their own way.
 */
#include "core/Stored.h"

#include <algorithm>

#include "core/DB.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "engine/services/Json.h"

namespace {

using Numbers = std::vector<int>;

// Made at the first use, so that values which are themselves static can enter it in whatever order
// they are constructed. It is then also destroyed after those that entered it.
std::vector<StoredValue*>& ValuesInCloud() {
    static std::vector<StoredValue*> values;
    return values;
}

void Read(const engine::Json& kept, int& value) {
    value = engine::JsonAs<int>(kept);
}
void Read(const engine::Json& kept, Numbers& value) {
    value = ReadInts(engine::JsonText(kept), ",|", Pieces::Filled);
}
void Read(const engine::Json& kept, std::string& value) {
    value = engine::JsonAs<std::string>(kept);
}

// None where the record has nothing that could be used.
template <typename Form>
std::optional<Form> ReadKept(const engine::Json& kept, const CloudRule& rule) {
    if (kept.is_null()) return std::nullopt;
    Form value{};
    // A form that can't be read is logged and counts as missing, so one bad entry doesn't stop the
    // others.
    const bool isRead = engine::Guard("the record's " + std::string(rule.Key), [&] { Read(kept, value); });
    return isRead ? std::optional(std::move(value)) : std::nullopt;
}

int Merged(CloudSyncMode mode, int device, int cloud) {
    switch (mode) {
        case CloudSyncMode::UseBetter:
            return std::max(device, cloud);
        case CloudSyncMode::UseLower:
            return std::min(device, cloud);
        case CloudSyncMode::UseServer:
            return cloud;
        default:
            return device;
    }
}

// Number by number. Another version of the game may know more of them, which stay.
Numbers Merged(CloudSyncMode mode, Numbers device, Numbers cloud) {
    // The shorter list is filled up with 0. With UseBetter, {3, 1} here and {2, 5, 4} in the cloud
    // give {3, 5, 4}.
    const size_t size = std::max(device.size(), cloud.size());
    device.resize(size);
    cloud.resize(size);
    std::ranges::transform(device, cloud, device.begin(), [mode](int a, int b) { return Merged(mode, a, b); });
    return device;
}

// Texts are no better or worse than others.
std::string Merged(CloudSyncMode mode, const std::string& device, const std::string& cloud) {
    return mode == CloudSyncMode::UseServer && !cloud.empty() ? cloud : device;
}

// Whether the device has what the cloud has, with the changes that were made here meanwhile.
bool HoldsChanges(int device, int cloud, int change) {
    // With 10 in the cloud and a change of 2, a device that has 12 keeps it. If the cloud has 15
    // by now, 12 isn't 17, so somebody else changed it and the cloud's 15 is taken.
    return device == cloud + change;
}
bool HoldsChanges(const Numbers& device, Numbers cloud, Numbers changes) {
    // The device's list keeps its length, so one that is shorter than the cloud's never matches.
    cloud.resize(std::max(device.size(), cloud.size()));
    changes.resize(cloud.size());
    std::ranges::transform(cloud, changes, cloud.begin(), std::plus());
    return device == cloud;
}

// The device's, where nobody else has changed the value.
template <typename Form>
Form Mixed(const std::string& key, const Form& device, const Form& cloud) {
    const std::string changesKey = key + "_Change";
    Form changes{};
    // Without a stored change this stays 0 or empty, and the device's value holds only if it
    // equals the cloud's.
    engine::Guard("stored " + changesKey, [&] { StoredForm::Read(changesKey, changes); });
    // The change is used up by this comparison, whichever side wins; left there, it would be
    // counted again at the next one.
    DB::DeleteKey(changesKey);
    return HoldsChanges(device, cloud, changes) ? device : cloud;
}
std::string Mixed(const std::string&, const std::string& device, const std::string&) {
    return device;
}

int Valid(int value, const CloudRule& rule) {
    // A number above the limit is dropped to 0, not cut to the limit: with a limit of 100, 100
    // stays and 101 becomes 0.
    return rule.Highest != nullptr && value > rule.Highest() ? 0 : value;
}
Numbers Valid(Numbers values, const CloudRule& rule) {
    for (int& value : values) value = Valid(value, rule);
    return values;
}
const std::string& Valid(const std::string& value, const CloudRule&) {
    return value;
}

template <typename Form>
bool IsNoText(const Form& value) {
    if constexpr (std::is_same_v<Form, std::string>) return value.empty();
    return false;
}

template <typename Form>
engine::Json KeptForm(const Form& value) {
    // Lists go into the record as one text, which is what Read for Numbers expects.
    if constexpr (std::is_same_v<Form, Numbers>)
        return StringHelper::TransArrayIntToString(value);
    else
        return value;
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

std::optional<engine::Json> StoredValue::ForCloud(const engine::Json& kept) const {
    const CloudSyncMode mode = m_cloud.UploadMode;
    const bool isSent =
        mode == CloudSyncMode::UseBetter || mode == CloudSyncMode::UseLower || mode == CloudSyncMode::UseClient;
    // In the other modes the device never writes to the record from here.
    if (!isSent) return std::nullopt;
    return std::visit(
        [&]<typename Form>(const Form& present) -> std::optional<engine::Json> {
            const Form device = Valid(present, m_cloud);
            const std::optional<Form> cloud = ReadKept<Form>(kept, m_cloud);
            const Form merged = cloud ? Merged(mode, device, Valid(*cloud, m_cloud)) : device;
            // Compared with the record's number as it stands, before Valid. With a limit of 100,
            // 150 in the cloud and 40 here, UseBetter gives 40, which differs from 150 and is
            // sent. A missing cloud value equals nothing, so the device's is sent unless it is an
            // empty text.
            if (merged == cloud || IsNoText(merged)) return std::nullopt;
            return KeptForm(merged);
        },
        Present());
}

bool StoredValue::MergeFromCloud(const engine::Json& kept) {
    const CloudSyncMode mode = m_cloud.DownloadMode;
    if (mode == CloudSyncMode::UseClient || mode == CloudSyncMode::Customer) return false;
    return std::visit(
        [&]<typename Form>(const Form& present) {
            const std::optional<Form> cloud = ReadKept<Form>(kept, m_cloud);
            if (!cloud) return false;
            const Form device = Valid(present, m_cloud);
            Form merged = mode == CloudSyncMode::Mix ? Mixed(m_key, device, *cloud)
                                                     : Merged(mode, device, Valid(*cloud, m_cloud));
            // Compared with the value before Valid, so that a number here that was above its limit
            // is replaced too, even where the merge ends at 0.
            if (merged == present) return false;
            Take(std::move(merged));
            return true;
        },
        Present());
}

void StoredValue::TakeFromCloud(const engine::Json& kept) {
    // The default is asked for first because its type decides how the record is read.
    std::visit([&]<typename Form>(Form initial) { Take(ReadKept<Form>(kept, m_cloud).value_or(std::move(initial))); },
               Initial());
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
    // Thrown before the value is touched, so the caller keeps the default that it passed in.
    if (read < engine::DateTime() || read > Last) throw engine::Error("there is no such moment");
    value = read;
}
// A list of one is stored as a plain number: so older games know it, which write 0 for none.
void StoredForm::Read(const std::string& key, std::vector<int>& value) {
    value = DB::GetIntArray(key);
    // 0 also stands for a missing number, so only another value replaces the array.
    if (const int single = DB::GetInt(key, 0); single != 0) value = {single};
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
// The store's own form has no empty list.
void StoredForm::Write(const std::string& key, const std::vector<int>& value) {
    // {7} is stored as the number 7, {1, 2} as an array. {0} must go as an array too, since Read
    // takes a plain 0 for no number.
    if (value.empty())
        DB::SetString(key, "");
    else if (value.size() == 1 && value[0] != 0)
        DB::SetInt(key, value[0]);
    else
        DB::SetIntArray(key, value);
}

bool StoredQueue::Contains(int number) const {
    return std::ranges::find(Get(), number) != Get().end();
}

void StoredQueue::Add(int number) {
    if (Contains(number)) return;
    std::vector<int> numbers = Get();
    numbers.push_back(number);
    // Named in full because the assignment that StoredQueue has of its own hides this one.
    Stored::operator=(numbers);
}

void StoredQueue::Remove(int number) {
    std::vector<int> numbers = Get();
    // Nothing is written when the number wasn't waiting.
    if (std::erase(numbers, number) > 0) Stored::operator=(numbers);
}

const std::vector<int>& StoredList::Get() const {
    // IsDue marks the round as read, so a list that fails to load isn't tried again until
    // ReadAnew.
    if (!IsDue()) return m_values;
    m_values.clear();
    if (!Key().empty()) engine::Guard("stored " + Key(), [this] { StoredForm::Read(Key(), m_values); });
    // Fills up with zeros but never cuts, so a longer stored list keeps its end. A negative size
    // counts as 0.
    m_values.resize(std::max<size_t>(m_values.size(), static_cast<size_t>(std::max(0, LeastSize()))));
    return m_values;
}

void StoredList::operator=(std::vector<int> values) {
    // Uses up a read that is still due. Otherwise the next Get would do it, and clear the new
    // numbers of a list without a key.
    Get();
    m_values = std::move(values);
    m_values.resize(std::max<size_t>(m_values.size(), static_cast<size_t>(std::max(0, LeastSize()))));
    if (!Key().empty()) StoredForm::Write(Key(), m_values);
}

void StoredList::Set(size_t index, int value) {
    std::vector<int> values = Get();
    // An index past the end lengthens the list: Set(9, 1) on seven numbers makes ten, with 0 at 7
    // and 8. The whole list is stored each time.
    if (index >= values.size()) values.resize(index + 1);
    values[index] = value;
    *this = std::move(values);
}
