#include "database/game_options.h"

#include <gtest/gtest.h>

#include <climits>
#include <fstream>

#include "core/disc_region.h"
#include "database/options_output.h"
#include "platform/testing.h"

namespace corvanta {
namespace {

using platform::settings::Key;
using platform::testing::set;

// Keeps what it is sent. Its picture was at 720, 60 before there were any options.
struct RecordingOutput : OptionsOutput {
    RecordingOutput() { setCurrent(*this); }

    void setMasterVolume(f32 level) override { masterVolume = level; }
    void setGroupVolumes(const GroupVolumes& levels) override {
        volumes = levels;
        ++volumesSent;
    }
    void setLanguage(i32 number) override { language = number; }
    Position picturePosition() override { return picture; }
    void setPicturePosition(Position position) override { picture = position; }

    f32 masterVolume = 0;
    GroupVolumes volumes;
    int volumesSent = 0;
    i32 language = -1;
    Position picture{720, 60};
};

TEST(GameOptions, TakeEffectWhenTheyAreMade) {
    RecordingOutput output;
    set(Key::Aspect, "2");
    const GameOptions options(true);

    EXPECT_EQ(options.widescreen, 1);
    EXPECT_EQ(options.audioMode, 1);
    EXPECT_EQ(options.difficulty, 1);
    EXPECT_EQ(options.levels[3].aiDifficulty, 3);

    EXPECT_EQ(output.masterVolume, 1);
    EXPECT_EQ(output.volumes.sfx, 0.5f);
    EXPECT_EQ(output.volumes.music, 0.5f);
    EXPECT_EQ(output.volumes.frontendMusic, 0.5f);
    EXPECT_EQ(output.volumes.commentaryTv, 1);
    EXPECT_EQ(output.volumes.commentaryPit, 1);
    EXPECT_EQ(output.language, 0);
    EXPECT_EQ(output.picture.x, 720);
    EXPECT_EQ(output.picture.y, 60);
}

TEST(GameOptions, OnlyHoldValuesWhenTheyAreNotApplied) {
    RecordingOutput output;
    const GameOptions options(false);
    EXPECT_EQ(output.volumesSent, 0);
    EXPECT_EQ(output.language, -1);
    EXPECT_EQ(options.levels[0].aiDifficulty, 1);
    EXPECT_EQ(options.levels[3].aiDifficulty, 1);
}

TEST(GameOptions, BeginInTheLanguageOfTheConsoleWhenTheDiscHasIt) {
    constexpr int europe = 0, america = 1, japan = 2;
    constexpr int english = 0, german = 1, french = 2, italian = 3, spanish = 4, japanese = 6;
    struct Case {
        int region;
        const char* console;
        int language;
    };
    RecordingOutput output;
    for (const Case& c : {Case{europe, "0", english},  // the console is Japanese
                          {europe, "1", english},
                          {europe, "2", french},
                          {europe, "3", spanish},
                          {europe, "4", german},
                          {europe, "5", italian},
                          {europe, "6", english},  // Dutch
                          {europe, "9", english},
                          {america, "2", english},
                          {japan, "0", japanese},
                          {japan, "1", english},
                          {japan, "2", japanese}}) {
        SCOPED_TRACE(::testing::Message() << "region " << c.region << ", console " << c.console);
        g_region = c.region;
        set(Key::Language, c.console);
        const GameOptions options(true);
        EXPECT_EQ(options.language, c.language);
        EXPECT_EQ(output.language, c.language);
    }
}

TEST(GameOptions, BeginInTheLanguageThatWasChosenLastUnlessASettingNamesOne) {
    constexpr int america = 1, english = 0, french = 2, spanish = 4;
    const std::string kept = std::string(platform::settings::text(Key::Data)) + "/language";
    RecordingOutput output;
    g_region = america;
    GameOptions(true).chooseLanguage(french);
    EXPECT_EQ(output.language, french);
    EXPECT_EQ(GameOptions(true).language, french);

    GameOptions(true).setLanguage(spanish);  // not by the player
    EXPECT_EQ(GameOptions(true).language, french);

    for (const char* damaged : {"", "?", "7", "-2", "99999999999999999999"}) {
        std::ofstream(kept) << damaged;
        EXPECT_EQ(GameOptions(true).language, english) << damaged;
    }

    GameOptions(true).chooseLanguage(french);
    set(Key::Language, "1");
    EXPECT_EQ(GameOptions(true).language, english);
}

TEST(GameOptions, KeepThePictureOnTheDisplay) {
    RecordingOutput output;
    GameOptions options(true);
    struct Case {
        int x, y;              // asked
        int offsetX, offsetY;  // kept
        int left, top;         // of the picture
    };
    for (const Case& c : {Case{8, -4, 8, -4, 728, 56},
                          {-5000, 0, -720, 0, 0, 60},
                          {5000, 5000, 3375, 1987, 4095, 2047},
                          {INT_MAX, INT_MIN, 3375, -60, 4095, 0}}) {
        SCOPED_TRACE(c.x);
        options.setScreenOffset(c.x, c.y);
        EXPECT_EQ(options.screenOffsetX, c.offsetX);
        EXPECT_EQ(options.screenOffsetY, c.offsetY);
        EXPECT_EQ(output.picture.x, c.left);
        EXPECT_EQ(output.picture.y, c.top);
    }
    options.SetDefaults();
    EXPECT_EQ(output.picture.x, 720);
    EXPECT_EQ(output.picture.y, 60);
}

TEST(GameOptions, SendAllVolumesAgainWithTheAudioMode) {
    RecordingOutput output;
    GameOptions options(true);
    const int before = output.volumesSent;
    options.musicVolume = 0.25f;
    options.setAudioMode(2);
    EXPECT_EQ(options.audioMode, 2);
    EXPECT_EQ(output.volumesSent, before + 1);
    EXPECT_EQ(output.volumes.music, 0.25f);
}

TEST(DifficultySettings, GrowWithTheLevel) {
    struct Case {
        int level, answer;
        int rules, damage, absBrakes, brakeAssistant, tyreWear, aiDifficulty;
    };
    DifficultySettings settings;
    for (const Case& c : {Case{0, 0, 0, 0, 1, 1, 0, 0},
                          {1, 1, 0, 0, 1, 0, 0, 1},
                          {2, 2, 1, 0, 1, 0, 1, 2},
                          {3, 3, 1, 1, 0, 0, 1, 3},
                          {4, 1, 1, 1, 0, 0, 1, 3},  // there is none: nothing changes
                          {-1, 1, 1, 1, 0, 0, 1, 3}}) {
        SCOPED_TRACE(c.level);
        EXPECT_EQ(settings.setLevel(c.level), c.answer);
        EXPECT_EQ(settings.rules, c.rules);
        EXPECT_EQ(settings.damage, c.damage);
        EXPECT_EQ(settings.absBrakes, c.absBrakes);
        EXPECT_EQ(settings.brakeAssistant, c.brakeAssistant);
        EXPECT_EQ(settings.tyreWear, c.tyreWear);
        EXPECT_EQ(settings.aiDifficulty, c.aiDifficulty);
        EXPECT_EQ(settings.raceDistance, 0.1f);
    }
}

}  // namespace
}  // namespace corvanta
