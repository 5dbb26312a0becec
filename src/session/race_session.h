#pragma once

#include "world/controller_entry.h"

namespace corvanta {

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
