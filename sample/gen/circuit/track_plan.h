#pragma once

#include <span>

#include "sample/gen/circuit/ideal_line.h"
#include "sample/gen/circuit/places.h"
#include "track/racing_line.h"

namespace corvanta::samplegen {

struct TrackCurve {
    std::string name;
    std::vector<v4f> points;
};

// A line that cars follow, and all that they read at each of its points.
struct DrivenLine {
    std::string files;              // the name of its vector files, after that of the track
    TrackCurve line, inner, outer;  // inner is the right edge of the road or lane, outer the left one
    std::vector<f64> stations;
    std::vector<LineEdges> edges;
    std::vector<i32> lookAhead;  // points
};

// All that cars find along the sample circuit. Every file of the track is written from it.
class TrackPlan {
public:
    explicit TrackPlan(const std::string& file);  // with the circuit's tables

    static constexpr f64 topSpeed = 93;  // m/s, on straights

    struct Section {
        int start;  // point of the racing line
        f64 speed;  // m/s
        int turn;   // 1 to the right, -1 to the left, 0 straight
    };
    struct VisibleBend {
        int start, end;  // points of the racing line
        int picture;
    };
    using Events = std::map<int, std::vector<std::string>>;  // by the points of a line

    const DrivenLine& racingLine() const { return lines[0]; }
    const DrivenLine& pitLine() const { return lines[1]; }
    int pointAt(const DrivenLine& line, f64 station) const;  // the nearest one
    f64 lapTime() const;                                     // s, of a car alone on the racing line

    const Circuit circuit;
    Things things;
    std::vector<DrivenLine> lines;  // the racing line, then the side lines in the game's order
    std::vector<Section> sections;
    std::vector<VisibleBend> visibleBends;
    std::map<std::string, Events> events;   // by the names of the lines
    std::vector<TrackCurve> timingVolumes;  // four sides each

private:
    void layRacingLine();
    void layPitLine();
    void layPitStops();
    void layGarages();
    void addSideLine(std::span<const Spot> spots, f64 halfWidth, int lookAhead);
    void divideIntoSections();
    void driveALap();
    void showBends();
    void placeEvents(const Table& table);
    void addTimingVolume(const std::string& name, const std::vector<v4f>& points, int point);

    const IdealLine ideal;
    std::vector<f64> speeds;  // of the lap, at each point of the racing line; m/s
};

}  // namespace corvanta::samplegen
