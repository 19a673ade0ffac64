#include "engine/scene/Tween.h"

namespace engine {

void Tween::AdvanceAll(float seconds, Object below) {
    Running().Each([&](Tween& tween) {
        if (!below || tween.Owner().IsBelow(below)) Guard("tween", [&] { tween.Advance(seconds); });
    });
}

void Tween::OnEnable() {
    m_waited = 0;
    m_fresh = true;
    Running().Add(*this);
}

void Tween::OnDisable() {
    Running().Remove(*this);
}

void Tween::Play(bool forward) {
    m_forward = forward;
    SetEnabled(true);
}

void Tween::ResetToBeginning() {
    SetFactor(m_forward ? 0.0f : 1.0f);
    m_waited = 0;
    m_fresh = true;
}

void Tween::Restart() {
    m_forward = true;
    ResetToBeginning();
    SetEnabled(true);
}

void Tween::SetFactor(float factor) {
    m_factor = std::clamp(factor, 0.0f, 1.0f);
    Sample(m_factor);
}

void Tween::Sample(float factor) {
    Apply(Ease.At(factor));
}

void Tween::Advance(float seconds) {
    if (m_fresh) {
        m_fresh = false;
        seconds = 0;
    }
    if (m_waited < Delay) {
        m_waited += seconds;
        if (m_waited < Delay) return;
        seconds = m_waited - Delay;
    }
    const float step = Duration > 0 ? seconds / Duration : 1;
    if (Style == TweenStyle::Once) {
        m_factor = std::clamp(m_factor + (m_forward ? step : -step), 0.0f, 1.0f);
        Sample(m_factor);
        if (m_factor != (m_forward ? 1.0f : 0.0f)) return;
        SetEnabled(false);
        const auto finished = m_finished;  // the actions may change the list
        if (finished)
            for (const auto& action : *finished) Guard("end of a tween", action);
        return;
    }
    if (Style == TweenStyle::Loop) {
        m_factor += m_forward ? step : -step;
        if (m_factor > 1 || m_factor < 0) m_factor -= std::floor(m_factor);
    } else {
        const float there = std::fmod((m_forward ? m_factor : 2 - m_factor) + step, 2.0f);  // back again from 1 to 2
        m_forward = there <= 1;
        m_factor = m_forward ? there : 2 - there;
    }
    Sample(m_factor);
}

void Tween::AddFinished(std::function<void()> action) {
    // A list that is running stays as it is.
    m_finished = m_finished ? std::make_shared<std::vector<std::function<void()>>>(*m_finished)
                            : std::make_shared<std::vector<std::function<void()>>>();
    m_finished->push_back(std::move(action));
}

void Tween::SetFinished(std::function<void()> action) {
    ClearFinished();
    if (action) AddFinished(std::move(action));
}

void Tween::ClearFinished() {
    m_finished = nullptr;
}

void Tween::Describe(Fields& fields) {
    fields.Add("duration", &Tween::Duration)
        .Add("delay", &Tween::Delay)
        .Add("style", &Tween::Style, {"Once", "Loop", "PingPong"})
        .Add("ease", &Tween::Ease);
}

void TweenPosition::Apply(float part) {
    Owner().SetLocalPosition(Lerp(From, To, part));
}
void TweenScale::Apply(float part) {
    Owner().SetLocalScale(Lerp(From, To, part));
}
void TweenRotation::Apply(float part) {
    Owner().SetLocalAngles(Lerp(From, To, part));
}

void TweenAlpha::Apply(float part) {
    if (!m_widget) m_widget = Owner().Get<Widget>();
    if (m_widget)
        m_widget->SetAlpha(Lerp(From, To, part));
    else
        SetAlphaOf(Owner(), Lerp(From, To, part));
}

void TweenColor::Apply(float part) {
    if (!m_widget) m_widget = Owner().Get<Widget>();
    if (m_widget) m_widget->SetColor(Lerp(From, To, part));
}

void TweenBar::Apply(float part) {
    if (!m_bar) m_bar = Owner().Get<ProgressBar>();
    m_bar->SetValue(Lerp(From, To, part));
}

}  // namespace engine
