#include "sample/gen/car/ambient.h"
#include "sample/gen/car/furniture.h"
#include "sample/gen/car/model_files.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/livery.h"

namespace corvanta::samplegen {
namespace {

const MaterialFile carbonFile{"cars/textures/carbon.mip"}, darkFile{"cars/textures/dark.mip"};

// The centre of the part's box; its vertices move there.
v4f centre(Mesh& fine, Mesh& coarse) {
    const Box box(fine);
    const v4f middle = (box.low + box.high) * 0.5f;
    fine.move(-middle);
    coarse.move(-middle);
    return middle;
}

void writeWheels(const std::string& path) {
    const Materials materials{{Material::Carbon, carbonFile},
                              {Material::Dark, darkFile},
                              {Material::Tread, {"sourceimages/tyre_tred_standard_alpha.mip"}},
                              {Material::Rim, {"sourceimages/Alloy_standard_128.mip", true}}};
    std::vector<Locator> parts;
    for (int i = 0; i < 4; i++) {
        const Wheel wheel = Wheel(i);
        const std::string name = wheelNames[i];
        const v4f place = wheelCentre(wheel);
        parts.push_back({name, place});
        const Locator glow{"glow_" + name, {place.x > 0 ? -0.1f : 0.1f, 0, 0, 1}};
        writeModel(path + '.' + name, makeWheel(wheel, true), makeWheel(wheel, false), materials, {glow});
    }
    writePositions(path, parts);
}

void writeCar(const std::string& team, const std::string& path) {
    const Materials materials{{Material::Livery, {"cars/" + team + "/livery1.mip"}},
                              {Material::Carbon, carbonFile},
                              {Material::Dark, darkFile},
                              {Material::Glass, {darkFile.texture, true, 0.4f}}};
    std::vector<Locator> locators{
        {"Driver", {0, 0.34f, -0.05f, 1}},        {"Dashboard", {0, 0.58f, 0.42f, 1}},
        {"VORTEX_L", {-0.48f, 0.95f, -1.95f, 1}}, {"VORTEX_R", {0.48f, 0.95f, -1.95f, 1}},
        {"taillight", {0, 0.34f, -1.97f, 1}},     {"exhaust_l", {-0.16f, 0.6f, -1.3f, 1}},
        {"exhaust_r", {0.16f, 0.6f, -1.3f, 1}},   {"NoseAttach", {0, 0.3f, 1.3f, 1}}};
    constexpr const char* axles[] = {"AxelFrontLeft", "AxelFrontRight", "AxelRearRight", "AxelRearLeft"};
    for (int i = 0; i < 4; i++)
        locators.push_back({axles[i], wheelCentre(Wheel(i))});

    const std::vector<Mesh> fine = makeCar(true);
    std::vector<Mesh> coarse = makeCar(false);
    std::vector<Locator> parts;
    for (size_t i = 0; i < fine.size(); i++) {
        Mesh near = fine[i], &far = coarse[i];
        dimFolds(near, fine);
        dimFolds(far, fine);
        const std::string name = partNames[i];
        if (name.empty()) {
            writeModel(path, near, far, materials, locators);
            continue;
        }
        parts.push_back({name, centre(near, far)});
        writeModel(path + '.' + name, near, far, materials, {});
    }
    writePositions(path, parts);
}

// Shadows are drawn without their mesh: the program's address, and five counts of nothing.
void writeEmptyShadow(const std::string& path) { writeFile(path, std::string(2 + 5 * 4, 0)); }

}  // namespace

bool car(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    const auto pathOf = [&](const std::string& name) {
        return made + "/cars/" + name + '/' + name + ".wad/" + name;
    };
    if (set == "wheels") {
        writeWheels(pathOf(set));
        writeEmptyShadow(made + "/cars/DefaultShadow.shd");
    } else if (set == "furniture") {
        writeFurniture(made);
    } else {
        const std::vector<std::string> teams = paintedTeams();
        sideBySide(teams.size(), [&](size_t i) { writeCar(teams[i], pathOf(teams[i])); });
    }
    return true;
}

}  // namespace corvanta::samplegen
