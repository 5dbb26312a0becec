#include "sample/gen/circuit/layout_faults.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <numbers>

#include "sample/gen/circuit/map_frame.h"

namespace corvanta::samplegen {
namespace {

class FaultFinder {
public:
    explicit FaultFinder(const TrackPlan& trackPlan) : plan(trackPlan), circuit(trackPlan.circuit) {}

    int Find() {
        LookAtRing();
        for (const Bend& bend : circuit.line().bends())
            LookAtBend(bend);
        if (count > 0)
            return count;  // what follows would only repeat it
        LookAtSize();
        LookAtPits();
        LookAtHeights();
        LookForNearStretches();
        return count;
    }

private:
    [[gnu::format(printf, 2, 3)]] void Report(const char* format, ...) {
        std::fprintf(stderr, "%s: ", circuit.folder.c_str());
        std::va_list values;
        va_start(values, format);
        std::vfprintf(stderr, format, values);
        va_end(values);
        std::fputc('\n', stderr);
        count++;
    }

    void LookAtRing() {
        const CentreLine& line = circuit.line();
        const Place gap = line.gap();
        if (const f64 turn = std::abs(gap.heading) * 180 / std::numbers::pi; turn > 1e-4)
            return Report("the bends add up to %.1f degrees too many or too few: a lap is 360, or -360",
                          turn);
        if (const f64 distance = std::hypot(gap.x, gap.z); distance > 0.001)
            Report(
                "the ring misses its beginning by %.1f m: give two straights a *, which don't run the same "
                "way",
                distance);
    }

    void LookAtBend(const Bend& bend) {
        const char* const name = bend.name.c_str();
        if (bend.straight < 0)
            Report(
                "the straight after %s would have to be %.0f m long: make others longer, or turn its "
                "neighbours",
                name, bend.straight);
        if (bend.radius * std::abs(bend.turn) < bend.ramp)
            Report("%s is over before its ramp of %.0f m is: give it a shorter one", name, bend.ramp);
        if (const f64 least = 13 + circuit.figures().roadWidth / 2; bend.radius < least)
            Report("%s has a radius of %.0f m, and cars don't get round less than %.0f m on this road", name,
                   bend.radius, least);
    }

    void LookAtSize() {
        constexpr f64 most = MapFrame::side * MapFrame::metresPerUnit - 60;
        Place low = circuit.line().at(0), high = low;
        for (f64 station = 0; station < circuit.line().length(); station += 5) {
            const Place place = circuit.line().at(station);
            low = {std::min(low.x, place.x), std::min(low.z, place.z)};
            high = {std::max(high.x, place.x), std::max(high.z, place.z)};
        }
        if (const f64 side = std::max(high.x - low.x, high.z - low.z); side > most)
            Report(
                "it is %.0f m wide or high, and maps end at %.0f m: turn it by a figure \"heading\", or fold "
                "it",
                side, most);
    }

    void LookAtPits() {
        constexpr f64 leastWayToBend = 130;
        const CircuitFigures& figures = circuit.figures();
        const std::vector<Bend>& bends = circuit.line().bends();
        const f64 straight = bends.back().straight, wayToBend = bends.front().entry - figures.pitLineTo;
        if (straight < figures.leastPitStraight)
            Report(
                "the straight past the pits, after the last bend, is %.0f m long: the pit lane needs %.0f m",
                straight, figures.leastPitStraight);
        else if (wayToBend < leastWayToBend)
            Report("the first bend comes %.0f m after the end of the pits' line: cars need %.0f m", wayToBend,
                   leastWayToBend);
    }

    void LookAtHeights() {
        constexpr f64 step = 5, mostOnGrid = 0.015, mostOfRoad = 0.14, gravity = 9.81, mostLift = 0.75;
        constexpr f64 gridFrom = 60, gridTo = 330;
        f64 onGrid = 0;
        struct {
            f64 share = 0, station = 0;
        } steepest, sharpest;
        const DrivenLine& racing = plan.racingLine();
        for (f64 station = 0; station < circuit.line().length(); station += step) {
            const f64 back = circuit.height(station - step), here = circuit.height(station),
                      on = circuit.height(station + step);
            const f64 slope = std::abs(on - back) / (2 * step),
                      speed = plan.speedAt(plan.pointAt(racing, station));
            const f64 lift = speed * speed * (2 * here - back - on) / (step * step) / gravity;
            if (station > gridFrom && station < gridTo)
                onGrid = std::max(onGrid, slope);
            if (slope > steepest.share)
                steepest = {slope, station};
            if (lift > sharpest.share)
                sharpest = {lift, station};
        }
        if (onGrid > mostOnGrid)
            Report(
                "grid and pits lie on a slope of %.1f %%: from station %.0f to %.0f the heights may change "
                "by %.1f %%",
                100 * onGrid, gridFrom, gridTo, 100 * mostOnGrid);
        if (steepest.share > mostOfRoad)
            Report("the road has a slope of %.0f %% at station %.0f: at most %.0f", 100 * steepest.share,
                   steepest.station, 100 * mostOfRoad);
        if (sharpest.share > mostLift)
            Report(
                "cars would fly over the crest at station %.0f, which takes %.0f %% of their weight: at most "
                "%.0f",
                sharpest.station, 100 * sharpest.share, 100 * mostLift);
    }

    f64 HalfWidth(f64 station) const {
        const CrossSection section = circuit.section(station);
        return std::max(-section.points[0].offset, section.points[CrossSection::pointCount - 1].offset);
    }

    // Looks for the two nearest stretches that don't follow each other.
    void LookForNearStretches() {
        constexpr f64 step = 8, following = 200, between = 8;
        struct Sample {
            Place place;
            f64 halfWidth;
        };
        std::vector<Sample> samples;
        for (f64 station = 0; station < circuit.line().length(); station += step)
            samples.push_back({circuit.line().at(station), HalfWidth(station)});
        struct {
            f64 room = 0, distance = 0;
            size_t from = 0, to = 0;
        } worst;
        for (size_t i = 0; i < samples.size(); i++)
            for (size_t j = i + size_t(following / step);
                 j < samples.size() && (samples.size() - j + i) * step > following; j++) {
                const f64 distance = std::hypot(samples[i].place.x - samples[j].place.x,
                                                samples[i].place.z - samples[j].place.z);
                const f64 room = distance - samples[i].halfWidth - samples[j].halfWidth - between;
                if (room < worst.room)
                    worst = {room, distance, i, j};
            }
        if (worst.room < 0)
            Report("stations %.0f and %.0f are %.0f m apart: with what lies beside the road they need %.0f m",
                   f64(worst.from) * step, f64(worst.to) * step, worst.distance, worst.distance - worst.room);
    }

    const TrackPlan& plan;
    const Circuit& circuit;
    int count = 0;
};

}  // namespace

int printLayoutFaults(const TrackPlan& plan) { return FaultFinder(plan).Find(); }

}  // namespace corvanta::samplegen
