#include "sample/gen/circuit/figures.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sample/gen/circuit/map_frame.h"

namespace corvanta::samplegen {
namespace {

// Gives the value that a row has, or the usual one.
class FigureReader {
public:
    explicit FigureReader(const Table& rows) : table(rows), isAsked(rows.size()) {}
    f64 operator()(const char* name, f64 usual) {
        for (size_t i = 0; i < table.size(); i++)
            if (table[i]["figure"] == name) {
                isAsked[i] = true;
                return table[i].number("value");
            }
        return usual;
    }

    void expectAllAsked() const {
        if (const auto row = std::ranges::find(isAsked, false); row != isAsked.end())
            table[size_t(row - isAsked.begin())].fail("there is no such figure");
    }

private:
    const Table& table;
    std::vector<bool> isAsked;
};

// Where a line begins on the map if it has this heading there and its middle is that of the map.
Place placeOnMap(CentreLine line, f64 heading) {
    line.moveTo({0, 0, heading});
    Place low = line.at(0), high = low;
    for (f64 station = 0; station < line.length(); station += 5) {
        const Place place = line.at(station);
        low = {std::min(low.x, place.x), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.z, place.z)};
    }
    return {std::round(MapFrame::middleX - (low.x + high.x) / 2),
            std::round(MapFrame::middleZ - (low.z + high.z) / 2), heading};
}

}  // namespace

CircuitFigures::CircuitFigures(const Table& table, const CentreLine& line) {
    FigureReader figure(table);
    const f64 straight = line.bends().back().straight;
    const Place usualStart = placeOnMap(line, figure("heading", 0) * std::numbers::pi / 180);
    start = {figure("start x", usualStart.x), figure("start z", usualStart.z), usualStart.heading};
    // What a long straight has to spare is shared by both ends of the pit lane.
    stationZero = figure("station zero", std::clamp((straight - 510) / 1.5, 100.0, 170.0));
    const f64 lastExit = -stationZero, firstEntry = straight - stationZero;

    isStreet = figure("street", 0) != 0;
    isBare = figure("bare earth", 0) != 0;
    roadWidth = figure("road width", isStreet ? 10 : 14);
    startWidth = figure("start width", std::min(roadWidth + 2, 16.0));
    startWidthFrom = figure("start width from", lastExit + 60);
    startWidthTo = figure("start width to", firstEntry - 60);
    vergeWidth = figure("verge", isStreet ? 0 : 2.5);
    narrowRunOff = figure("narrow run-off", isStreet ? 0 : 6);
    wideRunOff = figure("wide run-off", isStreet ? 0 : 19);
    brakingZone = figure("braking zone", 80);

    pitLaneMerge = figure("pit lane merge", std::min(115 + (stationZero - 100) / 2, 150.0));
    pitLaneFrom = figure("pit lane from", lastExit + 12 + pitLaneMerge);
    pitLaneTo = figure("pit lane to", std::clamp(firstEntry - 160 - pitLaneMerge, 290.0, 480.0));
    pitsFrom = figure("pits from", pitLaneFrom + 10);
    pitsTo = figure("pits to", pitLaneTo);
    pitLineFrom = figure("pit line from", lastExit + 5);
    pitLineSwerve = figure("pit line swerve", pitLaneMerge - 35);
    pitLineTo = figure("pit line to", pitLaneTo + pitLaneMerge + 25);
    limitFrom = figure("limit from", std::min(pitLaneFrom + 35, 35.0));
    limitTo = figure("limit to", std::min(pitLaneTo - 20, 300.0));

    firstSplit = figure("first split", finish + 0.315 * line.length());
    secondSplit = figure("second split", finish + 0.637 * line.length());
    hasShortLine = figure("short line", 0) != 0;
    lineMargin = figure("line margin", 1.4);
    wallMargin = figure("wall margin", isStreet ? 0.8 : 0);
    leastLookAhead = figure("least look-ahead", 6);
    bendGrip = figure("bend grip", 0.9);
    lapRecord = figure("lap record", 0);
    tyreWear = figure("tyre wear", 1);
    figure.expectAllAsked();
}

}  // namespace corvanta::samplegen
