#pragma once

#include <atomic>
#include <optional>

#include "core/text/text_field.h"
#include "core/thread.h"
#include "race/car/car_logic.h"
#include "race/replay/ghost_recording.h"

namespace corvanta {

// Records the runs of one car, keeps the best, and drives it again with a ghost car.
class Ghost : private CarInputSource {
public:
    enum class State { Empty, Recording, Kept };  // Recording: no run is kept yet

    // Only a player's ghost has a car to record; others are read from ghost data. The cars must outlive it.
    Ghost(CarLogic& playingCar, const CarLogic* recordedCar, f32 longestRun);
    ~Ghost() override { ghostCar.UseDefaultInput(); }

    void Update();  // once a step, after the physics

    void Arm(bool play);    // the next update begins a recording, and a playback if asked
    void CommitIfBetter();  // when the recorded car has completed the run's last lap
    void StopRecording();
    void RestartPlayback();  // does nothing without samples
    void DetachCar();        // the playback ends, and the ghost car is hidden and held
    void Stop();             // ends the recording and the playback
    void Reset();            // stops it, and forgets the kept run

    // While the ghost is frozen nothing is recorded, and it can be played back for watching. Afterwards
    // recording and playback go on as before.
    void SetFrozen(bool on);

    bool ReadFromStream(Input& stream);  // data that is refused changes nothing; the console says why
    // Written under `driverName`, or under the kept name if that is empty. False without samples, or when the
    // stream is full.
    bool WriteToStream(Output& stream, StringRef driverName, StringRef secondName) const;

    State GetState() const;
    bool GetGhostCarSolid() const { return ghostCar.state.solid; }  // it is shown, and it runs

    // Of the kept run.
    const GhostRecording& Kept() const { return kept; }
    bool HasSamples() const { return !kept.samples.empty(); }
    f32 RunTime() const { return kept.times.lap; }
    StringRef Name() const { return kept.name; }
    void SetName(StringRef driverName) { setTextField(kept.name, driverName); }

    CarLogic& ghostCar;

private:
    struct Playback {
        u32 sample = 0;  // of the next step
        bool hasStrayed = false;
    };

    CarControlBlock GetControls() const override;
    void StartRecording();
    void Record();
    void Play();
    void SetToPose(const GhostPose& pose);
    void Guide(const GhostPose& from, const GhostPose& to, f32 t);  // t from 0 to 1
    void CheckStartState();

    const CarLogic* const recorded;
    const u32 capacity;  // samples
    GhostRecording running, kept;

    bool recording = false, frozen = false;
    bool startsRecording = false, startsPlayback = false;  // in the next update
    std::optional<Playback> playback, playbackBeforeFrozen;
};

// Packs a ghost's kept run into a buffer while the game goes on. Call Wait() before it is destroyed.
class GhostWriterThread : public Thread {
public:
    GhostWriterThread(const Ghost& ghost, void* dataBuffer, u32 bufferSize, StringRef driverName);

    void Start();
    bool IsDone() const { return done; }
    u32 Size() const { return size; }  // 0 until the data is complete, and when it doesn't fit

    void* const data;

private:
    void Run() override;

    const GhostRecording recording;
    const u32 capacity;
    const String driver;
    std::atomic<u32> size = 0;
    std::atomic<bool> done = false;
};

}  // namespace corvanta
