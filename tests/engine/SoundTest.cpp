/*
 * Checks effects and music without a sound device, on a clock that the test moves itself. SetUp
 * writes small files that have little more than a length, and Pass advances m_now in short steps,
 * calling Sound::Update after each as a running game would. Tests then ask what is playing, which
 * track is current and how far it has come. Sound's state is static, so TearDown stops the music
 * and turns both switches on again.
 */
#include <fstream>

#include <gtest/gtest.h>

#include "engine/app/Sound.h"
#include "engine/base/Log.h"
#include "engine/base/TemporaryFolder.h"
#include "engine/base/Time.h"

namespace engine {

// Without a device, sounds keep their times alone; that is what a scripted run hears.
class SoundTest : public testing::Test {
protected:
    void SetUp() override {
        Log::SetSink([this](Log::Level, std::string_view message) { m_log += message; });
        Time::SetSource({{}, {}, [this] { return m_now; }});
        for (const char* name : {"Pop", "Map", "Level"}) WriteSound(name, 0.5);
        WriteSound("Long", 2);
        Sound::SetFolder(m_folder.Path());
        Sound::Update();
    }
    void TearDown() override {
        Sound::StopMusic();
        Sound::EnableEffects(true);
        Sound::EnableMusic(true);
        // The time source and the log sink both point into this fixture, so they are replaced
        // before it is destroyed.
        Time::SetSource({});
        Log::SetSink({});
    }
    // Only its length matters: the last page counts the samples.
    void WriteSound(const std::string& name, double seconds) {
        std::string ogg = "OggS-first page-OggS\0\4";
        const auto samples = static_cast<int64_t>(seconds * 44100);
        // In an Ogg page the position follows the four letters and two more bytes. 0.5 seconds
        // give 22050 samples, 2 seconds 88200.
        ogg.resize(ogg.rfind("OggS") + 6);
        // The temporary stream closes at the end of the statement, so the file is complete when
        // Sound reads it.
        std::ofstream(m_folder / (name + ".ogg"))
            << ogg.append(reinterpret_cast<const char*>(&samples), sizeof samples);
    }
    void Pass(double seconds) {
        // Sums of 0.05 can end a rounding error below the target; the margin avoids an extra step,
        // so Pass(0.3) makes six updates.
        for (const double end = m_now + seconds; m_now < end - 1e-9;) {
            m_now += 0.05;
            Sound::Update();
        }
    }
    engine::TemporaryFolder m_folder;
    std::string m_log;
    double m_now = 100;
};

TEST_F(SoundTest, EffectsEndAndPausedOnesWait) {
    Sound::Play("Pop");
    Pass(0.3);
    EXPECT_TRUE(Sound::IsPlaying("Pop"));
    Sound::PauseAll();
    EXPECT_FALSE(Sound::IsPlaying("Pop"));
    // Paused time does not count: 0.3 seconds before and 0.3 after make 0.6, more than the 0.5 of
    // Pop.
    Pass(5);
    Sound::ResumeAll();
    EXPECT_TRUE(Sound::IsPlaying("Pop"));
    Pass(0.3);
    EXPECT_FALSE(Sound::IsPlaying("Pop"));
}

TEST_F(SoundTest, LongerOnesLastLonger) {
    Sound::Play("Long");
    Pass(1.9);
    EXPECT_TRUE(Sound::IsPlaying("Long"));
    Pass(0.2);
    EXPECT_FALSE(Sound::IsPlaying("Long"));
}

TEST_F(SoundTest, MusicFadesOutAndTheNextTrackIsNotHurt) {
    Sound::PlayMusic("Map");
    Sound::StopMusic(1);
    Pass(0.5);
    EXPECT_EQ(Sound::CurrentMusic(), "Map");
    // A track that fades out is still the current one but no longer counts as playing.
    EXPECT_FALSE(Sound::IsPlaying("Map"));
    Pass(0.6);
    EXPECT_EQ(Sound::CurrentMusic(), "");

    Sound::PlayMusic("Map");
    Sound::StopMusic(1);
    Sound::PlayMusic("Level");
    // Long enough for the fade of Map to have ended, which must not stop Level. Level lasts 0.5
    // seconds, so it also has to repeat.
    Pass(3);
    EXPECT_TRUE(Sound::IsPlaying("Level"));
    Sound::PauseAll(0.5);
    EXPECT_TRUE(Sound::IsMusicPaused());
    Sound::ResumeAll(0.5);
    EXPECT_FALSE(Sound::IsMusicPaused());
    EXPECT_TRUE(Sound::IsPlaying("Level"));
}

TEST_F(SoundTest, ATrackThatIsCutOffFadesBeforeTheNextOne) {
    Sound::PlayMusic("Level");
    Pass(1);
    Sound::PlayMusic("Map");
    EXPECT_EQ(Sound::CurrentMusic(), "Level");
    // The track asked for counts as playing at once, although the old one stays current during its
    // short fade.
    EXPECT_TRUE(Sound::IsPlaying("Map"));
    Pass(0.1);
    EXPECT_EQ(Sound::CurrentMusic(), "Map");

    // A pause that comes in between holds the next one.
    Pass(1);
    Sound::PlayMusic("Level");
    Sound::PauseAll();
    Pass(1);
    EXPECT_FALSE(Sound::IsPlaying("Level"));
    Sound::ResumeAll();
    EXPECT_TRUE(Sound::IsPlaying("Level"));

    // Nor does it come when all is to be silent.
    Pass(1);
    Sound::PlayMusic("Map");
    Sound::StopMusic(0.5);
    Pass(1);
    EXPECT_EQ(Sound::CurrentMusic(), "");
}

TEST_F(SoundTest, ATrackGoesOnWhereItStopped) {
    Sound::PlayMusic("Level");
    Pass(45);
    Sound::PauseAll();
    Pass(30);
    Sound::ResumeAll();
    Sound::StopMusic(1);
    Pass(2);
    Sound::PlayMusic("Map");
    EXPECT_EQ(Sound::MusicPlace(), 0);
    Pass(10);
    Sound::PlayMusic("Level");
    Pass(0.1);
    // 45 seconds plus the 1 of the fade; the 30 paused ones do not count. The place is not cut to
    // the 0.5 seconds of the file.
    EXPECT_NEAR(Sound::MusicPlace(), 46, 0.1);
}

TEST_F(SoundTest, SwitchesAndMissingSounds) {
    Sound::EnableMusic(false);
    Sound::PlayMusic("Map");
    EXPECT_FALSE(Sound::IsPlaying("Map"));
    Sound::EnableEffects(false);
    Sound::Play("Pop");
    EXPECT_FALSE(Sound::IsPlaying("Pop"));
    Sound::EnableEffects(true);
    Sound::Play("Nowhere");
    Sound::Play("Nowhere");
    // Two attempts give one message, and as m_log collects every level, nothing else was logged
    // either.
    EXPECT_EQ(m_log, "no sound Nowhere");
}

}  // namespace engine
