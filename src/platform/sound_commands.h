#pragma once

#include "platform/types.h"

// What the sound client and the sound driver say to each other. A command is an opcode and its payload, all
// in 32-bit words. No length is sent: both sides know it from the table below.
namespace platform::sound {

enum Opcode : u32 {
    SND_Init = 0,
    SND_Sync = 2,
    SND_SetMasterVolume = 4,
    SND_SetBusGroup = 6,
    SND_SetBusVolume = 7,
    SND_SetGroupVolume = 8,
    SND_CreateVoice = 9,
    SND_DeleteVoice = 10,
    SND_PlayVoice = 11,
    SND_StopVoice = 12,
    SND_PauseVoice = 13,
    SND_ResumeVoice = 14,
    SND_SetVoiceVolume = 15,
    SND_SetVoicePitch = 16,
    SND_SetVoicePan = 17,
    SND_SetVoiceSound = 19,
    SND_ConfigureEngineVoice = 22,
    SND_SetEngineLayerLevel = 26,
    SND_SetVoiceLooping = 29,
    SND_StreamBlockReady = 30,
    SND_SetEngineLevel = 32,
    SND_SetEngineLoad = 36,
    SND_PlayOneShot = 37,
    SND_AllocSoundMemory = 41,
    SND_LoadSoundFile = 43,
    SND_CreateBankSound = 44,
    SND_DeleteSound = 45,
    SND_LoadWaveBank = 46,
    SND_CreateSoundGroup = 47,
    SND_DeleteSoundGroup = 48,
    SND_SetSoundGroupValue = 49,
    SND_CreateGroupSound = 50,
    SND_CreateEmitter = 51,
    SND_DeleteEmitter = 52,
    SND_CommitEmitter = 55,
    SND_SetEmitterPosition = 60,
    SND_SetEmitterVelocity = 61,
    SND_SetEmitterDistances = 62,
    SND_CreateListener = 64,
    SND_DeleteListener = 65,
    SND_EnableListener = 66,
    SND_DisableListener = 67,
    SND_SetListenerPosition = 68,
    SND_SetListenerVelocity = 69,
    SND_SetListenerRight = 70,
    SND_SetListenerForward = 71,
    SND_CreateStreamVoice = 72,
    SND_DeleteStreamVoice = 73,
    SND_StartStreamVoice = 74,
    SND_StopStreamVoice = 75,
    SND_AttachStreamVoice = 76,
    SND_DetachStreamVoice = 77,
    SND_CreateSpeechPlayer = 84,
    SND_DeleteSpeechPlayer = 85,
    SND_SetSpeechBanks = 86,
    SND_PlaySpeech = 88,
    SND_StopSpeech = 89,
    SND_SpeechFlagOn = 90,
    SND_SpeechFlagOff = 91,
    SND_SetSpeechParam = 92,
    SND_SetEffectMode = 95,
    SND_SetEffectDepth = 96,
};

constexpr i32 varyingWords = -1;  // the payload itself tells its length

struct CommandForm {
    Opcode opcode;
    const char* name;
    i32 words;  // of the payload
};

// A name is its text and 1 to 4 zero bytes up to a whole word. The driver ignores the words in brackets.
inline constexpr CommandForm commandForms[] = {
    {SND_Init, "SND_Init", 3},  // address of the status bytes, their number, (parameter)
    {SND_Sync, "SND_Sync", 0},
    {SND_SetMasterVolume, "SND_SetMasterVolume", 2},     // index, level
    {SND_SetBusGroup, "SND_SetBusGroup", 2},             // bus, group
    {SND_SetBusVolume, "SND_SetBusVolume", 2},           // bus, level
    {SND_SetGroupVolume, "SND_SetGroupVolume", 2},       // group, level
    {SND_CreateVoice, "SND_CreateVoice", varyingWords},  // kind, bus, handle, the kind's words
    {SND_DeleteVoice, "SND_DeleteVoice", 1},
    {SND_PlayVoice, "SND_PlayVoice", 1},
    {SND_StopVoice, "SND_StopVoice", 1},
    {SND_PauseVoice, "SND_PauseVoice", 1},
    {SND_ResumeVoice, "SND_ResumeVoice", 1},
    {SND_SetVoiceVolume, "SND_SetVoiceVolume", 2},
    {SND_SetVoicePitch, "SND_SetVoicePitch", 2},
    {SND_SetVoicePan, "SND_SetVoicePan", 2},
    {SND_SetVoiceSound, "SND_SetVoiceSound", 3},                // voice, sound, (value)
    {SND_ConfigureEngineVoice, "SND_ConfigureEngineVoice", 7},  // voice, (a), sound, (b), grains, layers, (c)
    {SND_SetEngineLayerLevel, "SND_SetEngineLayerLevel", 3},    // voice, layer, level
    {SND_SetVoiceLooping, "SND_SetVoiceLooping", 2},
    {SND_StreamBlockReady, "SND_StreamBlockReady", 2},       // voice, block
    {SND_SetEngineLevel, "SND_SetEngineLevel", 3},           // voice, level, (mode)
    {SND_SetEngineLoad, "SND_SetEngineLoad", 2},             // voice, swing of the pitch
    {SND_PlayOneShot, "SND_PlayOneShot", 6},                 // sound, volume, pitch, pan, (priority), bus
    {SND_AllocSoundMemory, "SND_AllocSoundMemory", 1},       // bytes
    {SND_LoadSoundFile, "SND_LoadSoundFile", varyingWords},  // name, (value)
    {SND_CreateBankSound, "SND_CreateBankSound", 2},         // entry, region
    {SND_DeleteSound, "SND_DeleteSound", 1},
    {SND_LoadWaveBank, "SND_LoadWaveBank", varyingWords},          // name, region
    {SND_CreateSoundGroup, "SND_CreateSoundGroup", varyingWords},  // region, n, n counts, their entries
    {SND_DeleteSoundGroup, "SND_DeleteSoundGroup", 1},
    {SND_SetSoundGroupValue, "SND_SetSoundGroupValue", 2},  // group, variant
    {SND_CreateGroupSound, "SND_CreateGroupSound", 2},      // group, (region)
    {SND_CreateEmitter, "SND_CreateEmitter", 3},            // (voices), minimum and maximum distance
    {SND_DeleteEmitter, "SND_DeleteEmitter", 1},
    {SND_CommitEmitter, "SND_CommitEmitter", 1},
    {SND_SetEmitterPosition, "SND_SetEmitterPosition", 5},  // emitter, x, y, z, (w)
    {SND_SetEmitterVelocity, "SND_SetEmitterVelocity", 5},
    {SND_SetEmitterDistances, "SND_SetEmitterDistances", 3},
    {SND_CreateListener, "SND_CreateListener", 0},
    {SND_DeleteListener, "SND_DeleteListener", 1},
    {SND_EnableListener, "SND_EnableListener", 1},
    {SND_DisableListener, "SND_DisableListener", 1},
    {SND_SetListenerPosition, "SND_SetListenerPosition", 5},  // listener, x, y, z, (w)
    {SND_SetListenerVelocity, "SND_SetListenerVelocity", 5},
    {SND_SetListenerRight, "SND_SetListenerRight", 5},
    {SND_SetListenerForward, "SND_SetListenerForward", 5},
    {SND_CreateStreamVoice, "SND_CreateStreamVoice", 0},
    {SND_DeleteStreamVoice, "SND_DeleteStreamVoice", 1},
    {SND_StartStreamVoice, "SND_StartStreamVoice", 1},
    {SND_StopStreamVoice, "SND_StopStreamVoice", 1},
    {SND_AttachStreamVoice, "SND_AttachStreamVoice", 2},  // stream voice, source
    {SND_DetachStreamVoice, "SND_DetachStreamVoice", 2},
    {SND_CreateSpeechPlayer, "SND_CreateSpeechPlayer", 3},  // handle, words of a message, (parameter)
    {SND_DeleteSpeechPlayer, "SND_DeleteSpeechPlayer", 1},
    {SND_SetSpeechBanks, "SND_SetSpeechBanks", varyingWords},  // player, directory, three files, (value)
    {SND_PlaySpeech, "SND_PlaySpeech", varyingWords},          // player, message
    {SND_StopSpeech, "SND_StopSpeech", 1},
    {SND_SpeechFlagOn, "SND_SpeechFlagOn", 1},
    {SND_SpeechFlagOff, "SND_SpeechFlagOff", 1},
    {SND_SetSpeechParam, "SND_SetSpeechParam", 2},
    {SND_SetEffectMode, "SND_SetEffectMode", 1},  // the first of the buses with reverb; 0: none
    {SND_SetEffectDepth, "SND_SetEffectDepth", 1},
};

constexpr const CommandForm* findCommandForm(u32 opcode) {
    for (const CommandForm& form : commandForms)
        if (form.opcode == opcode)
            return &form;
    return nullptr;
}

// What SND_CreateVoice makes, and the words that follow its first three.
enum class VoiceKind : i32 {
    Plain = 0,     // (parameter)
    Emitter = 1,   // emitter, (parameter)
    EmitterB = 2,  // emitter, (parameter)
    Stream = 14,   // bytes of a block, blocks, channels - 1, pitch, (parameter), address of the ring
    Engine = 15,   // emitter
};

constexpr i32 voiceKindWords(VoiceKind kind) {  // -1 for a kind that doesn't exist
    switch (kind) {
        case VoiceKind::Plain:
        case VoiceKind::Engine:
            return 1;
        case VoiceKind::Emitter:
        case VoiceKind::EmitterB:
            return 2;
        case VoiceKind::Stream:
            return 6;
    }
    return -1;
}

constexpr i32 paddedNameBytes(i32 length) { return length + 4 - length % 4; }

constexpr i32 noId = -1;  // a failed request's reply; harmless when used as an id
constexpr i32 outputRate = 48000;
constexpr i32 fullLevel = 32768;
constexpr i32 unitPitch = 4096;  // plays outputRate samples a second
constexpr i32 fullPan = 4095;    // to the right
constexpr i32 fixedOne = 4096;   // a metre, or a metre a second
constexpr i32 busCount = 64;
constexpr i32 groupCount = 8;
constexpr u8 endMark = 0xFF;  // in a handle's status byte: its voice or its speech has ended

}  // namespace platform::sound
