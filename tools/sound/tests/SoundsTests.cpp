/*
 * Checks the way from recipe text to sound by measuring the result instead of comparing samples.
 * Helpers write a small recipe to a temporary file, count a rendered wave's zero passes to get its
 * pitch, and filter it as a phone's speaker would. Two tests read the shipped recipes under
 * PROJECT_ROOT instead, so a changed asset can fail them without a change in code.
 */
#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <numbers>

#include <gtest/gtest.h>

#include "SoundFile.h"

namespace {

std::filesystem::path WriteRecipe(const std::string& text) {
    // A folder for each test, since they run side by side.
    const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / ("sounds-" + test);
    std::filesystem::create_directories(folder);
    const std::filesystem::path file = folder / "Test.recipe";
    // The unnamed stream closes at the end of this statement, so the text is on disk before a
    // reader opens it. A second call in the same test replaces the first recipe.
    std::ofstream(file) << text;
    return file;
}

// How often the wave passes zero upwards, in Hz.
double HeardPitch(const Recording& recording) {
    int passes = 0;
    // Strictly below, then at or above: a sample of exactly zero counts once, and silence not at
    // all. Only the left side is heard.
    for (size_t i = 1; i < recording.Left.size(); ++i) passes += recording.Left[i - 1] < 0 && recording.Left[i] >= 0;
    return passes * double(SampleRate) / double(recording.Left.size());
}

// A phone's speaker gives little else than 500 to 2500 Hz.
void KeepWhatAPhoneGives(std::vector<float>& wave) {
    // The share of the gap a one-pole filter closes per sample: about 0.30 for 2500 Hz and 0.07
    // for 500 Hz.
    const auto part = [](double pitch) { return 1 - std::exp(-2 * std::numbers::pi * pitch / SampleRate); };
    double low[2]{}, high[2]{};
    for (float& sample : wave) {
        double value = sample;
        for (double& past : low) value = past += part(2500) * (value - past);
        // Two poles each way make the edges steeper. Here the slow part is taken away, where the
        // line above keeps it.
        for (double& past : high) value -= past += part(500) * (value - past);
        sample = static_cast<float>(value);
    }
}

double LoudnessOnAPhone(const std::string& name) {
    // Render has already brought the sound to its recipe's loudness, so what differs afterwards
    // comes from the filter.
    Recording recording = Render(ReadRecipe(PROJECT_ROOT "/assets/sound/" + name + ".recipe")[0]);
    KeepWhatAPhoneGives(recording.Left);
    KeepWhatAPhoneGives(recording.Right);
    return MeasureLoudness(recording, false);
}

}  // namespace

// Every shipped sound is as loud as its recipe says, and none clips.
TEST(Sounds, ShippedOnesAreEvenAndClean) {
    int sounds = 0;
    for (const auto& file : std::filesystem::directory_iterator(PROJECT_ROOT "/assets/sound")) {
        for (const Score& score : ReadRecipe(file.path())) {
            if (score.Length > 0) continue;  // tunes take long; the next test has a short one
            const Recording recording = Render(score);
            EXPECT_NEAR(MeasureLoudness(recording, false), score.Loudness, 0.5) << score.Name;
            const auto [low, high] = std::minmax_element(recording.Left.begin(), recording.Left.end());
            EXPECT_LT(std::max(-*low, *high), 0.96f) << score.Name;
            EXPECT_LT(std::abs(recording.Left.back()), 0.02f) << score.Name << " breaks off";
            ++sounds;
        }
    }
    // Without this, a folder with no recipes would pass.
    EXPECT_GT(sounds, 30);
}

TEST(Sounds, BlastsAreLouderThanAMatchOnAPhoneToo) {
    const double match = LoudnessOnAPhone("Eat");
    // Six dB more is about twice the amplitude.
    for (const char* blast : {"LineBomb", "BombX", "BlockBomb", "BigBomb", "Bomb", "AllColors", "Fire"})
        EXPECT_GT(LoudnessOnAPhone(blast), match + 6) << blast;
    // Nor is anything lost that the board does.
    for (const char* sound : {"Drop", "Stone", "Jelly", "EatCream", "EatHex", "CreateCream", "MoveFailed"})
        EXPECT_GT(LoudnessOnAPhone(sound), match - 4) << sound;
}

TEST(Sounds, NotationPlaysTheWrittenNotes) {
    const auto scores =
        ReadRecipe(WriteRecipe("tempo 120 2\n"
                               "instrument a sine decay=0 attack=0.001 release=0.001\n"
                               "section one\n"
                               "a a4 - - - | a4 - - -\n"
                               "play one one\n"));
    ASSERT_EQ(scores.size(), 1u);
    // Two bars of four steps, played twice, are sixteen steps of a quarter second. A dash adds no
    // voice, which leaves four.
    EXPECT_DOUBLE_EQ(scores[0].Length, 4);
    EXPECT_EQ(scores[0].Voices.size(), 4u);
    EXPECT_NEAR(HeardPitch(Render(scores[0])), 440, 2);
}

TEST(Sounds, StringsAreInTune) {
    for (const double pitch : {220.0, 659.3, 1046.5}) {
        const std::string note = std::to_string(pitch);
        // The low limit weakens the upper tones, which could add zero passes of their own. At
        // 1046.5 Hz a round takes 42.14 samples; rounded to 42 it would sound at 1050 Hz and fail.
        const auto scores = ReadRecipe(WriteRecipe("voice pluck " + note + " length=1 decay=0 low=500\n"));
        EXPECT_NEAR(HeardPitch(Render(scores[0])), pitch, 1.5);
    }
}

TEST(Sounds, ABarBeginsStrongestHoweverLongItIs) {
    const auto scores =
        ReadRecipe(WriteRecipe("tempo 120 2\ninstrument a sine\nsection waltz\n"
                               "a c4 c4 c4 c4 c4 c4 | c4 c4 c4 c4 c4 c4 | c4 c4 c4 c4 c4 c4\nplay waltz\n"));
    const std::vector<Voice>& notes = scores[0].Voices;
    // Odd places in the bar fall between the beats, as the tempo line gives each beat two steps.
    for (size_t bar = 0; bar < notes.size(); bar += 6)
        for (size_t after = 1; after < 6; after += 2) EXPECT_GT(notes[bar].Volume, notes[bar + after].Volume);
}

TEST(Sounds, AFamilyIsOneRecipeInSeveralPitches) {
    const auto scores = ReadRecipe(WriteRecipe("family Low=0 High=12\nvoice sine a3 length=1 decay=0\n"));
    ASSERT_EQ(scores.size(), 2u);
    EXPECT_EQ(scores[1].Name, "High");
    // Twelve semitones double the pitch, here from 220 to 440 Hz.
    EXPECT_NEAR(HeardPitch(Render(scores[1])), 2 * HeardPitch(Render(scores[0])), 3);
}

// The last page of a compressed sound says how many samples there are.
TEST(Sounds, FilesAreSmallAndWhole) {
    const std::filesystem::path folder = WriteRecipe("").parent_path();
    std::vector<float> wave(static_cast<size_t>(1.5 * SampleRate));
    for (size_t i = 0; i < wave.size(); ++i) wave[i] = std::sin(i * 0.05f) / 2;
    WriteSound({wave, wave}, folder, "Tone");
    std::ifstream stream(folder / "Tone.ogg", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(stream), {});
    int64_t counted = 0;
    // In an Ogg page the sample position is eight bytes, little-endian, six bytes after the page's
    // start; the copy relies on a machine of the same byte order.
    std::memcpy(&counted, &bytes.at(bytes.rfind("OggS") + 6), sizeof counted);
    EXPECT_EQ(counted, wave.size());
    // 66150 samples must fit in about 16 kB, a sixteenth of their size as 16-bit stereo.
    EXPECT_LT(bytes.size(), wave.size() / 4);
}

TEST(Sounds, MistakesNameTheirLine) {
    // Each text has a good first line and its mistake in the second: an unknown shape, a length
    // that is no number, an unknown word.
    for (const char* text : {"voice sine\nvoice sinus", "voice sine\nvoice sine length=long", "voice sine\nwaltz"}) {
        try {
            ReadRecipe(WriteRecipe(text));
            ADD_FAILURE() << text;
        } catch (const RecipeError& error) {
            EXPECT_NE(std::string(error.what()).find("Test.recipe:2: "), std::string::npos) << error.what();
        }
    }
}
