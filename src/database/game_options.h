#pragma once

#include <cstddef>

#include "platform/types.h"

namespace corvanta {

enum Language : i32 { English, German, French, Italian, Spanish, Finnish, Japanese };

// What one level of difficulty asks of the player and his car. A stored record; it begins as level 1.
struct DifficultySettings {
    // 0 or 1
    i32 rules = 0;
    i32 damage = 0;
    i32 failures = 0;
    i32 fuelUsage = 0;
    i32 absBrakes = 1;
    i32 brakeWear = 0;
    i32 brakeAssistant = 0;
    i32 tyreWear = 0;
    i32 tyreHeating = 0;

    u8 tyreGrip = 0;
    u8 unused[3] = {};
    i32 aiDifficulty = 1;
    f32 raceDistance = 0.1f;  // of the full distance

    // Takes the settings of level 0 to 3 and answers the level; any other changes nothing and answers 1.
    int setLevel(int level);
};
static_assert(sizeof(DifficultySettings) == 48 && offsetof(DifficultySettings, tyreGrip) == 36 &&
              offsetof(DifficultySettings, aiDifficulty) == 40);

// The player's options, as they are stored, and the functions that put them into effect.
struct GameOptions {
    static constexpr int players = 4, difficultyLevels = 4;

    i32 widescreen = 0;     // 0 or 1
    i32 screenOffsetX = 0;  // from the position that the picture had at the start
    i32 screenOffsetY = 0;
    f32 sfxVolume = 0;  // volumes from 0 to 1
    f32 musicVolume = 0;
    f32 frontendMusicVolume = 0;
    f32 commentaryTvVolume = 0;
    f32 commentaryPitVolume = 0;
    i32 audioMode = 0;          // 0 mono, 1 stereo, 2 surround
    i32 language = English;     // a Language
    i32 climate = 0;            // 0 as forecast, 1 sunny, 2 overcast, 3 light rain, 4 heavy rain
    i32 gearbox[players] = {};  // 0 automatic, 1 manual, 2 semi-automatic
    i32 difficulty = 0;         // index of a level
    DifficultySettings levels[difficultyLevels];

    // With apply they begin at their defaults, which take effect at once. Without it they only hold values.
    explicit GameOptions(bool apply);

    void SetDefaults();  // and applies them; the gearboxes stay

    void applyAll();
    void applyVolumes() const;
    void applyLanguage() const;
    void applyScreenOffset();  // an offset is cut at the edge of the display

    // Store a value and apply it.
    void setScreenOffset(int x, int y);
    void setLanguage(int value);
    void chooseLanguage(int value);  // the player's own choice, kept for the next start
    void setAudioMode(int mode);
    void setClimate(int value) { climate = value; }
};
static_assert(sizeof(GameOptions) == 256 && offsetof(GameOptions, audioMode) == 32 &&
              offsetof(GameOptions, gearbox) == 44 && offsetof(GameOptions, levels) == 64);

}  // namespace corvanta
