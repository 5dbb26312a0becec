#pragma once

#include <mutex>

#include "platform/sound/mixer.h"

namespace platform::sound {

// Runs the commands of one buffer. It is given the mixer's lock, and releases it while it reads a file.
class CommandRunner {
public:
    CommandRunner(Mixer& toDrive, std::unique_lock<std::mutex>& held, HostString* commandLog)
        : mixer(toDrive), lock(held), log(commandLog) {}

    i32 run(std::span<const i32> buffer);  // the result of the last request in it, or 0

private:
    using Words = std::span<const i32>;

    std::optional<size_t> payloadWords(const CommandForm& form, Words rest);
    void note(const CommandForm& form, Words payload);
    void execute(Opcode opcode, Words payload);
    void commandVoice(Opcode opcode, Voice& voice, Words payload);
    void commandEngine(Opcode opcode, EngineSource& engine, Words payload);
    void commandSpeech(Opcode opcode, Mixer::SpeechPlayer& player, Words payload);

    i32 createVoice(Words payload);
    void deleteVoice(i32 id);
    void playOneShot(Words payload);
    i32 createSpeechPlayer(i32 handle, i32 messageWords);
    void loadBank(Words payload);
    void loadSpeech(Words payload);
    template <class Load>
    auto unlocked(const Load& load);

    Mixer& mixer;
    std::unique_lock<std::mutex>& lock;
    HostString* const log;  // null when none is kept
    i32 reply = 0;
};

}  // namespace platform::sound
