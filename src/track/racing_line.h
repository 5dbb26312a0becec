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
    // Racing line: the points beside it on the inner and the outer line. Side lines: on the pit line.
    i32 counterparts[2] = {};
};
static_assert(sizeof(LineEdges) == 16);

// How many points to look ahead from each point of the racing line.
class TrackSamples {
public:
    struct Sample {
        i32 a = 0, b = 0, c = 0, d = 0;
    };

    i32 GetA(int i) const { return table[i].a; }  // on the line
    i32 GetC(int i) const { return table[i].c; }  // at the left edge
    i32 GetD(int i) const { return table[i].d; }  // at the right edge

    std::vector<Sample> table;
};

// A line through the pits with what stands beside each of its points.
struct LineEntry {
    struct Record {
        i32 p = 0, o = 0, i = 0;  // points to look ahead: on the line, at the left and at the right edge
    };

    std::vector<BendRecord> bends;
    std::vector<LineEdges> pointTable;
    std::vector<Record> records;
    const TrackLine *line = nullptr, *inner = nullptr, *outer = nullptr;  // the curves; right and left edge
};

// The racing line and the lines through the pits, with all that cars read at each of their points.
class RacingLine {
public:
    static constexpr int pitLine = 0, firstPitStop = 1, firstGarage = 11, entryCount = 31;

    // All curves must exist; the events are those of the racing line.
    RacingLine(const CurveSet& curves, const TrackEvents& racingEvents, TrackSectors& sectors,
               StringRef stem);

    void BuildPitBends(const TrackEvents& pitEvents, TrackSectors& sectors);
    void BuildSideBend(int entry);  // pit stops and garages are one bend each

    int FindBendAt(int index) const;  // -1 when the racing line has no bends
    int FindEntryBendAt(int entry, int index) const;

    // Of a point of a side line.
    v4f GetEntryPointXZ(int entry, int i) const;  // the distances to the edges
    void GetEntryPointExtra(int entry, int i, int& a, int& b) const;
    i32 GetEntryRecord0(int entry, int i) const { return entries[entry].records[i].p; }
    i32 GetEntryRecord1(int entry, int i) const { return entries[entry].records[i].o; }
    i32 GetEntryRecord2(int entry, int i) const { return entries[entry].records[i].i; }

    std::vector<BendRecord> bends;  // of the racing line
    std::vector<LineEdges> edgeTable;
    TrackSamples samples;
    LineEntry entries[entryCount];  // the pit line, 10 pit stops, 20 garages
};

}  // namespace corvanta
