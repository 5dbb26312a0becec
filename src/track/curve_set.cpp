#include "track/curve_set.h"

#include <algorithm>
#include <cstdio>

#include "core/memory_streams.h"
#include "core/stream_readers.h"

namespace corvanta {
namespace {

// Reads curves of both versions. Behind the end of the file all values are 0.
class CurveReader {
public:
    explicit CurveReader(Input& stream) : in(stream) {}

    bool IsComplete() const { return complete; }

    template <class T>
    T Value() {
        T value{};
        if (in.read(&value, sizeof value) < int(sizeof value))
            complete = false;
        return value;
    }

    TrackLine Curve(u32 version) {
        if (version == 1)
            return OldCurve();
        const String name = readZString(in);
        const bool flag = Value<i32>() != 0;
        TrackLine line(name, Points<v4f>());
        line.flagA = flag;
        return line;
    }

private:
    struct Vector3 {
        f32 x, y, z;
        operator v4f() const { return {x, y, z, 0}; }
    };

    TrackLine OldCurve() {
        Value<u32>();
        const String name = readLine(in);
        const i32 valueA = Value<i32>();
        const bool flagA = Value<u8>() != 0, flagB = Value<u8>() != 0;
        const i32 valueB = Value<i32>();
        const f32 valueC = Value<f32>(), length = Value<f32>();
        TrackLine line(name, Points<Vector3>());
        line.valueA = valueA;
        line.flagA = flagA;
        line.flagB = flagB;
        line.valueB = valueB;
        line.valueC = valueC;
        line.length = length;
        return line;
    }

    template <class Point>
    std::vector<v4f> Points() {
        const u32 count = Value<u32>();
        if (count > u32(in.remaining()) / sizeof(Point))
            complete = false;
        std::vector<v4f> points(complete ? count : 0);
        for (v4f& point : points)
            point = Value<Point>();
        return points;
    }

    Input& in;
    bool complete = true;
};

}  // namespace

CurveSet::CurveSet(StringRef stem) {
    const String file(stem, ".crv");
    std::unique_ptr<Input> stream = Input::open(file);
    if (!stream)
        return;
    InputMem in(std::move(stream));
    Read(in, file);
}

void CurveSet::Read(Input& in, StringRef file) {
    CurveReader reader(in);
    const u32 version = reader.Value<u32>();
    if (version != 1 && version != 2) {
        std::printf("%s is of an unknown version: it isn't read\n", String(file).text);
        return;
    }
    for (u32 left = reader.Value<u32>(); left > 0; --left) {
        TrackLine line = reader.Curve(version);
        if (!reader.IsComplete()) {
            std::printf("%s ends too early: %u curves are missing\n", String(file).text, left);
            return;
        }
        if (line.pointCount > 0 && IsWanted(line.name))
            lines.push_back(std::move(line));
    }
}

const TrackLine* CurveSet::Find(StringRef name, bool mustExist) const {
    const auto found = std::ranges::find_if(lines, [&](const TrackLine& line) { return line.name == name; });
    if (found != lines.end())
        return &*found;
    if (mustExist)
        std::printf("Curve '%s' not found... about to die.\n", String(name).text);
    return nullptr;
}

bool CurveSet::IsWanted(StringRef name) {
    constexpr StringRef names[] = {"actualracingline", "innerline",     "outerline",  "pitline",
                                   "pitline_outer",    "pitline_inner", "blimpspline"};
    constexpr StringRef beginnings[] = {"ingarage", "pitstop",   "cam",       "helicurve", "jumbopath",
                                        "gridwalk", "red_arrow", "gridclear", "flyby"};
    constexpr StringRef parts[] = {"watch", "follow", "volume"};
    return std::ranges::any_of(names, [&](StringRef text) { return name == text; }) ||
           std::ranges::any_of(beginnings, [&](StringRef text) { return name.startsWith(text); }) ||
           std::ranges::any_of(parts, [&](StringRef text) { return name.find(text) >= 0; });
}

}  // namespace corvanta
