// What other players have sent: hearts, requests for some, wishes to be friends. Reading a message carries out what it
// is about, whatever becomes of the window that shows it; then the message is gone on every device.
#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "cloud/CloudGameUser.h"
#include "cloud/CloudMessageData.h"
#include "core/Freshness.h"
#include "engine/base/Event.h"
#include "engine/base/Life.h"

// What has become of a message that was read.
enum class ReadAnswer {
    Done,
    Gone,           // another device has read it
    HeartsFull,     // no more hearts from friends today; the message stays, as with all that follow
    GiftsFull,      // no more hearts for friends today
    OwnListFull,    // no more friends
    OtherListFull,  // the same, for the one who asks
    NoAnswer,       // it can be tried again
};

class Inbox : public engine::Living {
public:
    static inline Inbox* Instance = nullptr;
    Inbox();
    ~Inbox();

    using Message = std::shared_ptr<CloudMessageData>;
    using Answered = engine::Callback<void(ReadAnswer answer)>;

    // Messages came, went, or were read.
    engine::Event<> Changed;

    // Those that a player can act on, in their order; none while nobody is logged in.
    static std::vector<Message> Shown();
    // Asks for new ones, and for what friends have reached since. Whoever looks at them may ask in every frame: it
    // becomes a question every few seconds.
    void Load();
    // The messages were loaded with the player's record.
    void Refresh();
    // Shows so many of today's suggested players as if they wanted to be friends, in this run alone. Whoever is
    // accepted is asked.
    void SuggestFriends(size_t count);

    // Carries out what the message asks for or brings. One that is being read, or was, counts as gone.
    void Read(const Message& message, const Answered& answer);
    // Throws it away; its sender hears nothing.
    void Dismiss(const Message& message);
    // What was read in this run or an earlier one, and the back end hasn't confirmed: asks for it once more, and
    // whether it is under way, or still to come.
    void TakeLate();
    bool IsTaking() const { return !m_taking.empty(); }
    static bool HasLate();

    // Sends a message to another player. One of the two runs in the end.
    static void UploadGameMessage(const std::string& userId, KiiMsgType type, const std::string& data,
                                  engine::Call onSuccess, engine::Call onError);

private:
    // Takes the message off the back end, and what it brings with it: Done for one device alone, else Gone or NoAnswer.
    void Take(const Message& message, const Answered& taken);
    static void Receive(const CloudMessageData& message);
    void CountFirst(const Message& message, const Answered& answer, const std::function<void()>& next);
    void TakeHeart(const Message& message, const Answered& answer);
    void Reply(const Message& message, KiiMsgType type, const Answered& answer);
    void Accept(const Message& message, const Answered& answer);
    // The answer is given, or has failed: the message leaves the list, or can be read again.
    void End(const Message& message, ReadAnswer result, const Answered& answer);
    void Forget(const Message& message);
    // Of friends who have helped. Nobody has to read them.
    void HearNews();

    std::vector<Message> m_suggested;
    std::set<std::string> m_read;    // ids of those that are gone, also where an older answer still brings them
    std::set<std::string> m_taking;  // whose deletion is under way
    int m_heartsUnderWay = 0, m_giftsUnderWay = 0;  // not counted yet
    bool m_isLoading = false;
    Freshness m_freshness;
};
