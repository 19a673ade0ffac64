// Reveals a text letter by letter, with a pause after each sentence, on a clock that goes on while the game stands.
#pragma once

#include <functional>

#include "engine/scene/Label.h"

class ZintarTypewriterEffect : public engine::Component {
public:
    int charsPerSecond = 320;  // at most one letter a frame comes

    // The action runs once, in the frame after the last letter.
    void Play(const std::string& text, std::function<void()> callWhenFinished);
    // Forgets the action.
    void Clear() { CallWhenFinished = nullptr; }
    void ImmediatelyCompleteAnime();

    void OnUpdate() override;
    static void Describe(engine::Fields& fields) {
        fields.Add("charsPerSecond", &ZintarTypewriterEffect::charsPerSecond);
    }

private:
    // The length of the colour tag that begins there; 0 for none.
    size_t TagLength() const;

    engine::Ref<engine::Label> mLabel;
    std::string mText;
    size_t mOffset = 0;    // in bytes
    double mNextChar = 0;  // in real time
    std::function<void()> CallWhenFinished;
};
