#pragma once

#include <vector>

#include "track/bend_record.h"
#include "track/curve_set.h"
#include "track/track_events.h"
#include "track/track_sectors.h"

namespace corvanta {

// The road beside one point of a line, as an ".iol" file holds it.
struct LineEdges {
    f32 positive = 0;  // m to the right edge
    f32 negative = 0;  // m to the left edge, below 0
    // The points beside this one: on the inner and the outer line for the racing line, else on the pit line.
    i32 counterparts[2] = {};
};
static_assert(sizeof(LineEdges) == 16);

// How many points cars look ahead from one point of a line.
struct LookAhead {
    i32 centre = 0;    // on the line
    i32 spare = 0;     // kept for the racing line
    i32 negative = 0;  // at the left edge
    i32 positive = 0;  // at the right edge
};

class TrackSamples {
public:
    i32 GetA(int i) const { return table[i].centre; }
    i32 GetC(int i) const { return table[i].negative; }
    i32 GetD(int i) const { return table[i].positive; }

    std::vector<LookAhead> table;
};

// A line through the pits, with its bends and the tables of its points.
struct LineEntry {
    std::vector<BendRecord> bends;
    std::vector<LineEdges> pointTable;
    std::vector<LookAhead> records;
    const TrackLine *line = nullptr, *inner = nullptr, *outer = nullptr;  // the curves; right and left edge
};

// The racing line and the lines through the pits, with all that cars read at each of their points.
class RacingLine {
public:
    static constexpr int pitLine = 0, firstPitStop = 1, firstGarage = 11, entryCount = 31;

    // The name of a side line's curve; those of its edges end in "_inner" and "_outer".
    static String CurveName(int entry);
    // The name of a side line's vector files, without their endings.
    static String VectorFileName(int entry, StringRef stem);

    // All curves must exist; the events are those of the racing line.
    RacingLine(const CurveSet& curves, const TrackEvents& racingEvents, TrackSectors& sectors,
               StringRef stem);

    void BuildPitBends(const TrackEvents& pitEvents, TrackSectors& sectors);
    void BuildSideBend(int entry);  // pit stops and garages are one bend each

    int FindBendAt(int index) const;  // -1 when the racing line has no bends
    int FindEntryBendAt(int entry, int index) const;

    // The values of one point of a side line.
    v4f GetEntryPointXZ(int entry, int i) const;  // the distances to the edges
    void GetEntryPointExtra(int entry, int i, int& a, int& b) const;
    i32 GetEntryRecord0(int entry, int i) const { return entries[entry].records[i].centre; }
    i32 GetEntryRecord1(int entry, int i) const { return entries[entry].records[i].negative; }
    i32 GetEntryRecord2(int entry, int i) const { return entries[entry].records[i].positive; }

    std::vector<BendRecord> bends;  // of the racing line
    std::vector<LineEdges> edgeTable;
    TrackSamples samples;
    LineEntry entries[entryCount];  // the pit line, 10 pit stops, 20 garages

private:
    void BuildBends(const CurveSet& curves, const TrackEvents& racingEvents, TrackSectors& sectors);
};

}  // namespace corvanta
