#include "view/camera_controller.h"

namespace corvanta {

const char* const CameraModeNames[cameraModes] = {
    "Exterior Cam A", "Nose Cam",      "Ground Cam",    "TV Pod",         "Rear",        "Lookback",
    "Exterior Cam B", "Top Down Cam",  "Driver Cam",    "Nose Cam 2P",    "TV Pod 2P",   "Exterior Cam A 2P",
    "Rear 2P",        "Lookback 2P",   "Chase Cam",     "Full Screen",    "Force Based", "Inertial",
    "Cockpit Left",   "Cockpit Right", "Nose Lookback", "RearWing",       "Nose side",   "Air Intake L",
    "Air Intake R",   "Wheel HUB",     "Fuel Point",    "Steering Wheel", "Cockpit 2P",  "Replaycams",
    "Replay Editor",  "Railcam"};

}  // namespace corvanta
