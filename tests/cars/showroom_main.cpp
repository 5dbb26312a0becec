#include <cstdio>
#include <string>

#include "platform/system.h"
#include "platform/testing.h"
#include "render/display.h"
#include "tests/support/car_field.h"
#include "tests/support/png_file.h"

using namespace corvanta;

namespace {

constexpr struct {
    const char* name;
    v4f eye, at;
    f32 lens, wheelSpeed;
    int compound;
    f32 dirt;
} shots[] = {
    {"front", {-4.2f, 1.9f, 5.6f}, {0, 0.25f, 0.5f}, 0.26f, 0, 0, 0},
    {"side", {8.5f, 1.3f, 0.3f}, {0, 0.4f, 0.3f}, 0.23f, 0, 0, 0},
    {"rear", {-3.4f, 1.7f, -5.6f}, {0, 0.35f, -0.2f}, 0.26f, 40, 1, 0},
    {"chase", {0, 2.1f, -5.5f}, {0, 0.8f, 1}, 0.35f, 200, 0, 0},
    {"pod", {0, 1.2f, -0.45f}, {0, 0.3f, 6}, 0.5f, 200, 0, 0},
    {"wheel", {-2.2f, 0.8f, 3.2f}, {-0.6f, 0.3f, 1.7f}, 0.25f, 0, 2, 0.6f},
    {"far", {-25, 6, 44}, {0, 0.3f, 0}, 0.35f, 200, 0, 0},
};

void save(const std::vector<u32>& pixels, const std::string& path) {
    Picture picture(Display::width, Display::height, {});
    for (size_t i = 0; i < pixels.size(); i++)
        picture.pixels[i] = {u8(pixels[i]), u8(pixels[i] >> 8), u8(pixels[i] >> 16)};
    writePng(path, picture);
}

}  // namespace

// Photographs the cars of some teams as a race draws them, to judge their paint: showroom FOLDER TEAM...
int main(int count, char** arguments) {
    if (count < 3) {
        std::puts("showroom FOLDER TEAM...");
        platform::system::exit(2);
    }
    platform::testing::set(platform::settings::Key::Video, "none");
    CarField::StartEngine();
    for (int i = 2; i < count; i++) {
        CarField field;
        StandingCar& car = *field.Add(arguments[i], {}, i % 2 ? DriverKind::Second : DriverKind::First);
        for (const auto& shot : shots) {
            std::ranges::fill(car.dynamics.wheelSpeed, shot.wheelSpeed);
            std::ranges::fill(car.dynamics.tyreDirt, shot.dirt);
            car.dynamics.compound = i8(shot.compound);
            field.Look(shot.eye, shot.at, shot.lens);
            save(field.Draw(), std::string(arguments[1]) + '/' + shot.name + '-' + arguments[i] + ".png");
        }
    }
    platform::system::exit(0);
}
