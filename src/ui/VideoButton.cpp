/*
 * Ties a video and its reward to a button. A poll on the timer notices when the window appears and
 * shows the button by what the ads adapter and the offer's own condition say. A tap goes through
 * the optional question to the video.
 */
#include "ui/VideoButton.h"

#include "core/GameEnviroment.h"
#include "core/GlobalVars.h"
#include "core/Timer.h"

// The id is read from m_offer, not from the moved parameter, so m_offer must stay declared before
// m_id.
VideoButton::VideoButton(Offer offer, UIWindow* window)
    : m_offer(std::move(offer)), m_id(GameEnviroment::Instance().GetAdsId(m_offer.Placement)), m_window(window) {}

VideoButton::VideoButton(UIWindow& window, std::string_view button, Offer offer)
    : VideoButton(std::move(offer), &window) {
    m_button = window.AddButtonClick(button, [this] { Tap(); });
    m_board = m_offer.Board.empty() ? m_button->Owner() : window.mUIObject.Find(m_offer.Board);
    Timer::AddIntervalFunc(Tied([this] {
        Watch();
        return false;
    }));
}

void VideoButton::Watch() {
    const bool isSeen = m_window->Visible(), appears = isSeen && !m_wasSeen;
    m_wasSeen = isSeen;
    if (appears)
        Refresh();
    else if (isSeen)
        Show();
}

void VideoButton::Refresh() {
    m_asked.reset();
    // Without a button there is nothing to show; the dropped answer makes the next CanPlay ask
    // anew.
    if (m_button) Show();
}

void VideoButton::Show() {
    const bool canPlay = CanPlay();
    if (m_offer.WithoutVideo == Look::Hidden) return m_board.SetActive(canPlay);
    m_board.SetActive(!GameEnviroment::Instance().AdsPlatform.empty());
    m_button->SetEnabled(canPlay);
}

bool VideoButton::CanPlay() {
    return HasVideo() && (!m_offer.IsOffered || m_offer.IsOffered());
}

bool VideoButton::HasVideo() {
    constexpr double Pause = 1;
    IAdsAdapter& ads = GlobalVars::Ads();
    const double now = Timer::GetSysTimeSinceStartUp();
    // An answer got at 10.0 s holds until 11.0 s, unless an ad ends in between and changes the
    // count.
    if (m_asked && now - *m_asked < Pause && m_endedAds == ads.EndedAds) return m_hasVideo;
    m_asked = now;
    m_endedAds = ads.EndedAds;
    return m_hasVideo = ads.CanPlayVideo(m_id);
}

void VideoButton::Tap() {
    if (!m_offer.Question) return Play();
    VideoTip::Current().ShowADTip(m_offer.Question(), WhileThere([this] { Play(); }), WhileThere(m_offer.Declined));
}

// What the video would pay for may have been paid otherwise, while the player was asked.
void VideoButton::Play() {
    if (m_offer.IsOffered && !m_offer.IsOffered()) return;
    if (m_offer.Begins) m_offer.Begins();
    GlobalVars::Ads().ShowVideo(WhileThere(m_offer.Reward), m_id);
}

engine::Call VideoButton::WhileThere(std::function<void()> call) const {
    // An empty function stays an empty call instead of being wrapped into one with nothing to run.
    if (!call) return {};
    return m_window != nullptr ? engine::Call(m_window->WhileOpen(std::move(call))) : Tied(std::move(call));
}
