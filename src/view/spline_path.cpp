#include "view/spline_path.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "core/streams/stream_readers.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr i32 firstVersionWithLocalPaths = 101;
constexpr u32 mostKeys = 32768;
constexpr f32 sampleSpacing = 0.1f;  // m
constexpr int wholeSegment = 64000;
constexpr v4f origin{0, 0, 0, 1};

bool isPlace(v4f stored) {
    constexpr f32 farthest = 100000;  // m
    const f32 values[] = {stored.x, stored.y, stored.z, stored.w};
    return std::ranges::all_of(values, [](f32 value) { return std::abs(value) <= farthest; });
}

}  // namespace

f32 finiteOrZero(f32 stored) { return std::isfinite(stored) ? stored : 0; }

v4f finiteOrZero(v4f stored) {
    return {finiteOrZero(stored.x), finiteOrZero(stored.y), finiteOrZero(stored.z), finiteOrZero(stored.w)};
}

bool SplinePath::Read(ValueReader& file) {
    const i32 version = file.get<i32>();
    key = readZString(file.stream).hash();
    const u32 count = file.count(sizeof(SplineKey));
    local = version >= firstVersionWithLocalPaths && file.get<i32>() != 0;
    file.damaged |= count > mostKeys;
    if (file.damaged)
        return false;
    keys.resize(count);
    file.read(keys.data(), count * sizeof(SplineKey));
    file.damaged |= !std::ranges::all_of(keys, isPlace, &SplineKey::position);
    if (file.damaged)
        return false;
    if (!keys.empty())
        Prepare();
    return true;
}

v4f SplinePath::SegmentPoint(size_t segment, f32 u) const {
    const auto at = [&](size_t index) { return keys[std::min(index, keys.size() - 1)].position; };
    const v4f p0 = at(std::max<size_t>(segment, 1) - 1), p1 = at(segment), p2 = at(segment + 1),
              p3 = at(segment + 2);
    return 0.5f * (2 * p1 + (p2 - p0) * u + (2 * p0 - 5 * p1 + 4 * p2 - p3) * (u * u) +
                   (3 * p1 - p0 - 3 * p2 + p3) * (u * u * u));
}

void TimedSplinePath::Prepare() {
    constexpr int chords = 10;  // of a segment
    keys[0].time = length = 0;
    for (size_t i = 1; i < keys.size(); i++) {
        for (int chord = 0; chord < chords; chord++)
            length += corvanta::length(SegmentPoint(i - 1, f32(chord + 1) / chords) -
                                       SegmentPoint(i - 1, f32(chord) / chords));
        keys[i].time = length;
    }
}

v4f TimedSplinePath::Evaluate(f32 t) const {
    if (keys.empty())
        return origin;
    if (!(t > 0))
        return keys.front().position;
    const auto next = std::ranges::find_if(keys, [t](const SplineKey& point) { return point.time > t; });
    if (next == keys.end())
        return keys.back().position;
    const f32 start = next[-1].time;
    return SegmentPoint(size_t(next - keys.begin() - 1), (t - start) / (next->time - start));
}

void ArcLengthSplinePath::Prepare() {
    constexpr int step = wholeSegment / 1000;
    samples = {{0, 0}};
    v4f previous = keys[0].position;
    f32 travelled = 0;
    for (size_t segment = 0; segment + 1 < keys.size(); segment++)
        for (int fraction = 0; fraction < wholeSegment; fraction += step) {
            const ArcSample sample{u16(segment), u16(fraction)};
            const v4f point = PointOf(sample);
            travelled += corvanta::length(point - previous);
            previous = point;
            if (travelled <= sampleSpacing)
                continue;
            samples.push_back(sample);
            travelled -= sampleSpacing;
            length = sampleSpacing * f32(samples.size());
        }
    for (size_t i = 0; i < keys.size(); i++)
        keys[i].time = f32(i);
}

v4f ArcLengthSplinePath::PointOf(ArcSample sample) const {
    return SegmentPoint(sample.segment, f32(sample.fraction) / wholeSegment);
}

v4f ArcLengthSplinePath::Evaluate(f32 t) const {
    if (samples.empty())
        return origin;
    const f32 place = t > 0 ? t / sampleSpacing : 0;
    const size_t index = platform::truncToUnsigned(place);
    if (index + 1 >= samples.size())
        return PointOf(samples.back());
    const v4f from = PointOf(samples[index]);
    return from + (PointOf(samples[index + 1]) - from) * (place - f32(index));
}

void SplinePathSet::Load(StringRef fileName) {
    Clear();
    std::unique_ptr<Input> stream = Input::open(fileName);
    if (!stream)
        return;
    InputMem bytes(std::move(stream));
    ValueReader file(bytes);
    Read(file);
    if (file.damaged)
        std::printf("%.*s is damaged\n", fileName.length, fileName.text);
}

void SplinePathSet::Read(ValueReader& file) {
    constexpr size_t smallestPath = 9;  // bytes
    Clear();
    file.get<i32>();
    key = readZString(file.stream).hash();
    for (u32 left = file.count(smallestPath); left > 0 && !file.damaged; left--)
        if (auto path = std::make_unique<ArcLengthSplinePath>(); path->Read(file) && path->keys.size() >= 2)
            Add(std::move(path));
}

const SplinePath* SplinePathSet::Find(HString pathKey) const {
    const auto found = std::ranges::find(paths, pathKey, &SplinePath::key);
    return found != paths.end() ? found->get() : nullptr;
}

const SplinePath* FindSplinePath(std::span<const SplinePathSet> sets, HString key) {
    for (const SplinePathSet& set : sets)
        if (const SplinePath* const path = set.Find(key))
            return path;
    return nullptr;
}

}  // namespace corvanta
