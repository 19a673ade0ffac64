#include "notices/InstallTracker.h"

#include "core/Attribution.h"
#include "core/StringHelper.h"
#include "core/TextValues.h"
#include "engine/base/Log.h"

namespace {

Stored<bool> s_hasTracked{LogOut::Keeps("hestor_first_track")};

}  // namespace

void InstallTracker::Init() {
    InstallReferrer::Current().StartTrackUser(TrackCallback);
}

void InstallTracker::TrackCallback(const std::string& url) {
    engine::Log::Info("install: " + url);
    if (Attribution::Organic < 0 && Attribution::IsOrganic(url)) {
        Attribution::Organic = 1;
        Attribution::Source = url;
    }
    if (s_hasTracked) return;
    s_hasTracked = true;
    for (const std::string_view piece : Split(url, "&", Pieces::Filled))
        if (piece.find("utm_campaign") != piece.npos)
            Attribution::Campaign = StringHelper::Replace(std::string(piece), "utm_campaign=", "");
}
