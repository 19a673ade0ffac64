#include "notices/InstallTracker.h"

#include "core/Attribution.h"
#include "core/DB.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "engine/base/Log.h"

void InstallTracker::Init() {
    InstallReferrer::Current().StartTrackUser(TrackCallback);
}

void InstallTracker::TrackCallback(const std::string& url) {
    const std::string organic = "organic", firstTrack = "hestor_first_track";
    engine::Log::Info("install: " + url);
    if (!DB::HasKey(organic) && Attribution::IsOrganic(url)) {
        DB::SetInt(organic, 1);
        DB::SetString("ads_source_url", url);
    }
    if (DB::HasKey(firstTrack)) return;
    DB::SetInt(firstTrack, 1);
    for (const std::string_view piece : Split(url, "&", Pieces::Filled))
        if (piece.find("utm_campaign") != piece.npos)
            DB::SetString("hestor_user_campaign", StringHelper::Replace(std::string(piece), "utm_campaign=", ""));
}
