#include "platform/sound/mixer.h"

#include <atomic>
#include <cmath>

#include "platform/memory.h"

namespace platform::sound {
namespace {

// Linear up to the knee, then bending towards a ceiling below full scale.
f32 limitSoftly(f32 value) {
    constexpr f32 knee = 0.9f, room = 0.099f;
    const f32 excess = std::fabs(value) - knee;
    return excess <= 0 ? value : std::copysign(knee + room * excess / (room + excess), value);
}

}  // namespace

void Levels::setMaster(i32 index, i32 level) {
    if (index == 0)
        master = gainOf(level);
}

void Levels::setGroup(i32 group, i32 level) {
    if (u32(group) < groups.size())
        groups[group].gain = gainOf(level);
}

void Levels::setBus(i32 bus, i32 level) {
    if (u32(bus) < buses.size())
        buses[bus].gain = gainOf(level);
}

void Levels::setBusGroup(i32 bus, i32 group) {
    if (u32(bus) < buses.size() && u32(group) < groups.size())
        buses[bus].group = group;
}

f32 Levels::of(i32 bus) const {
    return u32(bus) < buses.size() ? buses[bus].gain * groups[buses[bus].group].gain * master : master;
}

void StatusBytes::place(u32 address, u32 count) {
    if (!bytes.empty())
        return;
    u8* const first = static_cast<u8*>(memory::fromDevice(address, count));
    bytes = {first, first ? count : 0};
}

void StatusBytes::store(i32 handle, u8 status) {
    if (handle >= 0 && size_t(handle) < bytes.size())
        std::atomic_ref(bytes[handle]).store(status, std::memory_order_release);
}

void Mixer::mix(std::span<Stereo> out) {
    while (!out.empty()) {
        if (framesTaken == blockFrames)
            mixBlock();
        const u32 count = u32(std::min<size_t>(out.size(), blockFrames - framesTaken));
        std::copy_n(block.begin() + framesTaken, count, out.begin());
        framesTaken += count;
        out = out.subspan(count);
    }
}

u32 Mixer::objectCount() const {
    return library.objectCount() + space.emitters.count() + space.listeners.count() + voices.count() +
           streamVoices.count() + speechPlayers.count();
}

void Mixer::mixBlock() {
    space.update();
    voices.forEach([&](i32 id, Voice& voice) {
        if (voice.isPlaying())
            mixVoice(voice, isConnected(id, voice));
    });
    speechPlayers.forEach([&](i32, SpeechPlayer& player) { mixVoice(player.voice, true); });
    oneShots.forEach([&](i32 id, Voice& voice) {
        mixVoice(voice, true);
        if (!voice.isPlaying())
            oneShots.remove(id);
    });

    framesTaken = 0;
    if (!sums.heard)
        return;
    reverb.add(sums.wet, sums.dry);
    for (u32 i = 0; i < blockFrames; i++) {
        const Stereo sum = sums.dry[i] + sums.wet[i];
        block[i] = {limitSoftly(sum.left), limitSoftly(sum.right)};
    }
    sums.dry = sums.wet = {};
}

void Mixer::mixVoice(Voice& voice, bool connected) {
    Hearing hearing = voice.emitter ? space.hearingOf(*voice.emitter) : Hearing();
    hearing.gain = hearing.gain * (connected ? levels.of(voice.bus) : 0);
    if (voice.mix(sums, hearing))
        status.store(voice.handle, endMark);
}

bool Mixer::isConnected(i32 id, Voice& voice) {
    if (voice.as<SampleSource>())
        return true;
    bool connected = false;
    streamVoices.forEach(
        [&](i32, const StreamVoice& output) { connected |= output.started && output.source == id; });
    return connected;
}

}  // namespace platform::sound
