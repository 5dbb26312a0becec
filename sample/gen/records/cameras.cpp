#include <numbers>

#include "core/streams/stored_values.h"
#include "database/fixed_car_cameras.h"
#include "sample/gen/circuit/ceremony_shots.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

v4f point(const Row& camera, const std::string& column) {
    const std::vector<f64> numbers = camera.numbers(column);
    return {f32(numbers.at(0)), f32(numbers.at(1)), f32(numbers.at(2)), 1};
}

int modeOf(const Row& camera) {
    for (int mode = 0; mode < cameraModes; ++mode) {
        if (CameraModeNames[mode] && camera["camera"] == CameraModeNames[mode])
            return mode;
    }
    camera.fail("no camera is called '" + camera["camera"] + "'");
}

FixedCarCameraPreset preset(const Row& camera) {
    FixedCarCameraPreset preset;
    preset.defined = 1;
    preset.useDefault = 0;
    preset.extraAdjust = camera["ground"] == "yes";
    preset.position = point(camera, "place");
    preset.target = point(camera, "looks at");
    preset.fieldOfView = f32(camera.number("lens") * std::numbers::pi / 180);
    preset.kind = camera["kind"] == "chase" ? FixedCarCameraPreset::Chase : FixedCarCameraPreset::Fixed;
    return preset;
}

std::string textLine(const std::string& name, const FixedCarCameraPreset& preset) {
    const v4f &from = preset.position, &to = preset.target;
    std::string line = name;
    for (const f32 number :
         {from.x, from.y, from.z, to.x, to.y, to.z, preset.fieldOfView * length(from - to)})
        line += ' ' + numberText(number);
    return line + (preset.extraAdjust ? " 1\n" : " 0\n");
}

}  // namespace

bool cameras(char** arguments) {
    FixedCarCameraPreset presets[cameraModes];
    std::string text;
    const Tables tables = readTables("tables/cameras.txt");
    for (const Row& camera : tables.at("car cameras")) {
        const int mode = modeOf(camera);
        presets[mode] = preset(camera);
        if (const std::string name = cameraPresetNames[mode]; !name.empty())
            text += textLine(name, presets[mode]);
    }

    const std::filesystem::path folder = arguments[0] + std::string("/cameras/fixedCarCameras");
    writeFile(folder / "default.txt", text);
    writeFile(folder / "default.bin", bytesOf(i32(cameraModes), presets));
    writeCeremonyShots(arguments[0]);
    return true;
}

}  // namespace corvanta::samplegen
