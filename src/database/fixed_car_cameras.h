#pragma once

#include "core/maths/vector.h"
#include "core/streams/input.h"
#include "database/camera_modes.h"

namespace corvanta {

// A camera on a car or behind it, placed in the car's space: x to the right, y up, z forwards, from the
// centre of mass. Binary files hold the records as they are.
struct FixedCarCameraPreset {
    enum Kind : u32 { Fixed, Chase };

    u32 defined = 0;      // by a text file
    u32 extraAdjust = 0;  // the camera keeps itself above the ground
    u32 viewFlag = 1;     // the car's cockpit is in the picture
    u32 unused1 = 0;
    v4f position = {0, 2, -4, 1};
    v4f target = {0, 0, 2, 1};
    f32 fieldOfView = 0.34773904f;
    u32 kind = Fixed;
    u32 useDefault = 1;  // the shared set's preset is used instead
    f32 nearClip = 0.25f;
    f32 viewedCarValue0 = 0;  // 0.5 or more: rain is drawn close to the camera
    f32 viewedCarValue1 = 0;  // 0.5 or more: rain is drawn far from the camera
    u32 unused2[6] = {};

    void Read(Input& text);  // eight numbers: position, target, view size, whether to keep above the ground
    void Sanitise();         // brings flags and numbers into range
};
static_assert(sizeof(FixedCarCameraPreset) == 96 && offsetof(FixedCarCameraPreset, position) == 16 &&
              offsetof(FixedCarCameraPreset, fieldOfView) == 48);

// The presets of all cameras that ride with a car, by the number of the camera mode.
class FixedCarCameras {
public:
    static constexpr int count = cameraModes;

    static FixedCarCameras& instance();  // shared by all teams without their own

    FixedCarCameras();  // with the presets of the default file

    // Reads the presets that the file has; the others stay. A binary file of the same name, ending in ".bin",
    // is read instead if there is one.
    void Load(StringRef file);

    static int NameToSlot(StringRef name);  // -1 when unknown

    String fileName;
    FixedCarCameraPreset presets[count];

private:
    bool ReadBinary(StringRef textFile);
};

f32 ReadFloatToken(Input& text);  // 0 at the end

}  // namespace corvanta
