#include "modes/UIChallengeRoomList.h"

#include <algorithm>

#include "cloud/SocialHeadTexture.h"
#include "core/Timer.h"
#include "engine/scene/Button.h"
#include "engine/scene/Label.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Localization.h"
#include "engine/scene/Sprite.h"
#include "modes/ChallengeManager.h"
#include "modes/UIChallengeList.h"
#include "play/ChallengeRun.h"
#include "social/Player.h"
#include "social/RankManager.h"
#include "ui/PlayerName.h"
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
    return engine::Localization::Format(Get("ChallengeRoomText"),
                                        {std::to_string(room > FirstRoom ? room - FirstRoom : room)});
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
    m_roomItem = mUIObject.Find("RoomItem1");
    m_roomItem.SetActive(false);
    AddButtonClick("CloseBtn", [this] { Close(); });
    for (int filter = 0; filter <= static_cast<int>(FilterType::Star3); ++filter)
        AddButtonClick("TargetMode" + std::to_string(filter),
                       [this, filter] { RefreshData(static_cast<FilterType>(filter)); });
}

void UIChallengeRoomList::OnShow() {
    UIWindow::OnShow();
    RefreshData(FilterType::Recomanded);
    RefreshMyItem();
}

void UIChallengeRoomList::RefreshData(FilterType filter) {
    for (const engine::Object row : m_roomItemList) row.Destroy();
    m_roomItemList.clear();
    std::vector<CloudRoom> rooms = ChallengeResults::Instance->ChallengeRooms;
    std::ranges::stable_sort(rooms, std::greater(), &CloudRoom::EmptyPosition);
    for (const CloudRoom& room : rooms) {
        const bool fits = filter == FilterType::Recomanded || room.Area == static_cast<int>(filter) - 1;
        if (room.RoomId == OwnRoom() || room.State == 0 || !fits) continue;
        m_roomItemList.push_back(m_roomItem.CloneInPlace());
        RefreshItem(m_roomItemList.back(), room);
    }
    GetChildComponent<engine::Grid>("Rows")->Reposition();
    mUIObject.Find("NoRoomLabel").SetActive(m_roomItemList.empty());
}

void UIChallengeRoomList::RefreshItem(engine::Object row, const CloudRoom& room) {
    constexpr int Many = 500, Few = 200, Levels = 3;
    row.SetActive(true);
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
