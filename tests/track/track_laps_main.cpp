#include <algorithm>
#include <cstdio>

#include "database/driver.h"
#include "platform/system.h"
#include "tests/support/ground_picture.h"
#include "tests/support/lapping_cars.h"

using namespace corvanta;

namespace {

void printTrack(const TrackData& track) {
    int bends = 0;
    for (int point = 0; point < track.racingLine->pointCount; point++)
        if (const TrackEvents::List* const events = track.racingLineEvents->Find(point))
            bends += int(std::ranges::count(*events, TrackEvent::BendStart, &TrackEvent::code));
    std::printf("%s: %d points, finish %d, splits %d %d, pits %d to %d, %d bends in %d sections\n",
                track.track->name.text, track.racingLine->pointCount, track.finishPoint, track.split1Point,
                track.split2Point, track.pitEntryPoint,
                track.racingLineEvents->FindPointOf({TrackEvent::Pits, TrackEvent::PitExit}), bends,
                int(track.racingLines->bends.size()));
}

// The loaded track from above, and where a car drove.
bool drawMap(const TrackData& track, std::span<const v4f> path, const std::string& file) {
    constexpr Picture::Colour white{255, 255, 255}, yellow{255, 224, 0}, blue{40, 90, 255}, red{255, 0, 0},
        orange{255, 140, 0}, violet{190, 60, 220}, cyan{0, 220, 230};
    GroundPicture map(*g_SodMesh, 2);
    map.DrawLine(track.curves->Find("innerline")->points, white, true);
    map.DrawLine(track.curves->Find("outerline")->points, white, true);
    for (const LineEntry& side : track.racingLines->entries)
        map.DrawLine(side.line->points, &side == track.racingLines->entries ? cyan : orange);
    map.DrawLine(path, blue);
    map.DrawLine(track.racingLine->points, yellow, true);

    const auto markAll = [&](const PositionList& places, f32 size, Picture::Colour colour) {
        for (const PositionEntry& entry : places.entries)
            map.DrawMark(entry.position, size, colour);
    };
    for (const BendRecord& section : track.racingLines->bends)
        map.DrawMark(section.own.startPoint, 3, yellow);
    for (const PositionList* const boards : track.trackside)
        markAll(*boards, 2, violet);
    markAll(*track.marshal, 2, red);
    markAll(*track.grid, 2, white);
    markAll(*track.garage, 2, orange);
    for (const Matrix& box : track.pitBoxes)
        map.DrawMark(box.r3, 2, cyan);
    return map.Write(file);
}

void printLaps(const SampleCircuit& circuit, const LappingCars& cars) {
    f64 fastest = 1e9, slowest = 0;
    f32 farthest = 0;
    for (int i = 0; i < int(cars.entries.size()); i++) {
        const LappingCars::Entry& entry = *cars.entries[i];
        const ServerOptions::Entry& starter = circuit.options.drivers[i];
        for (int lap = 0; lap < int(entry.laps.size()); lap++) {
            const auto& [first, second, third] = entry.laps[lap];
            const f64 time = first + second + third;
            std::printf("%s %s lap %d %7.3f %7.3f %7.3f %7.3f\n", starter.carName,
                        g_Drivers.Find(starter.driver)->name.text, lap + 1, first, second, third, time);
            fastest = std::min(fastest, time);
            slowest = std::max(slowest, time);
        }
        farthest = std::max(farthest, entry.farthest);
        if (entry.hasTouched || entry.hasLeftRoad)
            std::printf("%s %s\n", starter.carName, entry.hasTouched ? "touched something" : "left the road");
    }
    std::printf("fastest %.3f  slowest %.3f  farthest from the line %.2f m\n", fastest, slowest, farthest);
}

}  // namespace

// Lets the cars of the sample race drive three laps each, and prints their times. With --map=FILE it leaves a
// picture of the track there, with the way of the first car.
int main(int count, char** arguments) {
    constexpr std::string_view mapOption = "--map=";
    const std::string_view option = count > 1 ? arguments[1] : "";
    const bool hasMap = option.starts_with(mapOption);

    SampleCircuit circuit;
    printTrack(circuit.track);
    LappingCars cars(circuit);
    std::vector<v4f> path;
    for (int steps = 0; steps < 50 * 600 && !cars.HaveDrivenTheirLaps(); steps++) {
        cars.Step();
        if (hasMap)
            path.push_back(cars.entries[0]->car.state.position);
    }
    printLaps(circuit, cars);
    if (hasMap && !drawMap(circuit.track, path, std::string(option.substr(mapOption.size())))) {
        std::printf("the map can't be written\n");
        platform::system::exit(1);
    }
    platform::system::exit(0);
}
