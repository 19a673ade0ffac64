/*
 * Plays one effect copy on a clock of its own, which starts at minus the delay and is at zero when
 * the effect begins. Prepare stores the path and hides the object; Begin shows it and restarts its
 * tweens, clips and particles, either at once or from the Advance that crosses zero. After that
 * each Advance has Place work out the position from the curves, until the clock has passed
 * Seconds. Collect gathers the parts once, so the same copy can be prepared again and again.
 */
#include "boardview/BoardEffect.h"

#include "board/GameBlock.h"

void BoardEffect::Describe(engine::Fields& fields) {
    fields.Add("seconds", &BoardEffect::Seconds)
        .Add("way", &BoardEffect::Way)
        .Add("rise", &BoardEffect::Rise)
        .Add("sway", &BoardEffect::Sway)
        .Add("reaches", &BoardEffect::Reaches)
        .Add("turns", &BoardEffect::Turns);
}

void BoardEffect::Collect() {
    if (m_collected) return;
    m_collected = true;
    Owner().GetAll(m_tweens);
    Owner().GetAll(m_clips);
    Owner().GetAll(m_particles);
    Owner().GetAll(m_pictures);
    // Counting stops at the first number without a part: with Digit1, Digit2 and Digit4 only two
    // are found.
    for (int digit = 1; const auto part = Owner().Get<engine::Sprite>("Digit" + std::to_string(digit)); ++digit)
        m_digits.push_back(part);
    std::erase_if(m_pictures, [](const auto& sprite) { return sprite->Owner().Name() != "Picture"; });
}

void BoardEffect::Warm() {
    Collect();
    for (const auto& system : m_particles) {
        system->Play(false);
        system->StopEmitting(false);
    }
    for (const auto& clip : m_clips)
        if (clip->Default) {
            clip->Play();
            clip->Rewind();
        }
}

void BoardEffect::TakeColor(int color) {
    // In colour 3 "Crumb1" becomes "Crumb3", while a name with another ending stays. The result no
    // longer ends in 1, so a copy can't be recoloured later.
    const auto recolored = [color](const std::string& name) {
        return name.ends_with('1') ? name.substr(0, name.size() - 1) + std::to_string(color) : name;
    };
    for (const auto& sprite : Owner().GetAll<engine::Sprite>()) sprite->SetSprite(recolored(sprite->SpriteName()));
    for (const auto& system : Owner().GetAll<engine::ParticleSystem>())
        system->SpriteName = recolored(system->SpriteName);
}

void BoardEffect::Prepare(engine::Vector3 from, engine::Vector3 to, std::string_view picture, float delay,
                          float speed) {
    Collect();
    m_from = from;
    m_to = to;
    m_time = -delay;
    // With a speed of zero or less the clock would never pass Seconds, so 1 is used.
    m_speed = speed > 0 ? speed : 1;
    if (!picture.empty())
        for (const auto& sprite : m_pictures) sprite->SetSprite(picture);
    Owner().SetActive(false);
    if (delay <= 0) Begin();
}

// The digits stand side by side, with their middle at the effect's.
void BoardEffect::ShowNumber(std::string_view family, int number) {
    PieceName text("");
    text += number;
    const std::string_view digits = text;
    const int count = std::min(static_cast<int>(digits.size()), static_cast<int>(m_digits.size()));
    // Parts beyond the number's length are hidden, as a reused copy may have shown a longer one.
    // Two digits stand a third of a width left and right of the middle, three at -2/3, 0 and 2/3.
    for (int i = 0; i < static_cast<int>(m_digits.size()); ++i) {
        const engine::Ref<engine::Sprite>& part = m_digits[static_cast<size_t>(i)];
        part->Owner().SetActive(i < count);
        if (i >= count) continue;
        PieceName name(family);
        part->SetSprite(name += digits.substr(static_cast<size_t>(i), 1));
        // Two thirds of a digit's width are apart from the next.
        part->Owner().SetLocalX((static_cast<float>(i) - static_cast<float>(count - 1) / 2) * part->Width() * 2 / 3);
    }
}

void BoardEffect::LetGo() {
    for (const auto& sprite : m_pictures) sprite->Owner().SetActive(false);
}

void BoardEffect::Begin() {
    m_time = 0;
    for (const auto& sprite : m_pictures) sprite->Owner().SetActive(true);
    // Placed before it is shown, or it would appear where its last flight ended.
    Place();
    if (Reaches) Reach();
    Owner().SetActive(true);
    for (const auto& tween : m_tweens) tween->Restart();
    for (const auto& clip : m_clips) {
        clip->SetSpeed(m_speed);
        clip->Play();
    }
    for (const auto& system : m_particles) system->Play(false);
}

bool BoardEffect::Advance(float seconds) {
    const bool hadBegun = HasBegun();
    // The delay runs in plain seconds, and speed counts only from the beginning: 0.8 seconds at
    // speed 2 are over after 0.4.
    m_time += seconds * (hadBegun ? m_speed : 1);
    if (!HasBegun()) return true;
    if (!hadBegun) Begin();
    if (m_time > Seconds) return false;
    Place();
    return true;
}

void BoardEffect::Place() {
    engine::Vector3 place = Lerp(m_from, m_to, Way.At(m_time));
    place.y += Rise.At(m_time);
    const engine::Vector3 line = m_to - m_from;
    if (Sway != 0) {
        const float part = Way.At(m_time);
        // A parabola: nothing at both ends, the full Sway at half way, three quarters of it at a
        // quarter. On a line of (100, 0) a Sway of 30 shifts the middle by (0, 30).
        const float away = Sway * 4 * part * (1 - part);
        const float length = std::max(line.Length(), 1.0f);
        place += engine::Vector3(-line.y, line.x) * (away / length);
    }
    if (Turns) {
        const engine::Vector3 last = Owner().LocalPosition();
        // At time 0 the last position is still that of an earlier use, so the whole line gives the
        // direction. Steps of 0.01 or less keep the old angle.
        const engine::Vector3 step = m_time == 0 ? line : place - last;
        if (step.Length() > 0.01f) Owner().SetLocalAngleZ(engine::ToDegrees(std::atan2(step.y, step.x)) - 90);
    }
    Owner().SetLocalPosition(place);
}

void BoardEffect::Reach() {
    const engine::Ref<engine::Sprite> beam = Owner().Get<engine::Sprite>("Beam");
    if (!beam) return;
    const engine::Vector3 line = m_to - m_from;
    // Position and angle are relative to the effect at its start: a line of (60, 80) makes a beam
    // 100 wide with its place at (30, 40).
    beam->SetWidth(std::max(line.Length(), 1.0f));
    beam->Owner().SetLocalPosition(line / 2);
    beam->Owner().SetLocalAngleZ(engine::ToDegrees(std::atan2(line.y, line.x)));
}
