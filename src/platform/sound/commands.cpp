#include "platform/sound/commands.h"

#include <cstdio>
#include <cstring>

namespace platform::sound {
namespace {

using PayloadWords = std::span<const i32>;

constexpr i32 speechBus = 1;

// Takes a name from the front of the words. A name without an end takes them all.
std::string_view takeName(PayloadWords& words) {
    const char* const text = reinterpret_cast<const char*>(words.data());
    const size_t length = words.empty() ? 0 : strnlen(text, words.size_bytes());
    words = words.subspan(std::min(words.size(), paddedNameBytes(i32(length)) / sizeof(i32)));
    return {text, length};
}

// The length of a payload of some words, some names and one more word.
size_t wordsAroundNames(PayloadWords rest, size_t wordsBefore, int names) {
    PayloadWords behind = rest.subspan(std::min(wordsBefore, rest.size()));
    for (int i = 0; i < names; i++)
        takeName(behind);
    return rest.size() - behind.size() + 1;
}

std::optional<size_t> soundGroupWords(PayloadWords rest) {
    if (rest.size() < 2 || u32(rest[1]) > rest.size() - 2)
        return std::nullopt;
    size_t words = 2 + rest[1];
    for (const i32 count : rest.subspan(2, rest[1]))
        words += u32(count);
    return words;
}

f32 fromFixed(i32 word) { return f32(word) / fixedOne; }

Space::Vector vectorBehindId(PayloadWords words) {
    return {fromFixed(words[1]), fromFixed(words[2]), fromFixed(words[3])};
}

void commandEmitter(Opcode opcode, Space::Emitter& emitter, PayloadWords words) {
    if (opcode == SND_CommitEmitter) {
        emitter.committed = emitter.pending;
    } else if (opcode == SND_SetEmitterPosition) {
        emitter.pending.position = vectorBehindId(words);
    } else if (opcode == SND_SetEmitterVelocity) {
        emitter.pending.velocity = vectorBehindId(words);
    } else {
        emitter.pending.minDistance = fromFixed(words[1]);
        emitter.pending.maxDistance = fromFixed(words[2]);
    }
}

void commandListener(Opcode opcode, Space::Listener& listener, PayloadWords words) {
    if (opcode == SND_SetListenerPosition)
        listener.position = vectorBehindId(words);
    else if (opcode == SND_SetListenerVelocity)
        listener.velocity = vectorBehindId(words);
    else if (opcode == SND_SetListenerRight)
        listener.right = vectorBehindId(words);
    else
        listener.enabled = opcode == SND_EnableListener;
}

void commandStreamVoice(Opcode opcode, Mixer::StreamVoice& output, PayloadWords words) {
    if (opcode == SND_StartStreamVoice || opcode == SND_StopStreamVoice)
        output.started = opcode == SND_StartStreamVoice;
    else if (opcode == SND_AttachStreamVoice)
        output.source = words[1];
    else if (output.source == words[1])
        output.source = noId;
}

}  // namespace

template <class Load>
auto CommandRunner::unlocked(const Load& load) {
    lock.unlock();
    auto loaded = load();
    lock.lock();
    return loaded;
}

i32 CommandRunner::run(std::span<const i32> buffer) {
    while (!buffer.empty()) {
        const CommandForm* const form = findCommandForm(buffer[0]);
        const Words rest = buffer.subspan(1);
        const std::optional<size_t> words = form ? payloadWords(*form, rest) : std::nullopt;
        if (!words || *words > rest.size()) {
            std::printf("Sound: opcode %d\n", buffer[0]);
            break;
        }
        if (log)
            note(*form, rest.first(*words));
        execute(form->opcode, rest.first(*words));
        buffer = rest.subspan(*words);
    }
    return reply;
}

std::optional<size_t> CommandRunner::payloadWords(const CommandForm& form, Words rest) {
    if (form.words != varyingWords)
        return form.words;
    if (rest.empty())
        return std::nullopt;
    switch (form.opcode) {
        case SND_CreateVoice:
            if (const i32 own = voiceKindWords(VoiceKind(rest[0])); own >= 0)
                return 3 + own;
            return std::nullopt;
        case SND_CreateSoundGroup:
            return soundGroupWords(rest);
        case SND_SetSpeechBanks:
            return wordsAroundNames(rest, 1, 4);
        case SND_PlaySpeech:
            if (const Mixer::SpeechPlayer* const player = mixer.speechPlayers.find(rest[0]))
                return 1 + player->messageWords;
            return std::nullopt;
        default:
            return wordsAroundNames(rest, 0, 1);
    }
}

void CommandRunner::note(const CommandForm& form, Words payload) {
    *log += form.name;
    for (const i32 word : payload) {
        char number[16];
        log->append(number, std::snprintf(number, sizeof number, " %d", word));
    }
    *log += '\n';
}

void CommandRunner::execute(Opcode opcode, Words words) {
    SoundLibrary& library = mixer.library;
    Space& space = mixer.space;
    switch (opcode) {
        case SND_Init:
            return mixer.status.place(words[0], words[1]);
        case SND_Sync:
        case SND_SetSpeechParam:
        case SND_SetListenerForward:  // two loudspeakers can't tell front from back
            return;
        case SND_SetMasterVolume:
            return mixer.levels.setMaster(words[0], words[1]);
        case SND_SetBusGroup:
            return mixer.levels.setBusGroup(words[0], words[1]);
        case SND_SetBusVolume:
            return mixer.levels.setBus(words[0], words[1]);
        case SND_SetGroupVolume:
            return mixer.levels.setGroup(words[0], words[1]);
        case SND_SetEffectMode:
            mixer.sums.firstWet = words[0] ? words[0] : busCount;
            return mixer.reverb.setMode(words[0]);
        case SND_SetEffectDepth:
            return mixer.reverb.setDepth(words[0]);

        case SND_CreateVoice:
            reply = createVoice(words);
            return;
        case SND_DeleteVoice:
            return deleteVoice(words[0]);
        case SND_PlayOneShot:
            return playOneShot(words);
        case SND_PlayVoice:
        case SND_StopVoice:
        case SND_PauseVoice:
        case SND_ResumeVoice:
        case SND_SetVoiceVolume:
        case SND_SetVoicePitch:
        case SND_SetVoicePan:
        case SND_SetVoiceSound:
        case SND_SetVoiceLooping:
        case SND_StreamBlockReady:
        case SND_ConfigureEngineVoice:
        case SND_SetEngineLayerLevel:
        case SND_SetEngineLevel:
        case SND_SetEngineLoad:
            if (Voice* const voice = mixer.voices.find(words[0]))
                commandVoice(opcode, *voice, words);
            return;

        case SND_AllocSoundMemory:
            reply = library.addRegion(words[0]);
            return;
        case SND_LoadWaveBank:
            return loadBank(words);
        case SND_LoadSoundFile:
            reply = library.addFileSound(unlocked([&] { return loadSoundFile(takeName(words)); }));
            return;
        case SND_CreateBankSound:
            reply = library.addBankSound(words[0], words[1]);
            return;
        case SND_DeleteSound:
            return library.removeSound(words[0]);
        case SND_CreateSoundGroup:
            reply = library.addGroup(words[0], words.subspan(2, words[1]), words.subspan(2 + words[1]));
            return;
        case SND_DeleteSoundGroup:
            return library.removeGroup(words[0]);
        case SND_SetSoundGroupValue:
            return library.chooseVariant(words[0], words[1]);
        case SND_CreateGroupSound:
            reply = library.addGroupSound(words[0]);
            return;

        case SND_CreateEmitter: {
            const Space::Placement first{.minDistance = fromFixed(words[1]),
                                         .maxDistance = fromFixed(words[2])};
            reply = space.emitters.add({first, first});
            return;
        }
        case SND_DeleteEmitter:
            return space.emitters.remove(words[0]);
        case SND_CommitEmitter:
        case SND_SetEmitterPosition:
        case SND_SetEmitterVelocity:
        case SND_SetEmitterDistances:
            if (Space::Emitter* const emitter = space.emitters.find(words[0]))
                commandEmitter(opcode, *emitter, words);
            return;

        case SND_CreateListener:
            reply = space.listeners.add({});
            return;
        case SND_DeleteListener:
            return space.listeners.remove(words[0]);
        case SND_EnableListener:
        case SND_DisableListener:
        case SND_SetListenerPosition:
        case SND_SetListenerVelocity:
        case SND_SetListenerRight:
            if (Space::Listener* const listener = space.listeners.find(words[0]))
                commandListener(opcode, *listener, words);
            return;

        case SND_CreateStreamVoice:
            reply = mixer.streamVoices.add({});
            return;
        case SND_DeleteStreamVoice:
            return mixer.streamVoices.remove(words[0]);
        case SND_StartStreamVoice:
        case SND_StopStreamVoice:
        case SND_AttachStreamVoice:
        case SND_DetachStreamVoice:
            if (Mixer::StreamVoice* const output = mixer.streamVoices.find(words[0]))
                commandStreamVoice(opcode, *output, words);
            return;

        case SND_CreateSpeechPlayer:
            reply = createSpeechPlayer(words[0], words[1]);
            return;
        case SND_SetSpeechBanks:
            return loadSpeech(words);
        case SND_DeleteSpeechPlayer:
        case SND_PlaySpeech:
        case SND_StopSpeech:
        case SND_SpeechFlagOn:
        case SND_SpeechFlagOff:
            if (Mixer::SpeechPlayer* const player = mixer.speechPlayers.find(words[0]))
                commandSpeech(opcode, *player, words);
            return;
    }
}

void CommandRunner::commandVoice(Opcode opcode, Voice& voice, Words words) {
    SampleSource* const plain = voice.as<SampleSource>();
    switch (opcode) {
        case SND_PlayVoice:
            mixer.status.store(voice.handle, 0);  // its last sound may have ended since the client sent this
            return voice.play(mixer.sums, mixer.library.pick(voice.sound));
        case SND_StopVoice:
            return voice.stop(mixer.sums);
        case SND_PauseVoice:
        case SND_ResumeVoice:
            return voice.setPaused(opcode == SND_PauseVoice);
        case SND_SetVoiceVolume:
            return voice.setVolume(words[1]);
        case SND_SetVoicePitch:
            return voice.setPitch(words[1]);
        case SND_SetVoicePan:
            return voice.setPan(words[1]);
        case SND_SetVoiceSound:
            voice.sound = words[1];
            if (plain && voice.isPlaying())
                voice.changeSample(mixer.sums, mixer.library.pick(voice.sound));
            return;
        case SND_SetVoiceLooping:
            if (plain)
                plain->setRepeat(words[1] ? SampleSource::Repeat::Always : SampleSource::Repeat::ByMarks);
            return;
        case SND_StreamBlockReady:
            if (StreamSource* const stream = voice.as<StreamSource>())
                stream->blockReady(words[1]);
            return;
        default:
            if (EngineSource* const engine = voice.as<EngineSource>())
                commandEngine(opcode, *engine, words);
    }
}

void CommandRunner::commandEngine(Opcode opcode, EngineSource& engine, Words words) {
    if (opcode == SND_ConfigureEngineVoice)
        engine.configure(mixer.library.pick(words[2]), words[5], words[4]);
    else if (opcode == SND_SetEngineLayerLevel)
        engine.setLayerLevel(words[1], words[2]);
    else if (opcode == SND_SetEngineLevel)
        engine.setLevel(words[1]);
    else
        engine.setRoughness(words[1]);
}

void CommandRunner::commandSpeech(Opcode opcode, Mixer::SpeechPlayer& player, Words words) {
    Voice& voice = player.voice;
    if (opcode == SND_SpeechFlagOn || opcode == SND_SpeechFlagOff)
        return voice.setPaused(opcode == SND_SpeechFlagOn);

    voice.stop(mixer.sums);
    if (opcode == SND_DeleteSpeechPlayer) {
        mixer.speechPlayers.remove(words[0]);
    } else if (opcode == SND_PlaySpeech) {
        mixer.status.store(voice.handle, 0);
        voice.as<SpeechSource>()->start(player.banks, words.subspan(1));
        voice.play(mixer.sums);
    }
}

i32 CommandRunner::createVoice(Words words) {
    const VoiceKind kind = VoiceKind(words[0]);
    const i32 bus = words[1], handle = words[2];
    const Words own = words.subspan(3);
    if (kind == VoiceKind::Stream) {
        std::optional<StreamSource> stream = StreamSource::open({.blockBytes = own[0],
                                                                 .blockCount = own[1],
                                                                 .channels = i32(u32(own[2]) + 1),
                                                                 .address = u32(own[5])});
        if (!stream)
            return noId;
        Voice voice(std::move(*stream), bus, handle);
        voice.setPitch(own[3]);
        return mixer.voices.add(std::move(voice));
    }
    Voice voice(kind == VoiceKind::Engine ? Voice::Source(EngineSource()) : SampleSource(), bus, handle);
    if (kind != VoiceKind::Plain)
        voice.emitter = own[0];
    return mixer.voices.add(std::move(voice));
}

void CommandRunner::deleteVoice(i32 id) {
    Voice* const voice = mixer.voices.find(id);
    if (!voice)
        return;
    voice->stop(mixer.sums);
    mixer.voices.remove(id);
    mixer.streamVoices.forEach([id](i32, Mixer::StreamVoice& output) {
        if (output.source == id)  // the next voice may get this id
            output.source = noId;
    });
}

void CommandRunner::playOneShot(Words words) {
    Voice voice(SampleSource(), words[5], noId);
    voice.as<SampleSource>()->setRepeat(SampleSource::Repeat::Never);
    voice.setVolume(words[1]);
    voice.setPitch(std::max(words[2], 1));  // a pitch of 0 would never reach the end
    voice.setPan(words[3]);
    voice.play(mixer.sums, mixer.library.pick(words[0]));
    mixer.oneShots.add(std::move(voice));
}

i32 CommandRunner::createSpeechPlayer(i32 handle, i32 messageWords) {
    if (messageWords < 1 || messageWords > SpeechSource::maxMessageWords)
        return noId;
    return mixer.speechPlayers.add({Voice(SpeechSource(), speechBus, handle), messageWords});
}

void CommandRunner::loadBank(Words words) {
    const std::string_view path = takeName(words);
    SoundLibrary::Region* const region = mixer.library.findRegion(words[0]);
    if (region)
        region->bank = unlocked([&] { return loadWaveBank(path, region->bytes); });
}

void CommandRunner::loadSpeech(Words words) {
    Mixer::SpeechPlayer* const player = mixer.speechPlayers.find(words[0]);
    words = words.subspan(1);
    const SpeechFiles files{takeName(words), takeName(words), takeName(words), takeName(words)};
    if (player)
        player->banks = unlocked([&] { return loadSpeechBanks(files); });
}

}  // namespace platform::sound
