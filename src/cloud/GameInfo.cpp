/*
 * Turns the operator's record into lists in memory, in two independent parts. The constructor
 * hands the switches to ServerFlag, and InitAsync then applies those for purchases and reads the
 * version rules; DownLoadBody fetches the packed body and ReadBody splits it into its lists.
 * Parsing runs on a job that fills a separate object, and the call after it moves the results
 * over. Both public methods use shared_from_this, so the object must be held by a shared_ptr.
 */
#include "cloud/GameInfo.h"

#include <functional>
#include <limits>

#include "core/BaseApplication.h"
#include "core/GameEnviroment.h"
#include "core/ServerFlag.h"
#include "core/ZipHelper.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/services/JsonRecord.h"

namespace {

// The good ones of a list; it may also come as a text that holds it. What can't be read is left out.
template <typename Record>
std::vector<Record> ReadList(const engine::Json& document, const char* name) {
    // The outer guard covers the list as a whole, the inner one a single entry: of three entries
    // with a bad second one, the first and third remain, in order. A missing name gives an empty
    // list.
    std::vector<Record> records;
    engine::Guard(name, [&] {
        const engine::Json kept = document.value(name, engine::Json::array());
        for (const engine::Json& entry : kept.is_string() ? engine::ParseJson(kept.get<std::string>()) : kept)
            engine::Guard(name, [&] { records.push_back(engine::ReadRecord<Record>(entry)); });
    });
    return records;
}

void TakePurchaseFlags() {
    const ServerFlag& flags = ServerFlag::Instance();
    GameEnviroment& build = GameEnviroment::Instance();
    // The first value is in hundredths, so 150 becomes 1.5. The second is on at exactly 1 and off
    // at any other number.
    const std::pair<const char*, std::function<void(int)>> settings[] = {
        {"PurchaseRemoveAds", [&](int value) { build.PurchaseRemoveAds = static_cast<float>(value) / 100; }},
        {"PurchaseExtraHeart", [&](int value) { build.PurchaseExtraHeart = value == 1; }}};
    // A default that tells an unusable value from ordinary numbers such as 0 or -1.
    constexpr int NoNumber = std::numeric_limits<int>::min();
    for (const auto& [name, set] : settings) {
        if (!flags.ContainsKey(name)) continue;
        const int value = flags.GetIntFlag(name, NoNumber);
        if (value == NoNumber) return engine::Log::Info("GameInfo 中有未配置的服务器项!");
        set(value);
    }
}

}  // namespace

// The argument must not be null; the default constructor is for that case. The body has to use
// m_data, since the argument has been moved from.
GameInfo::GameInfo(std::shared_ptr<CloudObject> data) : m_data(std::move(data)) {
    constexpr const char* Switches = "ServerExtend";
    if (m_data->Has(Switches)) ServerFlag::Instance().LoadServerFlag(m_data->Get<std::string>(Switches));
}

void GameInfo::InitAsync(engine::Call finished) {
    // Reads what the constructor has put into ServerFlag, at once and before the job starts.
    TakePurchaseFlags();
    constexpr const char* Rules = "NewGameVersion";
    const auto read = std::make_shared<std::vector<GameVersion>>();
    // The job gets its own copy of this one item, so it doesn't touch m_data. Without the item
    // Version becomes empty.
    engine::Json record = engine::Json::object();
    if (m_data->Has(Rules)) record[Rules] = m_data->Item(Rules);
    BaseApplication::RunAsync([read, record = std::move(record)] { *read = ReadList<GameVersion>(record, Rules); },
                              engine::Free([self = shared_from_this(), read, finished] {
                                  self->Version = std::move(*read);
                                  finished();
                              }));
}

void GameInfo::DownLoadBody(const engine::Callback<void(bool isThere)>& finished) {
    if (!m_data) return finished(false);
    m_data->Body->DownLoadText(engine::Free(
        [self = shared_from_this(), finished](CloudObject*, const std::string& text, const CloudRequestState& state) {
            if (state.ResponseSuccess) return self->ReadBody(text, finished);
            self->HasGetDataFromServer = false;
            finished(false);
        }));
}

void GameInfo::ReadBody(const std::string& text, const engine::Callback<void(bool isThere)>& finished) {
    // Only a carrier between the job and the call after it: the job writes here while the game may
    // still be reading the lists of the real object.
    const auto read = std::make_shared<GameInfo>();
    BaseApplication::RunAsync(
        [read, text] {
            const engine::Json body = engine::ParseJson(ZipHelper::GZipDecompressString(text));
            read->RollBacks = ReadList<CloudRollBack>(body, "RollBacks");
            read->RewardCodes = ReadList<CloudReward>(body, "RewardCodes");
            read->Notices = ReadList<NoticeItem>(body, "Notices");
            // Comes last, so it is set only if nothing before it has thrown.
            read->HasGetDataFromServer = true;
        },
        engine::Free([self = shared_from_this(), read, finished] {
            self->RollBacks = std::move(read->RollBacks);
            self->RewardCodes = std::move(read->RewardCodes);
            self->Notices = std::move(read->Notices);
            // Joined by "or", so that a body that wasn't read through doesn't take back an earlier
            // success.
            self->HasGetDataFromServer |= read->HasGetDataFromServer;
            finished(true);
        }));
}
