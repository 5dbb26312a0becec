#include "sample/gen/check/check_track.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <optional>

#include "cameras/television/file/track_camera_record.h"
#include "database/track.h"
#include "sample/gen/circuit/events.h"
#include "sample/gen/circuit/layout_faults.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/common/side_by_side.h"
#include "track/track_data.h"

namespace corvanta::samplegen {
namespace {

// Neighbour links that the triangle on the other side doesn't return.
i64 oneSidedLinks(const SodMesh& mesh) {
    i64 count = 0;
    for (size_t i = 0; i < mesh.Triangles().size(); i++)
        for (const u16 neighbour : mesh.Triangles()[i].neighbour)
            count += neighbour != SodTriangle::border &&
                     std::ranges::count(mesh.Triangles()[neighbour].neighbour, i) != 1;
    return count;
}

struct Figure {
    const char* what;
    f64 value, least, most;
};

int countFaults(const std::string& stem, std::initializer_list<Figure> figures) {
    int faults = 0;
    for (const auto& [what, value, least, most] : figures) {
        if (value >= least && value <= most)
            continue;
        std::fprintf(stderr, "%s: %g %s, not %g to %g\n", stem.c_str(), value, what, least, most);
        faults++;
    }
    return faults;
}

// What would trip cars up on a line, on its edges and in its tables.
struct LineFaults {
    i64 offGround = 0, backwards = 0, blind = 0;

    // `beside` is the line on which the counterparts of the line's points are.
    void count(const LineEntry& driven, const TrackLine& beside) {
        const TrackLine& line = *driven.line;
        int triangle = -1;
        for (const v4f point : line.points) {
            triangle = g_SodMesh->LocateTriangle(point, triangle);
            offGround += triangle < 0;
        }
        for (const TrackLine* const edge : {driven.inner, driven.outer})
            for (int i = 0; i < std::min(line.pointCount, edge->pointCount); i++)
                backwards += dot(line.GetDelta(i, 1), edge->GetDelta(i, 1)) <= 0;
        for (int i = 0; i < line.pointCount; i++) {
            const auto& [right, left, counterparts] = driven.pointTable[i];
            const auto& [centre, spare, negative, positive] = driven.records[i];
            blind += right <= 0 || left >= 0 || std::min({centre, negative, positive}) <= 0 ||
                     !std::ranges::all_of(counterparts, [&](int point) { return beside.HasPoint(point); });
        }
    }
};

int checkLines(const TrackPlan& plan, const std::string& circuit) {
    const std::string stem = trackStem(circuit);
    const Track record(circuit.c_str());
    TrackData track;
    if (!track.Load(record)) {
        std::fprintf(stderr, "%s: the game can't start on this track\n", stem.c_str());
        return 1;
    }

    const TrackLine& racing = *track.racingLine;
    const RacingLine& lines = *track.racingLines;
    f32 least = 1, most = 1;  // metres between two points
    i64 timed = 0, signs = 0;
    for (int i = 0; i < racing.pointCount; i++) {
        const v4f way = racing.GetDelta(i, 1);
        least = std::min(least, std::hypot(way.x, way.z));
        most = std::max(most, std::hypot(way.x, way.z));
        for (const TimingVolume* const volume :
             {&track.finishVolume, &track.split1Volume, &track.split2Volume})
            timed += volume->Contains(racing.points[i]);
        if (const TrackEvents::List* const events = track.racingLineEvents->Find(i))
            signs += std::ranges::count(*events, TrackEvent::BendStart, &TrackEvent::code);
    }
    const auto isLast = [](const TrackCameraRecord& camera) { return camera.successors.empty(); };
    const LineEntry main{.bends = {},
                         .pointTable = lines.edgeTable,
                         .records = lines.samples.table,
                         .line = &racing,
                         .inner = track.curves->Find("innerline"),
                         .outer = track.curves->Find("outerline")};
    LineFaults found;
    found.count(main, *main.inner);
    for (const LineEntry& side : lines.entries)
        found.count(side, *track.pitLine);
    const auto isStill = [](const BendRecord& section) { return std::ranges::min(section.speeds) <= 0; };
    i64 lost = 0;
    for (const auto& [section, things] : plan.things)
        lost += i64(things.size()) - i64(track.positions->Section(section.c_str()).entries.size());

    const auto isAt = [&](const char* what, int point, f64 station) {
        const f64 planned = plan.pointAt(plan.racingLine(), station);
        return Figure{what, f64(point), planned, planned};
    };
    const f64 points = f64(plan.racingLine().line.points.size()), sections = f64(plan.sections.size()),
              bends = f64(plan.circuit.line().bends().size());
    const CircuitFigures& figures = plan.circuit.figures();
    return countFaults(
        stem, {
                  {"points of the racing line", f64(racing.pointCount), points, points},
                  {"metres in the track's record", 1000 * record.lapLengthKm, racing.pointCount - 5.0,
                   racing.pointCount + 5.0},
                  {"metres at least between them", least, 0.99, 1},
                  {"metres at most between them", most, 1, 1.01},
                  {"sections of the racing line", f64(lines.bends.size()), sections, sections},
                  {"sections without speeds", f64(std::ranges::count_if(lines.bends, isStill)), 0, 0},
                  {"bends with a sign", f64(signs), bends, bends},
                  isAt("is the finish line's point", track.finishPoint, figures.finish),
                  isAt("is the first split's point", track.split1Point, figures.firstSplit),
                  isAt("is the second split's point", track.split2Point, figures.secondSplit),
                  {"points in the timing volumes", f64(timed), 3, 3},
                  {"points beside the ground", f64(found.offGround), 0, 0},
                  {"points where an edge runs backwards", f64(found.backwards), 0, 0},
                  {"points that tell cars nothing about the road", f64(found.blind), 0, 0},
                  {"places that the game doesn't look up", f64(lost), 0, 0},
                  {"trackside cameras that no other follows",
                   f64(std::ranges::count_if(TrackCameras::Shared(track)->records, isLast)), 0, 0},
              });
}

}  // namespace

int checkTracks(const std::string& made) {
    const std::vector<std::string> circuits = circuitKeys();
    std::vector<std::optional<TrackPlan>> plans(circuits.size());
    sideBySide(plans.size(), [&](size_t i) { plans[i].emplace(circuitFolder(circuits[i])); });

    const MadeFiles files(made);
    int faults = 0;
    for (size_t i = 0; i < plans.size(); i++) {
        const std::string& circuit = circuits[i];
        const TrackPlan& plan = *plans[i];
        faults += printLayoutFaults(plan);
        g_SodMesh = new SodMesh;  // for good, as in the game
        g_SodMesh->Load(trackStem(circuit).c_str());
        faults += countFaults(
            trackStem(circuit),
            {{"triangles of the ground", f64(g_SodMesh->Triangles().size()), 10000, 0xFFFF},
             {"triangles that their neighbours don't know", f64(oneSidedLinks(*g_SodMesh)), 0, 0}});
        faults += checkLines(plan, circuit);
    }
    return faults;
}

}  // namespace corvanta::samplegen
