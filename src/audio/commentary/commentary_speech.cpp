#include "audio/commentary/commentary_speech.h"

#include "core/text/string.h"

namespace corvanta {
namespace {

constexpr int speechParameter = 2;
constexpr f32 restBetweenPhrases = 0.25f;  // s

}  // namespace

CommentarySpeech::CommentarySpeech(i32 language) : player(sizeof(SpeechMessage), speechParameter) {
    const StringRef bank =
        speechBankNames[language >= 0 && language < std::ssize(speechBankNames) ? language : 0];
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
