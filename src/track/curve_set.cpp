#include "track/curve_set.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "core/streams/stream_readers.h"

namespace corvanta {
namespace {

struct Vector3 {
    f32 x, y, z;
    operator v4f() const { return {x, y, z, 0}; }
};

TrackLine readOldCurve(ValueReader& file) {
    file.get<u32>();
    const String name = readLine(file.stream);
    file.get<std::array<u8, 18>>();  // flags and values that nobody needs
    const std::vector<Vector3> points = file.list<Vector3>();
    return TrackLine(name, {points.begin(), points.end()});
}

TrackLine readCurve(ValueReader& file) {
    const String name = readZString(file.stream);
    file.get<i32>();  // a flag that nobody needs
    return TrackLine(name, file.list<v4f>());
}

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
    ValueReader reader(in);
    const u32 version = reader.get<u32>();
    if (version != 1 && version != 2) {
        std::printf("%s is of an unknown version: it isn't read\n", String(file).text);
        return;
    }
    for (u32 left = reader.get<u32>(); left > 0; --left) {
        TrackLine line = version == 1 ? readOldCurve(reader) : readCurve(reader);
        if (reader.damaged) {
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
