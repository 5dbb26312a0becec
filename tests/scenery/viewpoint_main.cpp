#include <cstdio>
#include <cstdlib>
#include <iostream>

#include "platform/system.h"
#include "tests/support/landscape_scene.h"
#include "tests/support/png_file.h"

using namespace corvanta;

// Takes pictures of Ashdene Park: viewpoint [weather, 1 to 4] [sky region]. Each line of its input has a
// file's name, the station, offset and height of the eye, the same of what it looks at, and the angle of the
// lens.
int main(int count, char** arguments) {
    LandscapeScene scene(count > 1 ? std::atoi(arguments[1]) : 1,
                         count > 2 ? u32(std::atoi(arguments[2])) : 2);
    scene.weather.wetlevel = scene.weather.kind > 2;

    std::string file;
    LandscapeScene::Place from{}, at{};
    f32 angle = 0;
    while (std::cin >> file >> from.spot.station >> from.spot.offset >> from.height >> at.spot.station >>
           at.spot.offset >> at.height >> angle) {
        scene.Look(from, at, angle);
        const platform::testing::Frame frame = scene.Picture();
        Picture picture(int(frame.width), int(frame.height), {});
        for (size_t i = 0; i < frame.pixels.size(); i++)
            picture.pixels[i] = {u8(frame.pixels[i]), u8(frame.pixels[i] >> 8), u8(frame.pixels[i] >> 16)};
        if (!writePng(file, picture))
            platform::system::exit(1);
    }
    platform::system::exit(0);
}
