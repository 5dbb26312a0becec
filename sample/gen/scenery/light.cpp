#include "sample/gen/scenery/light.h"

#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"

namespace corvanta::samplegen::park {

namespace {

// Colours the air from bluish to golden, by the sun's height. A table may overrule this.
void colourAir(Light& light) {
    constexpr f32 brightness = 0.92f;
    const v4f all = light.sky * 1.15f + light.sun * 0.35f;
    const f32 most = std::max({all.x, all.y, all.z});
    light.air = shade({all.x / most, all.y / most, all.z / most}, brightness);
    const f32 low = 1 - light.towardsSun.y;
    light.glow = mix(grey(1), {1, 0.78f, 0.42f}, low);
}

}  // namespace

Light lightOf(const Table& table, f32 mainStraight) {
    Light light;
    colourAir(light);
    if (table.empty())
        return light;
    const Row& row = table.front();
    const auto read = [&](const char* column, auto& target) {
        if (!row.has(column))
            return;
        const std::vector<f64> parts = row.numbers(column);
        if (parts.size() != 3)
            row.fail(std::string("column '") + column + "' needs red, green and blue");
        target = {f32(parts[0]), f32(parts[1]), f32(parts[2])};
    };
    read("sky", light.sky);
    read("sun", light.sun);
    read("ground", light.ground);
    read("haze", light.haze);
    const auto radians = [&](const char* column) { return f32(row.number(column)) * pi / 180; };
    const f32 height = row.has("height") ? radians("height") : std::asin(towardsSun.y),
              bearing = row.has("bearing") ? mainStraight + radians("bearing")
                                           : std::atan2(towardsSun.x, towardsSun.z);
    light.towardsSun = {std::cos(height) * std::sin(bearing), std::sin(height),
                        std::cos(height) * std::cos(bearing)};
    colourAir(light);
    if (row.has("air"))
        light.air = parseColour(row["air"]);
    if (row.has("glow"))
        light.glow = parseColour(row["glow"]);
    if (row.has("veil"))
        light.veil = f32(row.number("veil"));
    return light;
}

}  // namespace corvanta::samplegen::park
