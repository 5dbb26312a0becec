#pragma once

#include "modes/local_mode.h"

namespace corvanta {

// What the custom races share: realism as the player chooses it, but without fuel use or failures, and a
// start by the lights.
class CustomMode : public LocalMode {
public:
    void Start() override;
    void Restart() override;  // with new random draws
    bool SaveGame(Output& stream) override { return SaveRace(stream); }
    bool LoadGame(Input& stream) override { return LoadRace(stream); }

protected:
    using LocalMode::LocalMode;

    static ServerOptions& UseCustomRules(ServerOptions& gameOptions);
    void SetUpRace();  // once the players exist
    void StartRace();
    void LapRule(CarLogic& car, f32 time) override { TakeFlag(car, time, LastCarRunning::TakesFlag); }
};

}  // namespace corvanta
