#include "track/racing_line.h"

#include <algorithm>
#include <cstdio>

namespace corvanta {
namespace {

// One record for each point of a line. What the file lacks is 0.
template <class Record>
std::vector<Record> readVectorFile(StringRef name, StringRef ending, int count) {
    std::vector<Record> records(count);
    const String path(name, ending);
    const std::unique_ptr<Input> file = Input::open(path);
    const int size = count * int(sizeof(Record));
    if (!file || file->read(records.data(), size) < size)
        std::printf("%s is missing or too short: zeros stand in its place\n", path.text);
    return records;
}

std::vector<LookAhead> readLookAhead(StringRef name, int count) {
    struct Record {
        i32 points, spare;
    };
    const auto centre = readVectorFile<Record>(name, ".pov", count);
    readVectorFile<Record>(name, ".vop", 0);  // the file must exist, but is not used
    const auto negative = readVectorFile<Record>(name, ".oov", count);
    const auto positive = readVectorFile<Record>(name, ".iov", count);
    std::vector<LookAhead> table;
    table.reserve(count);
    for (int i = 0; i < count; i++)
        table.push_back({centre[i].points, centre[i].spare, negative[i].points, positive[i].points});
    return table;
}

}  // namespace

String RacingLine::CurveName(int entry) {
    if (entry == pitLine)
        return "pitline";
    return entry < firstGarage ? String("pitstop", dec(entry - firstPitStop + 1))
                               : String("ingarage", dec(entry - firstGarage + 1));
}

String RacingLine::VectorFileName(int entry, StringRef stem) {
    if (entry == pitLine)
        return String(stem, "pit");
    return entry < firstGarage ? String(stem, "p", dec(entry - firstPitStop))
                               : String(stem, "ga", dec(entry - firstGarage));
}

RacingLine::RacingLine(const CurveSet& curves, const TrackEvents& racingEvents, TrackSectors& sectors,
                       StringRef stem) {
    BuildBends(curves, racingEvents, sectors);
    const int count = racingEvents.line.pointCount;
    edgeTable = readVectorFile<LineEdges>(stem, ".iol", count);
    samples.table = readLookAhead(stem, count);

    for (int i = 0; i < entryCount; i++) {
        const String curve = CurveName(i), file = VectorFileName(i, stem);
        LineEntry& entry = entries[i];
        entry.line = curves.Find(curve, true);
        entry.inner = curves.Find(String(curve, "_inner"), true);
        entry.outer = curves.Find(String(curve, "_outer"), true);
        entry.pointTable = readVectorFile<LineEdges>(file, ".iol", entry.line->pointCount);
        entry.records = readLookAhead(file, entry.line->pointCount);
    }
}

// Each bend runs from a marker to the next one, the last bend back to the first marker.
void RacingLine::BuildBends(const CurveSet& curves, const TrackEvents& racingEvents, TrackSectors& sectors) {
    const auto marker = [&](int number) {
        return racingEvents.FindPointOf({TrackEvent::Sector, TrackEvent::SectorMarker, number});
    };
    const TrackLine &inner = *curves.Find("innerline", true), &outer = *curves.Find("outerline", true);
    const int first = marker(1);
    if (first < 0 || marker(2) < 0)
        return;
    for (int number = 0, start = first; start >= 0; number++) {
        const int next = marker(number + 2);
        BendRecord& bend =
            bends.emplace_back(number, racingEvents.line, inner, outer, start, next < 0 ? first : next, true);
        constexpr const char* keys[] = {"SectorSector",    "SectorInner",    "SectorOuter",
                                        "SectorSectorSim", "SectorInnerSim", "SectorOuterSim"};
        std::ranges::transform(keys, bend.speeds,
                               [&](const char* key) { return sectors.GetValue(key, number); });
        start = next;
    }
}

// The bends run from the line's beginning to the first marker, from marker to marker, and to the line's end.
void RacingLine::BuildPitBends(const TrackEvents& pitEvents, TrackSectors& sectors) {
    const auto marker = [&](int number) {
        return pitEvents.FindPointOf({TrackEvent::Sector, TrackEvent::PitSpeedMarker, number});
    };
    LineEntry& pit = entries[pitLine];
    const f32 exit = sectors.GetValue("SectorPitExit", 0);
    for (int number = 0, start = 0; start >= 0; number++) {
        const int next = marker(number + 1);
        BendRecord& bend = pit.bends.emplace_back(number, *pit.line, *pit.inner, *pit.outer, start,
                                                  next < 0 ? pit.line->pointCount - 1 : next, false);
        constexpr struct {
            const char* key;
            f32 usual;
        } pitSpeeds[] = {{"SectorPit", 40}, {"SectorPitInner", 39.9f}, {"SectorPitOuter", 39.9f}};
        for (int i = 0; i < 3; i++) {
            const f32 stored = sectors.GetValue(pitSpeeds[i].key, number);
            bend.speeds[i] = bend.speeds[i + BendRecord::firstSimulationSpeed] =
                stored == 0 ? pitSpeeds[i].usual : stored;
        }
        bend.pitExit = exit;
        start = next;
    }
}

void RacingLine::BuildSideBend(int entry) {
    LineEntry& side = entries[entry];
    BendRecord& bend =
        side.bends.emplace_back(0, *side.line, *side.inner, *side.outer, 0, side.line->pointCount - 1, false);
    constexpr f32 speeds[] = {5, 4.9f, 4.9f, 5, 4.9f, 4.9f};
    std::ranges::copy(speeds, bend.speeds);
}

int RacingLine::FindBendAt(int index) const {
    int wrapping = -1;
    for (const BendRecord& bend : bends) {
        if (bend.own.end < bend.own.start)
            wrapping = bend.number;
        if (bend.own.start <= index && index <= bend.own.end)
            return bend.number;
    }
    return wrapping;
}

int RacingLine::FindEntryBendAt(int entry, int index) const {
    for (const BendRecord& bend : entries[entry].bends)
        if (bend.own.start <= index && index <= bend.own.end)
            return bend.number;
    return -1;
}

v4f RacingLine::GetEntryPointXZ(int entry, int i) const {
    const LineEdges& edges = entries[entry].pointTable[i];
    return {edges.positive, 0, edges.negative, 0};
}

void RacingLine::GetEntryPointExtra(int entry, int i, int& a, int& b) const {
    const LineEdges& edges = entries[entry].pointTable[i];
    a = edges.counterparts[0];
    b = edges.counterparts[1];
}

}  // namespace corvanta
