#include "race/replay/replay_recorder.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "world/game_clock.h"

namespace corvanta {

ReplayRecorder::ReplayRecorder(ComponentRegistry& componentRegistry, u32 frameCapacity)
    : registry(componentRegistry),
      capacity(frameCapacity),
      keyState(std::make_unique<StateSnapshot>(registry)),
      halfWayState(std::make_unique<StateSnapshot>(registry)),
      liveState(registry) {}

ReplayChannel& ReplayRecorder::AddInputChannel() {
    return *channels.emplace_back(std::make_unique<ReplayChannel>(*this, capacity));
}

void ReplayRecorder::StartRecording() {
    if (IsPlaying())
        liveState.Restore();
    mode = Mode::Recording;
    if (!leadsToLiveRace)
        Restart();
}

void ReplayRecorder::Restart() {
    frameCount = position = 0;
    for (const auto& channel : channels)
        std::ranges::fill(channel->frames, CarControlBlock());
    keyState->Capture();
    leadsToLiveRace = true;
}

void ReplayRecorder::StartPlayback() {
    if (IsPlaying() || frameCount == 0)
        return;
    liveState.Capture();
    keyState->Restore();
    position = 0;
    mode = Mode::Playing;
}

void ReplayRecorder::Stop() {
    if (IsPlaying())
        liveState.Restore();
    mode = Mode::Idle;
    frameCount = position = 0;
    leadsToLiveRace = false;
}

void ReplayRecorder::Tick() {
    if (IsRecording()) {
        if (++frameCount == capacity)
            DropFirstHalf();
        if (frameCount == capacity / 2)
            halfWayState->Capture();
    } else if (IsPlaying() && ++position >= frameCount) {
        keyState->Restore();
        position = 0;
    }
}

void ReplayRecorder::DropFirstHalf() {
    for (const auto& channel : channels)
        std::shift_left(channel->frames.begin(), channel->frames.end(), capacity / 2);
    std::swap(keyState, halfWayState);
    frameCount -= capacity / 2;
}

// The components hold the clock rounded. A replay from that time might start a step off and take another
// course, so the exact time follows them.
void ReplayRecorder::Save(Output& stream) {
    StateSnapshot present(registry);
    present.Capture();
    if (frameCount > 0)
        keyState->Restore();
    const f64 exactTime = GameClock::ExactTime();
    registry.SaveAll(stream);
    present.Restore();

    stream.write(&exactTime, sizeof exactTime);
    stream.write(&frameCount, sizeof frameCount);
    for (const auto& channel : channels)
        stream.write(channel->frames.data(), int(frameCount * sizeof(CarControlBlock)));
}

bool ReplayRecorder::Load(Input& stream) {
    Stop();
    liveState.Capture();
    if (Read(stream)) {
        keyState->Capture();
        return true;
    }
    std::printf("The replay is cut short or damaged\n");
    liveState.Restore();
    return false;
}

bool ReplayRecorder::Read(Input& stream) {
    if (!registry.LoadAll(stream))
        return false;
    ValueReader values(stream);
    const f64 exactTime = values.get<f64>();
    const u32 count = values.get<u32>();
    if (f32(exactTime) != GameClock::Time() || count > capacity)
        return false;
    for (const auto& channel : channels)
        values.read(channel->frames.data(), count * sizeof(CarControlBlock));
    if (values.damaged)
        return false;
    GameClock::SetTime(exactTime);
    frameCount = count;
    return true;
}

}  // namespace corvanta
