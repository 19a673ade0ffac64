/*
 * Keeps the announcement in five stored entries, which Set replaces together and the other methods
 * read one by one. The number is stored as text and the contents are compressed, so each reader
 * has to undo what Set did. A number that is missing or can't be read counts as 0.
 */
#include "core/AnnouncedVersion.h"

#include "core/DB.h"
#include "core/GameEnviroment.h"
#include "core/LogOut.h"
#include "core/ZipHelper.h"
#include "engine/base/Text.h"
#include "engine/services/Device.h"

namespace {

const std::string NumberKey = LogOut::Keeps("NewVersion"), ContentsKey = LogOut::Keeps("NewVersionContents"),
                  PageKey = LogOut::Keeps("NewVersionUrl"), ForcedKey = LogOut::Keeps("ForceUpdate"),
                  BannedKey = LogOut::Keeps("BanClient");

}  // namespace

void AnnouncedVersion::Set(const GameVersion* version) {
    // All entries go first, so null leaves nothing behind and a new announcement never mixes with
    // the old one.
    for (const std::string& key : {NumberKey, ContentsKey, PageKey, ForcedKey, BannedKey}) DB::DeleteKey(key);
    if (version == nullptr) return;
    DB::SetString(NumberKey, std::to_string(version->LatestVersion));
    DB::SetString(ContentsKey, ZipHelper::GZipCompressString(version->UpdateContent));
    DB::SetString(PageKey, version->DownLoadUrl);
    DB::SetInt(ForcedKey, version->ForceUpdate);
    DB::SetInt(BannedKey, version->Ban);
}

bool AnnouncedVersion::IsNewer() {
    // If this build is 120, an announced 121 is newer and 120 is not. Once the player has updated,
    // the stored announcement stops counting without another Set.
    return Number() > GameEnviroment::Instance().clientVersionNumber;
}
int AnnouncedVersion::Number() {
    return engine::ParseNumber<int>(DB::GetString(NumberKey)).value_or(0);
}
std::string AnnouncedVersion::Contents() {
    return ZipHelper::GZipDecompressString(DB::GetString(ContentsKey));
}
bool AnnouncedVersion::IsForced() {
    return DB::GetInt(ForcedKey) > 0;
}
bool AnnouncedVersion::IsBanned() {
    return DB::GetInt(BannedKey) > 0;
}
bool AnnouncedVersion::OpenPage() {
    return engine::Device::OpenAddress(DB::GetString(PageKey));
}
