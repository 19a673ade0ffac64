// The player's friends, as his record on the back end has them: who they are, how one becomes or stops to be one, and
// that something has changed. A friendship is there for both or for neither, and the back end makes it.
//
//     FriendList::Instance->Changed.Add(Tied([this] { RefreshFriends(); }));
//     FriendList::Instance->AgreeToBeFriend(message.FromUserId, Tied([this](FriendAnswer answer) { Tell(answer); }));
#pragma once

#include <memory>
#include <set>
#include <string>
#include <vector>

#include "cloud/CloudFriendData.h"
#include "cloud/CloudGameUser.h"
#include "cloud/CloudMessageData.h"
#include "engine/base/Event.h"
#include "engine/base/Life.h"

// What has become of a wish to be friends.
enum class FriendAnswer {
    Friends,        // now, or already before
    Asked,          // the other one has a request, and decides
    OwnListFull,    // the request that was to be accepted stays
    OtherListFull,  // the same
    Nobody,         // there is no such player
    NoAnswer,       // it can be tried again
};

class FriendList : public engine::Living {
public:
    static inline FriendList* Instance = nullptr;
    FriendList();
    ~FriendList();

    using Friend = std::shared_ptr<CloudFriendData>;
    using Answered = engine::Callback<void(FriendAnswer answer)>;

    // Of those made in the game; the ones of the social platform don't count.
    static constexpr int MostFriends = 20;

    // Somebody came or went, or has made progress.
    engine::Event<> Changed;

    // In their order; none while nobody is logged in.
    static const std::vector<Friend>& All();
    // Null for everybody else.
    static Friend GetFriend(const std::string& userId);
    static bool IsFull();

    // Accepts a request, or takes back the friendship of one who still has the player on his list. Where the other has
    // done neither, he is asked.
    void AgreeToBeFriend(const std::string& userId, const Answered& answer);
    // The same for a player whose number was typed in.
    void SendAddGameFriendRequest(int numberId, const Answered& answer);
    // Ends the friendship on both sides. The friend leaves the list with the answer; one of the two runs.
    void DeleteFriend(const std::string& userId, engine::Call onSuccess, engine::Call onError);
    // The back end has told that he is none any more.
    void Forget(const std::string& userId);

    // Fetches what all friends have reached since.
    void SyncFriendsDatas();

    // From when on a friend can be asked for that again: for a heart, or for help of any kind.
    static engine::DateTime RestsUntil(const Friend& one, KiiMsgType wish);
    bool CanBeAsked(const Friend& one, KiiMsgType wish) const;
    // Sends him the wish. Once it has gone out, he rests for a day; one of the two runs.
    void Ask(const Friend& one, KiiMsgType wish, const std::string& data, engine::Call onSuccess, engine::Call onError);
    // The same day, without a message.
    void LetRest(const std::string& userId, KiiMsgType wish);

private:
    void AskForFriendship(const std::string& userId, const Answered& answer);
    void TakeSynced(const engine::Json& records, const std::vector<Friend>& before);
    void Append(const Friend& made);

    std::set<std::string> m_asked;  // ids of friends to whom a wish is on its way
};
