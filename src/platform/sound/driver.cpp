#include "platform/sound/driver.h"

#include <cmath>
#include <cstdio>
#include <cstring>
#include <utility>

#include "platform/clock.h"
#include "platform/host/audio_out.h"
#include "platform/host/wav_recorder.h"
#include "platform/iop/driver.h"
#include "platform/iop/io_memory.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/settings.h"
#include "platform/sound/commands.h"
#include "platform/testing.h"

namespace platform::sound {
namespace {

struct DriverState {
    std::mutex commandsLock;  // held for one buffer at a time, even while it reads a file; taken first
    std::mutex lock;          // guards the rest
    std::optional<Mixer> mixer{std::in_place};
    WavRecorder recorder;
    bool onDevice = false;
    bool ended = false;
    u64 framesMixed = 0;  // by the clock

    // For tests.
    std::optional<HostString> commandLog;
    std::optional<HostVector<f32>> heard;
    std::optional<u64> unplayedSince;  // microseconds; of the first buffer that no callback has followed
    testing::SoundDeviceTimes deviceTimes;
};

// Never destroyed: the device's callback may outlive main.
DriverState& driverState() {
    static DriverState* const state = new (HostAllocator<DriverState>().allocate(1)) DriverState;
    return *state;
}

u64 framesByClock() { return clock::microseconds() * outputRate / 1'000'000; }

// Mixes the next frames into `out`, left and right in turn, and hands them to the recorders.
void produce(DriverState& state, std::span<i16> out) {
    MixBlock block;
    for (std::span<i16> rest = out; !rest.empty();) {
        const std::span frames = std::span(block).first(std::min(block.size(), rest.size() / 2));
        state.mixer->mix(frames);
        for (size_t i = 0; state.mixer->sums.heard && i < frames.size(); i++) {
            rest[2 * i] = i16(std::lrint(frames[i].left * 32767));
            rest[2 * i + 1] = i16(std::lrint(frames[i].right * 32767));
        }
        rest = rest.subspan(2 * frames.size());
    }
    state.recorder.add(out);
    for (size_t i = 0; state.heard && i < out.size(); i++)
        state.heard->push_back(out[i] * sampleScale);
}

// The caller holds the lock.
void catchUp(DriverState& state, u64 framesDue) {
    if (state.onDevice || state.ended)
        return;
    state.framesMixed = std::min(state.framesMixed, framesDue);  // tests set the clock back
    while (state.framesMixed < framesDue) {
        i16 samples[2 * blockFrames];
        const size_t frames = std::min<u64>(blockFrames, framesDue - state.framesMixed);
        produce(state, {samples, 2 * frames});
        state.recorder.writeIfCrowded();
        state.framesMixed += frames;
    }
}

void onSteppedField(u32) {
    DriverState& state = driverState();
    const u64 framesDue = framesByClock();
    const std::scoped_lock guard(state.lock);
    catchUp(state, framesDue);
}

void fillDevice(std::span<i16> out) {
    DriverState& state = driverState();
    const u64 start = clock::microseconds();
    const std::scoped_lock guard(state.lock);
    produce(state, out);

    const u64 end = clock::microseconds();
    testing::SoundDeviceTimes& times = state.deviceTimes;
    times.callbacks++;
    times.longestCallback = std::max(times.longestCallback, end - start);
    times.longestDelay =
        std::max(times.longestDelay, end - std::exchange(state.unplayedSince, {}).value_or(end));
}

void endOutput() {
    audio_out::close();
    DriverState& state = driverState();
    const u64 framesDue = framesByClock();
    const std::scoped_lock guard(state.lock);
    catchUp(state, framesDue);
    state.ended = true;
    state.recorder.finish();
}

void beginOutput() {
    DriverState& state = driverState();
    const bool onDevice = std::strcmp(settings::text(settings::Key::Audio), "device") == 0 &&
                          audio_out::open(outputRate, fillDevice);
    const u64 framesDue = framesByClock();
    {
        const std::scoped_lock guard(state.lock);
        const bool recording = state.recorder.open(settings::text(settings::Key::Wav), outputRate);
        state.mixer->sums.heard |= onDevice || recording;
        catchUp(state, framesDue);  // a recording begins at the clock's time 0
        state.onDevice = onDevice;
    }
    if (onDevice) {
        state.recorder.writeInBackground();
        audio_out::start();
    }
    clock::onField(onSteppedField);
    system::atExit(endOutput);
}

void beginOutputOnce() {
    static std::once_flag begun;
    std::call_once(begun, beginOutput);
}

i32 startSoundDriver(std::span<const char* const>) {
    beginOutputOnce();
    return 0;
}

void stopSoundDriver() {
    DriverState& state = driverState();
    const std::scoped_lock guard(state.commandsLock, state.lock);
    const bool heard = state.mixer->sums.heard;
    state.mixer.emplace().sums.heard = heard;
}

[[gnu::constructor]] void registerSoundDriver() {
    iop::registerDriver({"audio.irx", startSoundDriver, stopSoundDriver});
}

// Gives a test the driver as it is at the clock's present time.
template <class Look>
auto lookAtDriver(const Look& look) {
    beginOutputOnce();
    DriverState& state = driverState();
    const u64 framesDue = framesByClock();
    const std::scoped_lock guard(state.lock);
    catchUp(state, framesDue);
    return look(state);
}

}  // namespace

u32 runCommands(u32 address, u32 bytes) {
    beginOutputOnce();
    const u8* const buffer = iop::io_memory::at(address, bytes);
    if (!buffer || address % sizeof(i32) != 0) {
        std::printf("Sound: no buffer of %u bytes at 0x%X\n", bytes, address);
        return 0;
    }
    DriverState& state = driverState();
    const u64 now = clock::microseconds(), framesDue = framesByClock();
    const std::scoped_lock oneBuffer(state.commandsLock);
    std::unique_lock guard(state.lock);
    if (state.ended)
        return 0;
    catchUp(state, framesDue);
    const i32 reply = CommandRunner(*state.mixer, guard, state.commandLog ? &*state.commandLog : nullptr)
                          .run({reinterpret_cast<const i32*>(buffer), bytes / sizeof(i32)});
    state.unplayedSince = state.unplayedSince.value_or(now);
    return u32(reply);
}

}  // namespace platform::sound

namespace platform::testing {

using sound::DriverState;

std::string soundCommands() {
    const HostString log = sound::lookAtDriver(
        [](DriverState& state) { return std::exchange(state.commandLog, HostString()).value_or(""); });
    return {log.data(), log.size()};
}

VoiceState voice(i32 id) {
    return sound::lookAtDriver([id](DriverState& state) {
        sound::Voice* const found = state.mixer->voices.find(id);
        if (!found)
            return VoiceState();
        const sound::StreamSource* const stream = found->as<sound::StreamSource>();
        const auto [overwritten, starved] = stream ? stream->faults() : sound::StreamSource::Faults();
        return VoiceState{found->isPlaying(),
                          found->place(),
                          found->gain().left,
                          found->gain().right,
                          found->pitchNow() * sound::unitPitch,
                          overwritten,
                          starved};
    });
}

u32 soundObjects() {
    return sound::lookAtDriver([](DriverState& state) { return state.mixer->objectCount(); });
}

std::vector<f32> mixSeconds(f32 seconds) {
    std::vector<f32> samples(2 * size_t(std::lround(seconds * sound::outputRate)));
    sound::lookAtDriver([&](DriverState& state) {
        state.mixer->sums.heard = true;
        state.mixer->mix({reinterpret_cast<sound::Stereo*>(samples.data()), samples.size() / 2});
    });
    return samples;
}

std::vector<f32> soundHeard() {
    const HostVector<f32> heard = sound::lookAtDriver([](DriverState& state) {
        state.mixer->sums.heard = true;
        return std::exchange(state.heard, HostVector<f32>()).value_or(HostVector<f32>());
    });
    return {heard.begin(), heard.end()};
}

SoundDeviceTimes soundDeviceTimes() {
    return sound::lookAtDriver([](DriverState& state) { return state.deviceTimes; });
}

}  // namespace platform::testing
