/*
 * Play gives the label its whole text with no letter shown and switches the component on. OnUpdate
 * then raises the count of shown letters until mOffset reaches the end, where it switches itself
 * off and runs the action.
 */
#include "tutorial/ZintarTypewriterEffect.h"

#include "engine/base/Time.h"

void ZintarTypewriterEffect::Play(const std::string& text, std::function<void()> callWhenFinished) {
    if (!mLabel) mLabel = Owner().Get<engine::Label>();
    mText = text;
    mOffset = 0;
    mLabel->SetText(text);
    mLabel->ShownLetters = 0;
    // OnUpdate divides by it.
    charsPerSecond = std::max(charsPerSecond, 1);
    CallWhenFinished = std::move(callWhenFinished);
    SetEnabled(true);
}

void ZintarTypewriterEffect::ImmediatelyCompleteAnime() {
    if (mText.empty()) return;
    mLabel->ShownLetters = -1;
    mOffset = mText.size();
}

// "[ff0000]" gives 8; a bracket that is never closed gives 0 and is shown as a letter.
size_t ZintarTypewriterEffect::TagLength() const {
    const size_t end = mText[mOffset] == '[' ? mText.find(']', mOffset) : std::string::npos;
    return end == std::string::npos ? 0 : end + 1 - mOffset;
}

void ZintarTypewriterEffect::OnUpdate() {
    constexpr std::string_view EndsOfSentences = "!.?\n";
    constexpr double Pause = 4;
    if (!mLabel) return;
    if (mOffset >= mText.size()) {
        mLabel->ShownLetters = -1;
        // Switched off and emptied before the action runs, so that the action may call Play again.
        SetEnabled(false);
        if (const auto finished = std::exchange(CallWhenFinished, nullptr)) finished();
        return;
    }
    if (engine::Time::RealTime() < mNextChar) return;
    if (const size_t tag = TagLength(); tag > 0) {
        mOffset += tag;
        return;
    }
    const bool endsSentence = EndsOfSentences.find(mText[mOffset]) != EndsOfSentences.npos;
    mNextChar = engine::Time::RealTime() + (endsSentence ? Pause : 1) / charsPerSecond;
    // A letter may have several bytes; the further ones begin with the bits 10.
    do ++mOffset;
    while (mOffset < mText.size() && (mText[mOffset] & 0xC0) == 0x80);
    ++mLabel->ShownLetters;
}
