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

// All that cars find along a circuit. Every file of the track is written from it.
class TrackPlan {
public:
    explicit TrackPlan(const std::string& folder);  // of the circuit's tables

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
    int pointAt(const DrivenLine& line, f64 station) const;         // the nearest one
    f64 speedAt(int point) const { return speeds[size_t(point)]; }  // m/s, of a car alone on the racing line
    f64 lapTime() const { return timeBetween(0, 0); }               // s, of the same
    f64 timeBetween(f64 from, f64 to) const;                        // stations; a lap when they are the same

    const Circuit circuit;
    const IdealLine ideal;
    Things things;
    std::vector<DrivenLine> lines;  // the racing line, then the side lines in the game's order
    std::vector<Section> sections;
    std::vector<VisibleBend> visibleBends;
    std::map<std::string, Events> events;   // by the names of the lines
    std::vector<TrackCurve> timingVolumes;  // four sides each

private:
    void layRacingLine();
    void keepOffWalls();
    void layPitLine();
    void layPitStops();
    void layGarages();
    void addSideLine(std::span<const Spot> spots, f64 halfWidth, int lookAhead);
    void divideIntoSections();
    void driveALap();
    void showBends();
    int signOf(size_t bend) const;
    void placeEvents();
    void mark(const DrivenLine& line, f64 station, const std::string& event);
    void addTimingLine(f64 station, const std::string& event, const std::string& volume);
    void addTimingVolume(const std::string& name, const std::vector<v4f>& points, int point);

    std::vector<f64> speeds;  // of the lap, at each point of the racing line; m/s
};

}  // namespace corvanta::samplegen
