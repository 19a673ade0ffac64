#include "modes/UIChallengeRoomList.h"

#include <algorithm>

#include "cloud/SocialHeadTexture.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "modes/ChallengeManager.h"
#include "modes/UIChallengeList.h"
#include "play/ChallengeRun.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "ui/PlayerName.h"
#include "ui/ScrollingList.h"
#include "ui/UILoading.h"
#include "ui/UIMessageBox.h"

namespace {

using engine::Localization::Get;

constexpr int BestShown = 3;

int OwnRoom() {
    return Player() == nullptr ? 0 : Player()->ChallengeRoomId.Get();
}

std::string NameOf(int room) {
    constexpr int FirstRoom = 10'000;
    return Get("ChallengeRoomText", {std::to_string(room > FirstRoom ? room - FirstRoom : room)});
}

// Places without a player are hidden.
void ShowBest(engine::Object row, const std::vector<CloudChallenge>& best) {
    for (size_t i = 0; i < BestShown; ++i) {
        const std::string number = std::to_string(i + 1);
        const bool isTaken = i < best.size() && !best[i].ChallengeName.empty();
        for (const char* part : {"SocialHead", "PlayerName"}) row.Find(part + number).SetActive(isTaken);
        if (!isTaken) continue;
        row.Get<SocialHeadTexture>("SocialHead" + number)->TryDisplayHead(best[i].Head());
        ShowPlayerName(row.Get<engine::Label>("PlayerName" + number), best[i].ChallengeName);
    }
}

}  // namespace

void UIChallengeRoomList::OnCreate() {
    UIWindow::OnCreate();
    m_rows = ListRows::Of(mUIObject.Find("RoomItem1"));
    AddButtonClick("CloseBtn", [this] { Close(); });
    for (size_t filter = 0; filter < m_filters.size(); ++filter)
        m_filters[filter] = AddButtonClick("TargetMode" + std::to_string(filter),
                                           [this, filter] { RefreshData(static_cast<FilterType>(filter)); });
}

void UIChallengeRoomList::OnShow() {
    UIWindow::OnShow();
    RefreshData(FilterType::Recomanded);
    RefreshMyItem();
}

void UIChallengeRoomList::RefreshData(FilterType filter) {
    for (size_t i = 0; i < m_filters.size(); ++i)
        m_filters[i]->SetSprites(i == static_cast<size_t>(filter) ? "ButtonGreen" : "ButtonPurple");
    std::vector<CloudRoom> rooms = ChallengeResults::Instance->ChallengeRooms;
    std::erase_if(rooms, [filter](const CloudRoom& room) {
        const bool fits = filter == FilterType::Recomanded || room.Area == static_cast<int>(filter) - 1;
        return room.RoomId == OwnRoom() || room.State == 0 || !fits;
    });
    std::ranges::stable_sort(rooms, std::greater(), &CloudRoom::EmptyPosition);
    m_rows->Show(rooms.size(), [this, rooms](engine::Object row, size_t index) { RefreshItem(row, rooms[index]); });
    m_rows->Owner().Parent().Parent().Get<ScrollingList>()->ResetPosition();
    mUIObject.Find("NoRoomLabel").SetActive(rooms.empty());
}

void UIChallengeRoomList::RefreshItem(engine::Object row, const CloudRoom& room) {
    constexpr int Many = 500, Few = 200, Levels = 3;
    row.Get<engine::Label>("Name")->SetText(NameOf(room.RoomId));
    row.Get<engine::Sprite>("RoomBusyStatus")
        ->SetSprite(room.EmptyPosition > Many  ? "WT_Room_color-g"
                    : room.EmptyPosition > Few ? "WT_Room_color-y"
                                               : "WT_Room_color-r");
    if (room.Area >= 0 && room.Area < Levels)
        row.Get<engine::Sprite>("Stars")->SetSprite("WT_Room_level-" + std::to_string(room.Area + 1));
    row.Get<engine::Button>("JoinBtn")->SetClick([this, id = room.RoomId] { Join(id); });
    ShowBest(row, room.Top3);
}

void UIChallengeRoomList::RefreshMyItem() const {
    const engine::Object own = mUIObject.Find("RankHead");
    own.Get<engine::Label>("Name")->SetText(NameOf(OwnRoom()));
    ShowBest(own, ChallengeRun::Current().m_rankList);
}

void UIChallengeRoomList::Join(int room) {
    if (!ChallengeManager::Instance->HasChallengeToday()) return ChangeRoom(room);
    UIMessageBox::ShowConfirm(
        Get("ChangeRoomWarning"), true, [] { UIWindow::ClosePopUp(); }, Tied([this, room] {
            UIWindow::ClosePopUp();
            ChangeRoom(room);
        }),
        Get("Cancel"), Get("Confirm"));
    UIMessageBox::MustBeSeen();
}

// The cover stays until the lobby shows the new room.
void UIChallengeRoomList::ChangeRoom(int room) {
    constexpr float TimeOut = 25;
    UILoading::ShowLoading({}, TimeOut);
    ChallengeResults::Instance->ChangeChallengeRoom(
        room, Tied([this] {
            Close();
            RankManager::Instance->ClearCache();
            UIChallengeList::InitCloudData();
            Timer::AddDelayFunc(Tied([] { return !RankManager::Instance->IsLoadingRank(); }),
                                [] { UILoading::HideLoading(); });
        }),
        Tied([] {
            UILoading::HideLoading();
            UIMessageBox::Show(Get("TxtJoinRoomFailed"), true);
        }));
}
