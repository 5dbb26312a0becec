#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

struct HUDOptions;

// What a player drives with, and how.
struct ControllerEntry {
    HString device;
    u32 kind = 0;  // as controllerKind numbers it
    u32 configuration = 0;
    u32 automaticGears = 1;
    u32 active = 0;  // 1 when there is such a player
    u32 forceFeedback = 1;
    u32 vibration = 0;
    u32 sensitivity = 1;
    const HUDOptions* hudOptions = nullptr;
};

// What is seen and heard of the running game. So far it only keeps what scripts tell it.
class RaceSession {
public:
    ~RaceSession();

    void SetControllerPorts() {}  // puts the controller entries into effect

    void StartGridWalk() {}
    void StopGridWalk() {}
    void LoadPitCrew() {}
    void RemovePitCrew() {}
    void StartPodium() {}
    void StopPodium() {}

    ControllerEntry controllers[4] = {{StringRef("pad(0/0)").hash()}, {StringRef("pad(1/0)").hash()}};
    HString pauseDevice = noName;  // of the first car whose player may pause; noName without cars

    static RaceSession* current;  // null between games
};

void DestroyCurrentGame();

}  // namespace corvanta
