#include "audio/commentary/commentary_speech.h"

#include "core/streams/input.h"

namespace corvanta {
namespace {

constexpr int speechParameter = 2;
constexpr f32 restBetweenPhrases = 0.25f;  // s

}  // namespace

// A language without a speech bank gets the first language's.
CommentarySpeech::CommentarySpeech(i32 language) : player(sizeof(SpeechMessage), speechParameter) {
    StringRef bank = speechBankNames[0];
    if (language > 0 && language < std::ssize(speechBankNames) &&
        fileExists(String(speechDirectory, speechBankNames[language], ".idx")))
        bank = speechBankNames[language];
    player.setBanks(speechDirectory, String(bank, ".bin"), String(bank, ".idx"), String(bank, ".wad"), 0);
}

void CommentarySpeech::say(const SpeechMessage& message) {
    speaking = true;
    player.play(&message);
}

void CommentarySpeech::stop(f32 now) {
    const SoundLock held;
    player.stop();
    speaking = false;
    lastEnd = now;
}

void CommentarySpeech::poll(f32 now) {
    if (speaking && !player.isPlaying()) {
        speaking = false;
        lastEnd = now;
    }
}

bool CommentarySpeech::hasRested(f32 now) const { return !speaking && now - lastEnd > restBetweenPhrases; }

}  // namespace corvanta
