#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Where the listener is, which follows from the camera.
enum class AcousticClass { None = -1, Cockpit, OnBoard, Close, Outside, Trackside, Unchanged };

// All camera modes: the name of each here, for people and in a text file of presets, and where it hears the
// race from. A new mode takes the place of a free one.
// clang-format off
#define CAMERA_MODES(mode) \
    mode(ExteriorA,      "Exterior Cam A",    "",                    Outside)   \
    mode(Nose,           "Nose Cam",          "nose",                Close)     \
    mode(Ground,         "Ground Cam",        "ground",              Close)     \
    mode(TVPod,          "TV Pod",            "tvpod",               OnBoard)   \
    mode(Rear,           "Rear",              "rear",                Close)     \
    mode(Lookback,       "Lookback",          "lookback",            Unchanged) \
    mode(ExteriorB,      "Exterior Cam B",    "",                    Outside)   \
    mode(TopDown,        "Top Down Cam",      "topdown",             Outside)   \
    mode(Driver,         "Driver Cam",        "cockpit",             Cockpit)   \
    mode(Nose2P,         "Nose Cam 2P",       "nose2p",              Close)     \
    mode(TVPod2P,        "TV Pod 2P",         "tvpod2p",             OnBoard)   \
    mode(ExteriorA2P,    "Exterior Cam A 2P", "",                    Outside)   \
    mode(Rear2P,         "Rear 2P",           "rear2p",              Close)     \
    mode(Lookback2P,     "Lookback 2P",       "lookback2p",          Unchanged) \
    mode(Chase,          "Chase Cam",         "chasecam",            Close)     \
    mode(FullScreen,     "Full Screen",       "fullscreennose",      Close)     \
    mode(ForceBased,     "Force Based",       "",                    Cockpit)   \
    mode(Inertial,       "Inertial",          "",                    Cockpit)   \
    mode(CockpitLeft,    "Cockpit Left",      "cockpitleft",         OnBoard)   \
    mode(CockpitRight,   "Cockpit Right",     "cockpitright",        OnBoard)   \
    mode(NoseLookback,   "Nose Lookback",     "noselookback",        OnBoard)   \
    mode(RearWing,       "RearWing",          "rearwinglookback",    OnBoard)   \
    mode(NoseSide,       "Nose side",         "noseside",            OnBoard)   \
    mode(AirIntakeLeft,  "Air Intake L",      "airintakeleft",       OnBoard)   \
    mode(AirIntakeRight, "Air Intake R",      "airintakeright",      OnBoard)   \
    mode(WheelHub,       "Wheel HUB",         "wheelhub",            OnBoard)   \
    mode(FuelPoint,      "Fuel Point",        "fuelpoint",           OnBoard)   \
    mode(SteeringWheel,  "Steering Wheel",    "behindsteeringwheel", OnBoard)   \
    mode(Cockpit2P,      "Cockpit 2P",        "",                    Cockpit)   \
    mode(Trackside,      "Replaycams",        "",                    Trackside) \
    mode(ReplayEditor,   "Replay Editor",     "",                    Trackside) /* tracking and cinematic */ \
    mode(Rail,           "Railcam",           "",                    Trackside) \
    mode(Free32,         nullptr,             "",                    Trackside) \
    mode(Free33,         nullptr,             "",                    Trackside)
// clang-format on

// A mode's number is also the place of its preset in FixedCarCameras.
enum CameraMode : i32 {
    CM_None = -1,
#define MODE(id, name, preset, acoustics) CM_##id,
    CAMERA_MODES(MODE)
#undef MODE
        cameraModes
};

#define MODE(id, name, preset, acoustics) name,
inline constexpr const char* CameraModeNames[] = {CAMERA_MODES(MODE)};  // null for a free one
#undef MODE
#define MODE(id, name, preset, acoustics) preset,
inline constexpr const char* cameraPresetNames[] = {CAMERA_MODES(MODE)};  // empty if no text file sets it
#undef MODE
#define MODE(id, name, preset, acoustics) AcousticClass::acoustics,
inline constexpr AcousticClass cameraAcoustics[] = {CAMERA_MODES(MODE)};
#undef MODE

}  // namespace corvanta
