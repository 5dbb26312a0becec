#include "platform/host/audio_out.h"

#include <SDL.h>
#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <utility>

namespace platform::audio_out {
namespace {

constexpr u16 callbackFrames = 512;

SDL_AudioDeviceID device = 0;
Fill filler = nullptr;

// On a host without a sound device the sound libraries write a page of complaints to the error output.
class SilencedErrorOutput {
public:
    SilencedErrorOutput() : kept(dup(STDERR_FILENO)) {
        const int nowhere = ::open("/dev/null", O_WRONLY | O_CLOEXEC);
        if (kept >= 0)
            dup2(nowhere, STDERR_FILENO);
        ::close(nowhere);
    }
    ~SilencedErrorOutput() {
        dup2(kept, STDERR_FILENO);
        ::close(kept);
    }

private:
    const int kept;
};

void callback(void*, Uint8* bytes, int count) {
    filler({reinterpret_cast<i16*>(bytes), count / sizeof(i16)});
}

}  // namespace

bool open(i32 rate, Fill fill) {
    filler = fill;
    SDL_AudioSpec wanted = {};
    wanted.freq = rate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = callbackFrames;
    wanted.callback = callback;

    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_AUDIO_DEVICE_APP_NAME, "Corvanta");
    if (const SilencedErrorOutput silenced; SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (!device)
        std::printf("Sound: no device can be opened: %s\n", SDL_GetError());
    return device != 0;
}

void start() { SDL_PauseAudioDevice(device, 0); }

void close() {
    if (device)
        SDL_CloseAudioDevice(std::exchange(device, 0));
}

}  // namespace platform::audio_out
