// Decides which offer, reward or notice is due for a player who comes to the map, and lets its window wait in the
// queue (ui/MapPopManager.h). Each kind keeps some time between two offers; those times are forgotten at the end of a
// run.
#pragma once

class MapOffers {
public:
    // Those that answer tell whether something waits in the queue.
    static void PopNewVersion();
    static bool PopActivite();
    // Somebody else has announced the festival; it isn't announced again soon.
    static void ActivityPopped();
    static void PopNewNotice();
    // Once closed, it waits for the next start or day; the player has a button for it.
    static bool PopDailyReward();
    // Once a day by itself, or because the player asks.
    static void PopDailyTasks(bool popOnce);
    // A present for one who comes back.
    static void PopNoticaions();
    static void PopGiftBag(bool withSpace);
    // What the last challenge has earned, until the player takes it.
    static void PopChallengeReward();
    static void PopStartChallenge();
    static bool PopStartChallengeFromNormalGame();
    static void PopLuckyDraw();
    // The ads want to know whether the player agrees to their data being used.
    static void PopGdprWindow();

    // What greets a player whose record is known: after the log-in, or, without a back end, on the way from the title.
    static void AfterLogin();
    // What a level is followed by, when the player has left it.
    static void AfterLevel(bool wasNormalLevel);
    // The same for the window of a player without hearts.
    static void AfterHearts();

    // The times since the last offers begin anew.
    static void Forget() { m_lastPopActivity = m_lastPopGiftPackTime = m_challengePopSpace = 0; }

    // The operator has announced one; the challenge can't be played without it.
    static inline bool HasNewVersion = false;

private:
    // The next invitation after a level has to wait.
    static bool InviteToChallenge();

    static inline double m_lastPopActivity = 0, m_lastPopGiftPackTime = 0, m_challengePopSpace = 0;
};
