#pragma once

// The mixer's buses, and the numbers of the game's sounds in the effects bank.
namespace corvanta {

enum SoundBus : int {
    EffectsBus,
    TvCommentaryBus,
    PitCommentaryBus,
    MusicBus,
    FrontendMusicBus,
    FocusCarBus,  // and the swoosh
    OtherCarsBus,
    AmbienceBus,
    soundBuses
};

constexpr int firstBusWithReverb = FocusCarBus;

// The player's volume options, in the order of the first five buses.
constexpr int effectsGroup = 0, volumeGroups = 5;

struct SoundBankFiles {
    const char *table, *waves;
    int regionBytes;  // of sound memory
};
constexpr SoundBankFiles effectsBankFiles{"audio/j4audio2.awt", "audio/j4audio.awb", 1'291'008};
constexpr SoundBankFiles carBankFiles{"audio/dizovev.awt", "audio/dizovev.awb", 588'800};

// Each sound's number in the effects bank, and its name here and in sample/tables/sounds.txt. The numbers
// between them belong to the engines.
// clang-format off
#define SOUND_EFFECTS(effect) \
    effect(0,  CrowdShout) \
    effect(1,  CrowdCheer) \
    effect(2,  CrowdLoop) \
    effect(3,  GearClunk) \
    effect(4,  Pop) \
    effect(5,  RivalPop) \
    effect(6,  EngineLoad) \
    effect(7,  TyreSqueal) \
    effect(8,  Spare) \
    effect(9,  GravelFast) \
    effect(10, GravelSlow) \
    effect(11, Stones) \
    effect(12, Kerb) \
    effect(13, Stall) \
    effect(14, Wind) \
    effect(15, HardBraking) \
    effect(16, Spray) \
    effect(17, Drops) \
    effect(18, StruckByWheel) \
    effect(19, StruckByPart) \
    effect(20, LightContact) \
    effect(21, Crash) \
    effect(47, SwooshA) \
    effect(48, SwooshB) \
    effect(49, Accept) \
    effect(50, Invalid) \
    effect(51, Cancel) \
    effect(52, Back) \
    effect(53, Move)

enum SoundEffect : int {
#define EFFECT(number, name) SE_##name = number,
    SOUND_EFFECTS(EFFECT)
#undef EFFECT
    soundEffects,
    SE_FirstHistoricEngine = 22,
    SE_FirstTeamEngine = 27  // two for each team: on board, then outside
};
// clang-format on

enum class OutputMode { Mono, Stereo, Surround };

}  // namespace corvanta
