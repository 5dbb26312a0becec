#include "database/game_options.h"

#include <algorithm>

#include "core/disc_region.h"
#include "database/options_output.h"
#include "platform/system.h"

namespace corvanta {
namespace {

constexpr DifficultySettings levelSettings[] = {
    {.brakeAssistant = 1, .aiDifficulty = 0},
    {},
    {.rules = 1, .fuelUsage = 1, .brakeWear = 1, .tyreWear = 1, .tyreHeating = 1, .aiDifficulty = 2},
    {.rules = 1,
     .damage = 1,
     .failures = 1,
     .fuelUsage = 1,
     .absBrakes = 0,
     .brakeWear = 1,
     .tyreWear = 1,
     .tyreHeating = 1,
     .aiDifficulty = 3},
};

// The console's language, if the disc of this region has it.
i32 defaultLanguage() {
    // Indexed by the console's number.
    constexpr Language european[] = {English, English, French, Spanish, German, Italian, English, English};

    const i32 console = platform::system::language();
    switch (g_region) {
        case EuropeanDisc:
            return console >= 0 && console < i32(std::size(european)) ? european[console] : English;
        case JapaneseDisc:
            return console == 1 ? English : Japanese;
        default:
            return English;
    }
}

// The language that the player chose last, on a disc of any region.
i32 firstLanguage() {
    const i32 kept = platform::system::keptLanguage();
    return kept >= English && kept <= Japanese ? kept : defaultLanguage();
}

// Adds an offset to a coordinate; cuts the offset where the sum leaves the range from 0 to last.
i32 shifted(i32 base, i32& offset, i32 last) {
    const i32 sum = i32(std::clamp<i64>(i64(base) + offset, 0, last));
    offset = sum - base;
    return sum;
}

}  // namespace

int DifficultySettings::setLevel(int level) {
    if (level < 0 || level >= GameOptions::difficultyLevels)
        return 1;
    *this = levelSettings[level];
    return level;
}

GameOptions::GameOptions(bool apply) {
    if (!apply)
        return;
    OptionsOutput::current().setMasterVolume(1);
    SetDefaults();
}

void GameOptions::SetDefaults() {
    widescreen = platform::system::aspect() == 2;
    screenOffsetX = screenOffsetY = 0;
    sfxVolume = musicVolume = frontendMusicVolume = 0.5f;
    commentaryTvVolume = commentaryPitVolume = 1;
    audioMode = 1;
    language = firstLanguage();
    climate = 0;
    difficulty = 1;
    for (int level = 0; level < difficultyLevels; ++level)
        levels[level].setLevel(level);
    applyAll();
}

void GameOptions::applyAll() {
    applyLanguage();
    applyVolumes();
    applyScreenOffset();
}

void GameOptions::applyVolumes() const {
    OptionsOutput::current().setGroupVolumes({.sfx = sfxVolume,
                                              .commentaryTv = commentaryTvVolume,
                                              .commentaryPit = commentaryPitVolume,
                                              .music = musicVolume,
                                              .frontendMusic = frontendMusicVolume});
}

void GameOptions::applyLanguage() const { OptionsOutput::current().setLanguage(language); }

void GameOptions::applyScreenOffset() {
    OptionsOutput& output = OptionsOutput::current();
    const OptionsOutput::Position base = output.basePosition();
    const i32 x = shifted(base.x, screenOffsetX, 4095);
    const i32 y = shifted(base.y, screenOffsetY, 2047);
    output.setPicturePosition({x, y});
}

void GameOptions::setScreenOffset(int x, int y) {
    screenOffsetX = x;
    screenOffsetY = y;
    applyScreenOffset();
}

void GameOptions::setLanguage(int value) {
    language = value;
    applyLanguage();
}

void GameOptions::chooseLanguage(int value) {
    platform::system::keepLanguage(value);
    setLanguage(value);
}

void GameOptions::setAudioMode(int mode) {
    audioMode = mode;
    applyVolumes();
}

}  // namespace corvanta
