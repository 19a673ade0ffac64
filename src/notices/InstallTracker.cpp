#include "notices/InstallTracker.h"

#include "core/DB.h"
#include "core/TextValues.h"
#include "engine/base/Log.h"

void InstallTracker::Init() {
    InstallReferrer::Current().StartTrackUser(TrackCallback);
}

void InstallTracker::TrackCallback(const std::string& url) {
    constexpr std::string_view OfStore = "utm_source=google-play&utm_medium=organic", Campaign = "utm_campaign";
    const std::string organic = "organic", firstTrack = "hestor_first_track";
    engine::Log::Info("install: " + url);
    if (!DB::HasKey(organic) && url.find(OfStore) != std::string::npos) {
        DB::SetInt(organic, 1);
        DB::SetString("ads_source_url", url);
    }
    if (DB::HasKey(firstTrack)) return;
    DB::SetInt(firstTrack, 1);
    for (std::string_view piece : Split(url, "&", Pieces::Filled)) {
        if (piece.find(Campaign) == piece.npos) continue;
        if (piece.starts_with(std::string(Campaign) + "=")) piece.remove_prefix(Campaign.size() + 1);
        DB::SetString("hestor_user_campaign", std::string(piece));
    }
}
