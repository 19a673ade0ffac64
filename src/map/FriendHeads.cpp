#include "map/FriendHeads.h"

#include "cloud/HeadPictures.h"
#include "core/Timer.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Tween.h"
#include "map/PlayerHead.h"
#include "profile/LocalUser.h"
#include "ui/InGameNoticeManager.h"
#include "ui/MeshAtlas.h"
#include "ui/PlayerName.h"

namespace {

// One head peeps out behind the other.
engine::Vector3 StackedPlace(int slot) {
    constexpr engine::Vector3 Step{2.6f, 0, 1.4f};
    return Step * static_cast<float>(slot);
}

// In rows of three, so that each can be tapped: to both sides of the stage, or from the edge of the screen inwards.
engine::Vector3 SpreadPlace(int slot, float stageX) {
    constexpr float Width = 20, Height = 27, NearEdge = 28;
    const float column = static_cast<float>(slot % 3), row = static_cast<float>(slot / 3);
    const float inwards = stageX > 0 ? -column : column;
    const float toBothSides = column < 2 ? column : -1;
    return {Width * (std::abs(stageX) > NearEdge ? inwards : toBothSides), 0, Height * row};
}

engine::Object HeadOf(engine::Object group, int slot) {
    return group.Child(FriendHeads::Prefix + std::to_string(slot));
}

}  // namespace

void FriendHeads::Clear(engine::Object area) {
    EndCalls();  // pictures that are still on their way
    m_SocialHeadsMap.clear();
    m_area = area;
}

void FriendHeads::Refresh(int stage, engine::Object button) {
    std::vector<MapFriend> friends = MapFriends::Current().Friends();
    std::erase_if(friends, [stage](const MapFriend& one) { return one.AvailabeStage != stage; });
    if (stage == LocalUser::Current.StageAvailableCount || friends.empty()) {
        const auto group = m_SocialHeadsMap.find(stage);
        if (group != m_SocialHeadsMap.end()) group->second.Heads.SetActive(false);
        return;
    }
    if (friends.size() > Most) friends.resize(Most);
    Group& group = m_SocialHeadsMap[stage];
    if (!group.Heads) group.Heads = m_socialHeadItem.Clone(m_area);
    group.Friends = std::move(friends);
    group.Heads.SetActive(true);
    group.Heads.SetPosition(button.Position() + PlayerHead::Offset);
    for (int i = 0; i < Most; ++i) {
        const engine::Object head = HeadOf(group.Heads, i);
        const bool isTaken = i < static_cast<int>(group.Friends.size());
        head.SetActive(isTaken);
        if (!isTaken) continue;
        const auto spread = head.Get<engine::TweenPosition>();
        spread->From = StackedPlace(i);
        spread->To = SpreadPlace(i, button.Position().x);
        spread->Restart();
        spread->Stop();
        ShowHead(head, group.Friends[i]);
    }
}

void FriendHeads::ShowHead(engine::Object head, const MapFriend& who) const {
    const engine::Object builtIn = head.Find("CloudHead"), picture = head.Find("SocialHead3d");
    const engine::Object loading = head.Find("HeadLoading");
    const bool isDownloaded = HeadPictures::IsAddress(who.HeadUrl);
    builtIn.SetActive(!isDownloaded);
    picture.SetActive(isDownloaded);
    loading.SetActive(isDownloaded);
    if (!isDownloaded) return builtIn.Get<MeshAtlas>()->SetSpriteName("Head" + who.HeadUrl);
    HeadPictures::DownLoadHead(who.HeadUrl, Tied([builtIn, picture, loading](engine::TexturePtr loaded) {
                                   if (!picture) return;
                                   loading.SetActive(false);
                                   picture.SetActive(loaded != nullptr);
                                   builtIn.SetActive(loaded == nullptr);
                                   if (loaded) PlayerHead::SetPicture(picture, std::move(loaded));
                               }));
}

const MapFriend* FriendHeads::FriendAt(engine::Object head) const {
    for (const auto& [stage, group] : m_SocialHeadsMap)
        for (size_t i = 0; i < group.Friends.size(); ++i)
            if (HeadOf(group.Heads, static_cast<int>(i)) == head) return &group.Friends[i];
    return nullptr;
}

void FriendHeads::Spread(engine::Object group, bool isSpread) {
    for (int i = 1; i < Most; ++i)
        if (const engine::Object head = HeadOf(group, i); head.IsActive())
            head.Get<engine::TweenPosition>()->Play(isSpread);
}

void FriendHeads::OnTap(engine::Object head) const {
    constexpr float NoticeTime = 3;
    if (const engine::Object group = head.Parent(); head == HeadOf(group, 0)) {
        Spread(group, true);
        Timer::AddDelayFunc(NoticeTime, Tied([group] { Spread(group, false); }));
    }
    const MapFriend* who = FriendAt(head);
    if (who == nullptr) return;
    const std::string text = engine::Localization::Get(
        "NoticeFriendInMap", {PlayerName(who->Name), std::to_string(who->AvailabeStage), std::to_string(who->Stars)});
    InGameNoticeManager::Current().AddNotice(text, NoticeTime);
}
