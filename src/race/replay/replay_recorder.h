#pragma once

#include <memory>
#include <vector>

#include "physics/car/car_control_block.h"
#include "world/state_snapshot.h"

namespace corvanta {

class ReplayRecorder;

// The controls of one car, a frame for each step since the recorder's key state.
class ReplayChannel {
public:
    ReplayChannel(const ReplayRecorder& owner, u32 capacity) : recorder(owner), frames(capacity) {}

    bool IsPlaying() const;
    const CarControlBlock& GetFrame() const;     // of this step, while it plays
    void SetFrame(const CarControlBlock& used);  // of this step; nothing unless the recorder records

private:
    friend ReplayRecorder;

    const ReplayRecorder& recorder;
    std::vector<CarControlBlock> frames;
};

// The instant replay: the whole race at one moment, the key state, and the players' controls since then.
// Playing it means simulating the race again. Once full, it stays between half its capacity and all of it.
class ReplayRecorder {
public:
    ReplayRecorder(ComponentRegistry& componentRegistry, u32 frameCapacity);

    ReplayChannel& AddInputChannel();  // lives as long as the recorder

    void StartRecording();  // a playback ends, and the live race goes on where it was left
    void Restart();         // the present becomes the key state; the next step is frame 0
    void StartPlayback();   // does nothing without a frame
    void Stop();            // back to the live race, and nothing is recorded any more
    void Tick();            // after each step; a playback begins again at its end

    bool IsRecording() const { return mode == Mode::Recording; }
    bool IsPlaying() const { return mode == Mode::Playing; }
    u32 FrameCount() const { return frameCount; }
    u32 Position() const { return position; }  // the frame that the next step plays

    void Save(Output& stream);  // leaves the race as it was
    bool Load(Input& stream);   // puts the race into the key state; when false, the race is as it was

private:
    enum class Mode { Idle, Recording, Playing };

    void DropFirstHalf();
    bool Read(Input& stream);

    ComponentRegistry& registry;
    const u32 capacity;
    std::vector<std::unique_ptr<ReplayChannel>> channels;
    std::unique_ptr<StateSnapshot> keyState, halfWayState;
    StateSnapshot liveState;  // the state of the live race during a playback

    Mode mode = Mode::Idle;
    u32 frameCount = 0;
    u32 position = 0;
    bool leadsToLiveRace = false;  // the frames end where the live race stands, so more can follow
};

// The replay of a whole race. No mode makes one.
class FullReplay {
public:
    virtual ~FullReplay() = default;
};

inline bool ReplayChannel::IsPlaying() const { return recorder.IsPlaying(); }
inline const CarControlBlock& ReplayChannel::GetFrame() const { return frames[recorder.Position()]; }
inline void ReplayChannel::SetFrame(const CarControlBlock& used) {
    if (recorder.IsRecording())
        frames[recorder.FrameCount()] = used;
}

}  // namespace corvanta
