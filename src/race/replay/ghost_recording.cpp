#include "race/replay/ghost_recording.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

#include "core/streams/lzss.h"
#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "core/text/text_field.h"
#include "platform/numbers.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// Ghost data is its unpacked size and, packed:
//   the header, and the start state
//   four rows of a byte for each sample: throttle, brake, and the steering's low and high byte, each as the
//     difference to the sample before
//   the changes of the buttons, with their count
//   the poses
struct GhostHeader {
    u32 version = 1;
    u32 frameRate = u32(std::lround(1 / GameClock::Step()));
    u32 sampleCount = 0;
    LapTimes times;
    f32 runTime = 0;
    char name[GhostRecording::nameSize] = {};
    char secondName[GhostRecording::nameSize] = {};
    u32 startSize = sizeof(CarStateBuffer);
};
static_assert(sizeof(GhostHeader) == 108);

struct ButtonChange {
    u32 sample, buttons;
};

using SampleBytes = std::array<u8, sizeof(CarControlBlock)>;
constexpr int packedRows = 4;  // the first bytes of a sample
constexpr u32 largestGhostData = 1 << 20;
constexpr f32 fixedOne = 32767;

i16 toFixed(f32 share) { return i16(std::lround(std::clamp(share, -1.0f, 1.0f) * fixedOne)); }

std::string rowsOf(const std::vector<CarControlBlock>& samples) {
    std::string rows;
    for (int row = 0; row < packedRows; ++row) {
        u8 before = 0;
        for (const CarControlBlock& sample : samples) {
            const u8 byte = std::bit_cast<SampleBytes>(sample)[row];
            rows += char(byte - before);
            before = byte;
        }
    }
    return rows;
}

void readRows(ValueReader& values, std::vector<CarControlBlock>& samples) {
    for (int row = 0; row < packedRows; ++row) {
        u8 byte = 0;
        for (CarControlBlock& sample : samples) {
            SampleBytes bytes = std::bit_cast<SampleBytes>(sample);
            bytes[row] = byte += values.get<u8>();
            sample = std::bit_cast<CarControlBlock>(bytes);
        }
    }
}

std::vector<ButtonChange> buttonChangesOf(const std::vector<CarControlBlock>& samples) {
    std::vector<ButtonChange> changes;
    for (u32 i = 0; i < samples.size(); ++i) {
        if (samples[i].buttons != (i ? samples[i - 1].buttons : 0))
            changes.push_back({i, samples[i].buttons});
    }
    return changes;
}

void readButtons(ValueReader& values, std::vector<CarControlBlock>& samples) {
    const std::vector<ButtonChange> changes = values.list<ButtonChange>();
    auto next = changes.begin();
    u32 held = 0;
    for (u32 i = 0; i < samples.size(); ++i) {
        if (next != changes.end() && next->sample == i)
            held = next++->buttons & GhostRecording::drivingButtons;
        samples[i].buttons = held;
    }
    values.damaged |= next != changes.end();  // out of order, or beyond the samples
}

bool isSound(const GhostPose& pose) {
    return std::ranges::all_of(pose.position,
                               [](f32 x) { return std::abs(x) < RigidBodyState::beyondAnyMap; }) &&
           std::ranges::any_of(pose.rotation, [](i16 x) { return x != 0; });
}

}  // namespace

GhostPose::GhostPose(const RigidBodyState& body)
    : position{body.position.x, body.position.y, body.position.z},
      velocity{toFixed(body.velocity.x / fastest), toFixed(body.velocity.z / fastest)} {
    const Quaternion q = Quaternion::FromMatrix(body.rows);
    std::ranges::transform(std::array{q.x, q.y, q.z, q.w}, rotation, toFixed);
}

v4f GhostPose::Velocity() const { return v4f(velocity[0], 0, velocity[1], 0) * (fastest / fixedOne); }

Matrix GhostPose::Rotation() const {
    const v4f q(rotation[0], rotation[1], rotation[2], rotation[3]);
    return Matrix::FromQuaternion({q * platform::safeReciprocalRoot(dot(q, q) + q.w * q.w)});
}

void GhostRecording::Reserve(u32 sampleCapacity) {
    samples.reserve(sampleCapacity);
    poses.reserve(sampleCapacity / samplesPerPose + 1);
}

void GhostRecording::Clear() {
    samples.clear();
    poses.clear();
    times = {};
    setTextField(name, "");
}

std::string GhostRecording::Pack(StringRef driverName, StringRef secondName) const {
    GhostHeader header{.sampleCount = u32(samples.size()), .times = times, .runTime = times.lap};
    setTextField(header.name, driverName);
    setTextField(header.secondName, secondName);
    std::string plain = bytesOf(header, start) + rowsOf(samples) + bytesOfList(buttonChangesOf(samples));
    for (const GhostPose& pose : poses)
        plain += bytesOf(pose);

    u8* const first = reinterpret_cast<u8*>(plain.data());
    ByteRange in{first, first, first + plain.size()}, out;
    LZSS::Compress(in, out);
    const std::unique_ptr<u8[]> packed(out.begin);
    return bytesOf(u32(plain.size())).append(out.begin, out.end);
}

const char* GhostRecording::Unpack(Input& stream, u32 sampleCapacity) {
    const u32 size = ValueReader(stream).get<u32>();
    if (size > largestGhostData)
        return "it is too large";
    LZSSExpander plain(std::make_unique<InputSection>(stream, stream.remaining()), int(size), 0);
    ValueReader values(plain);

    const GhostHeader header = values.get<GhostHeader>(), expected;
    if (values.damaged || plain.status() != 0)
        return "it is cut short";
    if (header.version != expected.version || header.startSize != expected.startSize)
        return "it is of another version";
    if (header.frameRate != expected.frameRate)
        return "it is of another frame rate";
    if (header.sampleCount == 0 || header.sampleCount > sampleCapacity)
        return "it is empty or too long";

    values.read(&start, sizeof start);
    samples.assign(header.sampleCount, {});
    readRows(values, samples);
    readButtons(values, samples);
    poses.resize((header.sampleCount + samplesPerPose - 1) / samplesPerPose);
    values.read(poses.data(), poses.size() * sizeof(GhostPose));
    if (values.damaged || plain.status() != 0)
        return "it is cut short or damaged";
    if (!header.times.IsFinite() || !std::isfinite(header.runTime) || !start.body.IsSound() ||
        !std::ranges::all_of(poses, isSound))
        return "it has numbers that make no sense";

    times = header.times;
    times.lap = header.runTime;
    setTextField(name, textOfField(header.name));
    makePrintable(name);
    return nullptr;
}

}  // namespace corvanta
