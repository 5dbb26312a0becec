#include "database/fixed_car_cameras.h"

#include <cmath>

#include "core/streams/memory_streams.h"
#include "core/streams/stream_readers.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

v4f readPoint(Input& text) {
    const f32 x = ReadFloatToken(text), y = ReadFloatToken(text), z = ReadFloatToken(text);
    return {x, y, z, 1};
}

}  // namespace

f32 ReadFloatToken(Input& text) { return readToken(text, true).toFloat(0); }

void FixedCarCameraPreset::Read(Input& text) {
    position = readPoint(text);
    target = readPoint(text);
    const f32 distance = length(position - target), viewSize = ReadFloatToken(text);
    if (distance > 0)
        fieldOfView = viewSize / distance;
    extraAdjust = platform::truncToInt(ReadFloatToken(text)) != 0;
    useDefault = 0;
    defined = 1;
    Sanitise();
}

void FixedCarCameraPreset::Sanitise() {
    for (u32* const flag : {&defined, &extraAdjust, &viewFlag, &useDefault})
        *flag = *flag != 0;
    kind &= 1;
    nearClip = nearClip >= 0.05f ? std::min(nearClip, 1.0f) : 0.05f;  // also for NaN

    constexpr FixedCarCameraPreset defaults;
    const auto makeFinite = [](f32& value, f32 otherwise) {
        if (!std::isfinite(value))
            value = otherwise;
    };
    for (f32 v4f::*const part : {&v4f::x, &v4f::y, &v4f::z, &v4f::w}) {
        makeFinite(position.*part, defaults.position.*part);
        makeFinite(target.*part, defaults.target.*part);
    }
    makeFinite(fieldOfView, defaults.fieldOfView);
    makeFinite(viewedCarValue0, defaults.viewedCarValue0);
    makeFinite(viewedCarValue1, defaults.viewedCarValue1);
}

FixedCarCameras& FixedCarCameras::instance() {
    static FixedCarCameras* shared = nullptr;
    if (!shared)
        shared = new FixedCarCameras;
    return *shared;
}

FixedCarCameras::FixedCarCameras() { Load("cameras\\fixedCarCameras\\default.txt"); }

void FixedCarCameras::Load(StringRef file) {
    fileName = file;
    if (ReadBinary(file))
        return;
    std::unique_ptr<Input> stream = Input::open(file);
    if (!stream)
        return;

    InputMem text(std::move(stream));
    while (text.remaining() > 0) {
        const int slot = NameToSlot(readToken(text, true));
        if (slot >= 0)
            presets[slot].Read(text);
    }
}

// The file holds a count and the presets of the first slots. An incomplete preset at its end is ignored.
bool FixedCarCameras::ReadBinary(StringRef textFile) {
    std::unique_ptr<Input> stream = Input::open(String(textFile.beforeLast("."), ".bin"));
    if (!stream)
        return false;
    InputMem records(std::move(stream));
    i32 recordCount = 0;
    if (records.read(&recordCount, sizeof recordCount) < int(sizeof recordCount))
        return false;

    for (int slot = 0; slot < std::min(recordCount, count); ++slot) {
        if (records.remaining() < int(sizeof presets[slot]))
            break;
        records.read(&presets[slot], sizeof presets[slot]);
        presets[slot].Sanitise();
    }
    presets[CM_Driver].nearClip = 0.15f;
    return true;
}

int FixedCarCameras::NameToSlot(StringRef name) {
    for (int slot = 0; slot < count; ++slot) {
        if (!name.empty() && name == cameraPresetNames[slot])
            return slot;
    }
    return -1;
}

}  // namespace corvanta
