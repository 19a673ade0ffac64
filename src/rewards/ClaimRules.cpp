#include "rewards/ClaimRules.h"

#include "core/BackEnd.h"
#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/TitleTraits.h"
#include "engine/scene/Localization.h"
#include "ui/InGameNoticeManager.h"

namespace {

bool HasBanner() {
    return TitleTraits::Current().HasBanners && !GlobalVars::Ads().HasBuyRemoveAds();
}

}  // namespace

bool ClaimRules::CanClaim() {
    constexpr float NoticeTime = 1.5f;
    BackEnd& backEnd = BackEnd::Current();
    if (backEnd.IsReachable()) return true;
    backEnd.RetryAutoLogin();  // the next tap may find a network
    InGameNoticeManager::Current().AddNotice(engine::Localization::Get("NoticeNeedInternet"), NoticeTime);
    return false;
}

void ClaimRules::ShowBanner() {
    if (HasBanner()) GlobalVars::Ads().ShowBanner(GameEnviroment::Instance().GetAdsId(PlacementID::ProfileScreen));
}
void ClaimRules::HideBanner() {
    if (HasBanner()) GlobalVars::Ads().HideBanner();
}
