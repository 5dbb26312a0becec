#include "race/replay/ghost.h"

#include <cmath>
#include <cstring>
#include <utility>

#include "core/streams/memory_streams.h"
#include "platform/numbers.h"
#include "platform/rationed_print.h"

namespace corvanta {

Ghost::Ghost(CarLogic& playingCar, const CarLogic* recordedCar, f32 longestRun)
    : ghostCar(playingCar),
      recorded(recordedCar),
      capacity(platform::truncToUnsigned(longestRun / GameClock::Step())) {
    if (recorded) {
        running.Reserve(capacity);
        kept.Reserve(capacity);
    }
}

Ghost::State Ghost::GetState() const {
    return HasSamples() ? State::Kept : recording ? State::Recording : State::Empty;
}

void Ghost::Arm(bool play) {
    startsRecording = recorded != nullptr;
    startsPlayback = play;
}

void Ghost::Update() {
    if (!frozen && std::exchange(startsRecording, false))
        StartRecording();
    else if (!frozen && recording)
        Record();

    if (!frozen && std::exchange(startsPlayback, false))
        RestartPlayback();
    else if (playback)
        Play();
}

void Ghost::StartRecording() {
    const LapTimes& lap = recorded->state.currentLap;
    running.Clear();
    running.times.start = lap.HasStarted() ? lap.start : GameClock::Time();
    recorded->dynamics.SaveState(running.start);
    running.poses.emplace_back(recorded->dynamics.state);
    recording = true;
}

// A run that outgrows the capacity can't be kept.
void Ghost::Record() {
    if (running.samples.size() == capacity) {
        StopRecording();
        return;
    }
    running.samples.push_back(recorded->GetControls());
    running.samples.back().buttons &= GhostRecording::drivingButtons;
    if (running.samples.size() % GhostRecording::samplesPerPose == 0)
        running.poses.emplace_back(recorded->dynamics.state);
}

void Ghost::CommitIfBetter() {
    if (!std::exchange(recording, false) || running.samples.empty())
        return;
    const LapTimes& lastLap = recorded->state.lastLap;
    const f32 runTime = lastLap.start - running.times.start + lastLap.lap;
    if (lastLap.start < running.times.start || (HasSamples() && runTime >= RunTime()))
        return;

    const f32 start = running.times.start;
    running.times = lastLap;
    running.times.start = start;
    running.times.lap = runTime;
    setTextField(running.name, recorded->GetDriverName());
    if (running.samples.size() % GhostRecording::samplesPerPose == 0)
        running.poses.pop_back();  // no sample follows it
    if (playback)
        DetachCar();
    std::swap(running, kept);
}

void Ghost::StopRecording() { recording = startsRecording = false; }

void Ghost::RestartPlayback() {
    if (!HasSamples())
        return;
    ghostCar.PlaceAt(kept.start.body.position, 0, Zone::Track);
    ghostCar.dynamics.LoadState(kept.start);
    ghostCar.dynamics.ReleaseHold();
    ghostCar.state.laps = ghostCar.state.splitIndex = ghostCar.tracking.lineDebt = 0;
    ghostCar.state.currentLap = {.start = GameClock::Time()};
    ghostCar.SetSolid(true);
    ghostCar.SetInputSource(this);
    playback = Playback();
}

CarControlBlock Ghost::GetControls() const {
    return playback ? kept.samples[playback->sample] : CarControlBlock();
}

void Ghost::Play() {
    if (++playback->sample == kept.samples.size()) {
        DetachCar();
        return;
    }
    const u32 pose = playback->sample / GhostRecording::samplesPerPose;
    const u32 since = playback->sample % GhostRecording::samplesPerPose;
    if (since == 0)
        SetToPose(kept.poses[pose]);
    if (playback->hasStrayed && pose + 1 < kept.poses.size())
        Guide(kept.poses[pose], kept.poses[pose + 1], f32(since) / GhostRecording::samplesPerPose);
}

// A car that repeats the run exactly is left alone: the pose's rounded rotation would spoil that.
void Ghost::SetToPose(const GhostPose& pose) {
    RigidBodyState& body = ghostCar.dynamics.state;
    const v4f stray = pose.Position() - body.position;
    if (dot(stray, stray) == 0)
        return;
    playback->hasStrayed = true;
    body.position += v4f(stray.x, stray.y, stray.z, 0);
    body.rows = pose.Rotation();
}

// With tyres at another temperature or with other car data, a car at its limit is a metre off by the next
// pose. So it is pulled towards the Hermite spline between the two poses, and meets the next without a jerk.
void Ghost::Guide(const GhostPose& from, const GhostPose& to, f32 t) {
    constexpr f32 pull = 0.25f;  // of the difference, in each step
    const f32 interval = GhostRecording::samplesPerPose * GameClock::Step();
    const v4f way = to.Position() - from.Position();
    if (length(way) > GhostPose::fastest * interval)
        return;  // the recorded car was put there
    const v4f first = from.Velocity() * interval, last = to.Velocity() * interval;
    const v4f square = way * 3 - first * 2 - last, cubic = first + last - way * 2;
    const v4f place = from.Position() + (first + (square + cubic * t) * t) * t;
    const v4f velocity = (first + (square * 2 + cubic * (3 * t)) * t) * (1 / interval);

    const auto level = [](v4f v) { return v4f(v.x, 0, v.z, 0); };  // its height is left to the suspension
    RigidBodyState& body = ghostCar.dynamics.state;
    body.position += level(place - body.position) * pull;
    body.velocity += level(velocity - body.velocity) * pull;
}

void Ghost::DetachCar() {
    playback.reset();
    ghostCar.SetSolid(false);
    ghostCar.UseDefaultInput();
    ghostCar.dynamics.SetControls({});  // first: the change from the AI's controls would release the car
    ghostCar.dynamics.Hold();
}

void Ghost::Stop() {
    StopRecording();
    startsPlayback = false;
    DetachCar();
}

void Ghost::Reset() {
    Stop();
    playbackBeforeFrozen.reset();
    running.Clear();
    kept.Clear();
}

// The ghost car itself is a component: the mode brings it back.
void Ghost::SetFrozen(bool on) {
    if (std::exchange(frozen, on) == on)
        return;
    if (on) {
        playbackBeforeFrozen = playback;
        return;
    }
    playback = playbackBeforeFrozen;
    if (playback)
        ghostCar.SetInputSource(this);
    else
        ghostCar.UseDefaultInput();
}

bool Ghost::ReadFromStream(Input& stream) {
    GhostRecording loaded;
    if (const char* const fault = loaded.Unpack(stream, capacity)) {
        platform::printRationed("%s: the ghost is refused: %s\n", stream.describe().text, fault);
        return false;
    }
    Reset();
    kept = loaded;  // into the memory that `kept` has reserved
    CheckStartState();
    return true;
}

// A car that loads a state brings all its numbers into range.
void Ghost::CheckStartState() {
    CarDynamics& dynamics = ghostCar.dynamics;
    CarStateBuffer own;
    dynamics.SaveState(own);
    InputMem start(&kept.start, sizeof kept.start);
    dynamics.Load(start);
    dynamics.SaveState(kept.start);
    dynamics.Restore(&own);
}

bool Ghost::WriteToStream(Output& stream, StringRef driverName, StringRef secondName) const {
    if (!HasSamples())
        return false;
    const std::string bytes = kept.Pack(driverName.empty() ? Name() : driverName, secondName);
    return stream.write(bytes.data(), int(bytes.size())) == int(bytes.size());
}

GhostWriterThread::GhostWriterThread(const Ghost& ghost, void* dataBuffer, u32 bufferSize,
                                     StringRef driverName)
    : Thread(Priority::Level3),
      data(dataBuffer),
      recording(ghost.Kept()),
      capacity(bufferSize),
      driver(driverName) {
    name = "ghost writer";
}

void GhostWriterThread::Start() {
    Thread::Start();
    SetPriority(Priority::Level1);
}

void GhostWriterThread::Run() {
    const std::string bytes = recording.samples.empty() ? "" : recording.Pack(driver, "");
    if (bytes.size() <= capacity) {
        std::memcpy(data, bytes.data(), bytes.size());
        size = u32(bytes.size());
    }
    done = true;
}

}  // namespace corvanta
