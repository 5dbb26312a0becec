#include <algorithm>
#include <charconv>
#include <cstdio>
#include <ctime>
#include <iostream>
#include <string_view>

#include "platform/system.h"
#include "sample/gen/circuit/events.h"
#include "sample/gen/circuit/television.h"
#include "sample/gen/common/made_files.h"
#include "tests/support/car_scene.h"
#include "tests/support/landscape_scene.h"
#include "tests/support/png_file.h"

using namespace corvanta;

namespace {

constexpr const char* usage =
    "viewpoint [--track=KEY] [--made=FOLDER] [--weather=1 to 4] [--sky=REGION] [--lap=PREFIX] [--tv=PREFIX]\n"
    "[--time]\n"
    "Takes pictures of a circuit. Files that 'make_scenery scenery KEY FOLDER' has made go before those of\n"
    "the disc. The first prefix gets 8 pictures from the road and 4 from higher up, the other two for each\n"
    "television camera. Otherwise each line of the input has a file's name, the station, offset and height\n"
    "of the eye, the same of what it looks at, and the angle of the lens.\n";

struct Arguments {
    bool Take(std::string_view argument) {  // false for an unknown one
        const auto text = [&](std::string_view option, std::string& value) {
            if (argument.starts_with(option))
                value = argument.substr(option.size());
            return argument.starts_with(option);
        };
        if (argument == "--time")
            return isTimed = true;
        std::string number;
        const auto integer = [&](std::string_view option, auto& value) {
            return text(option, number) &&
                   std::from_chars(number.data(), number.data() + number.size(), value).ec == std::errc();
        };
        return text("--track=", track) || text("--made=", made) || text("--lap=", lap) || text("--tv=", tv) ||
               integer("--weather=", weather) || integer("--sky=", sky);
    }

    std::string track = "ashdene", made, lap, tv;
    i32 weather = 1;
    u32 sky = 2;
    bool isTimed = false;
};

struct View {
    std::string file;
    LandscapeScene::Place from, at;
    f32 angle;
};

bool take(LandscapeScene& scene, const View& view) {
    scene.Look(view.from, view.at, view.angle);
    const platform::testing::Frame frame = scene.Picture();
    Picture picture(int(frame.width), int(frame.height), {});
    for (size_t i = 0; i < frame.pixels.size(); i++)
        picture.pixels[i] = {u8(frame.pixels[i]), u8(frame.pixels[i] >> 8), u8(frame.pixels[i] >> 16)};
    return writePng(view.file, picture);
}

std::vector<View> viewsOfLap(const samplegen::Circuit& circuit, const std::string& prefix) {
    constexpr f32 lens = 0.62f;
    std::vector<View> views;
    const f64 lap = circuit.line().length();
    for (int i = 0; i < 8; i++) {
        const f64 station = 300 + lap * i / 8;
        views.push_back({prefix + "road" + std::to_string(i + 1) + ".png",
                         {{station, 1}, 1.6},
                         {{station + 60, 0}, 1.5},
                         lens});
    }
    for (int i = 0; i < 4; i++) {
        const f64 station = lap * (i + 0.6) / 4, offset = i % 2 ? 13 : -13;
        views.push_back({prefix + "high" + std::to_string(i + 1) + ".png",
                         {{station, offset}, i < 2 ? 7.0 : 35.0},
                         {{station + 130, -offset}, 2},
                         lens});
    }
    return views;
}

std::vector<View> viewsOfTelevision(const std::string& track, const std::string& prefix) {
    const samplegen::TrackPlan plan(samplegen::circuitFolder(track));
    const std::vector<samplegen::TelevisionCamera> cameras = samplegen::televisionCameras(plan);
    std::vector<View> views;
    for (size_t i = 0; i < cameras.size(); i++) {
        const samplegen::TelevisionCamera& camera = cameras[i];
        const f64 until = cameras[(i + 1) % cameras.size()].from;
        for (const f64 share : {0.2, 0.7}) {
            const samplegen::Spot car{camera.from + share * plan.circuit.distanceAlong(camera.from, until),
                                      0};
            const f32 distance = length(car.on(plan.circuit) - camera.place.on(plan.circuit));
            views.push_back({prefix + std::to_string(i + 10) + (share < 0.5 ? "a" : "b") + ".png",
                             {camera.place, camera.height},
                             {car, 0.5},
                             std::min(f32(camera.width) / distance, Camera::ordinaryFov)});
        }
    }
    return views;
}

// The least of several rounds: other programs can only add to it.
void printTimes(LandscapeScene& scene) {
    constexpr int places = 24, rounds = 12, frames = 2;
    const f64 lap = scene.circuit.line().length();
    f64 sum = 0, longest = 0;
    for (int i = 0; i < places; i++) {
        const f64 station = lap * i / places;
        scene.Look({{station, 0}, 1.6}, {{station + 60, 0}, 1.5});
        scene.Draw();
        f64 least = 1e9;
        for (int round = 0; round < rounds; round++) {
            const std::clock_t start = std::clock();
            for (int frame = 0; frame < frames; frame++)
                scene.Draw();
            least = std::min(least, 1000.0 * f64(std::clock() - start) / CLOCKS_PER_SEC / frames);
        }
        sum += least;
        longest = std::max(longest, least);
    }
    std::printf("%.2f ms a frame, %.2f ms at most\n", sum / places, longest);
}

}  // namespace

int main(int count, char** arguments) {
    Arguments wanted;
    for (int i = 1; i < count; i++)
        if (!wanted.Take(arguments[i])) {
            std::fputs(usage, stderr);
            return 2;
        }
    platform::testing::set(platform::settings::Key::Clock, "stepped");
    CarScene::StartEngine();
    std::unique_ptr<samplegen::MadeFiles> made;
    if (!wanted.made.empty())
        made = std::make_unique<samplegen::MadeFiles>(wanted.made, samplegen::MadeFiles::Order::First);

    LandscapeScene scene(wanted.weather, wanted.sky, wanted.track);
    scene.weather.wetlevel = scene.weather.kind > 2;
    scene.weather.cloudcolourlevel = f32(scene.weather.kind - 1) / 3;
    bool isWritten = true;
    if (wanted.isTimed)
        printTimes(scene);
    if (!wanted.lap.empty())
        for (const View& view : viewsOfLap(scene.circuit, wanted.lap))
            isWritten &= take(scene, view);
    if (!wanted.tv.empty())
        for (const View& view : viewsOfTelevision(wanted.track, wanted.tv))
            isWritten &= take(scene, view);
    for (View view; wanted.lap.empty() && wanted.tv.empty() && !wanted.isTimed &&
                    std::cin >> view.file >> view.from.spot.station >> view.from.spot.offset >>
                        view.from.height >> view.at.spot.station >> view.at.spot.offset >> view.at.height >>
                        view.angle;)
        isWritten &= take(scene, view);
    platform::system::exit(isWritten ? 0 : 1);
}
