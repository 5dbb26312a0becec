#include "sample/gen/scenery/light.h"

#include <cmath>

#include "core/maths/trigonometry.h"

namespace corvanta::samplegen::park {

Light lightOf(const Table& table) {
    Light light;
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
    if (row.has("height")) {
        const f32 height = f32(row.number("height")) * pi / 180,
                  level = std::hypot(towardsSun.x, towardsSun.z) / std::cos(height);
        light.towardsSun = {towardsSun.x / level, std::sin(height), towardsSun.z / level};
    }
    return light;
}

}  // namespace corvanta::samplegen::park
