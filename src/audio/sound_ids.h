#pragma once

// The mixer's plan, and where the game expects its sounds in the effects bank.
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

// The player's volume options, in the order of the first five buses.
constexpr int effectsGroup = 0, volumeGroups = 5;

struct SoundBankFiles {
    const char *table, *waves;
    int regionBytes;  // of sound memory
};
constexpr SoundBankFiles effectsBankFiles{"audio/j4audio2.awt", "audio/j4audio.awb", 1'291'008};
constexpr SoundBankFiles carBankFiles{"audio/dizovev.awt", "audio/dizovev.awb", 588'800};

enum SoundEffect : int {
    SE_CrowdShout,
    SE_CrowdCheer,
    SE_CrowdLoop,
    SE_GearClunk,
    SE_Pop,
    SE_RivalPop,
    SE_EngineLoad,
    SE_TyreSqueal,
    SE_GravelFast = 9,
    SE_GravelSlow,
    SE_Stones,
    SE_Kerb,
    SE_Stall,
    SE_Wind,
    SE_HardBraking,
    SE_Spray,
    SE_Drops,
    SE_StruckByWheel,
    SE_StruckByPart,
    SE_LightContact,
    SE_Crash,
    SE_FirstHistoricEngine,
    SE_FirstTeamEngine = 27,  // two for each team: on board, then outside
    SE_SwooshA = 47,
    SE_SwooshB,
    SE_Accept,
    SE_Invalid,
    SE_Cancel,
    SE_Back,
    SE_Move,
    soundEffects
};

enum class OutputMode { Mono, Stereo, Surround };

}  // namespace corvanta
