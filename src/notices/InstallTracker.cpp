#include "notices/InstallTracker.h"

#include "core/Attribution.h"
#include "core/DB.h"
#include "core/LogOut.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "engine/base/Log.h"

namespace {

const std::string Organic = LogOut::Keeps("organic"), FirstTrack = LogOut::Keeps("hestor_first_track"),
                  Address = LogOut::Keeps("ads_source_url"), Campaign = LogOut::Keeps("hestor_user_campaign");

}  // namespace

void InstallTracker::Init() {
    InstallReferrer::Current().StartTrackUser(TrackCallback);
}

void InstallTracker::TrackCallback(const std::string& url) {
    engine::Log::Info("install: " + url);
    if (!DB::HasKey(Organic) && Attribution::IsOrganic(url)) {
        DB::SetInt(Organic, 1);
        DB::SetString(Address, url);
    }
    if (DB::HasKey(FirstTrack)) return;
    DB::SetInt(FirstTrack, 1);
    for (const std::string_view piece : Split(url, "&", Pieces::Filled))
        if (piece.find("utm_campaign") != piece.npos)
            DB::SetString(Campaign, StringHelper::Replace(std::string(piece), "utm_campaign=", ""));
}
