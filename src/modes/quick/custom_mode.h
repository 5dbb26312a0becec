#pragma once

#include "modes/local_mode.h"

namespace corvanta {

// What the custom races share: the player's own choice of realism, without fuel and failures, from the
// lights.
class CustomMode : public LocalMode {
public:
    void Start() override;
    void Restart() override;  // with other draws
    bool SaveGame(Output& stream) override { return SaveRace(stream); }
    bool LoadGame(Input& stream) override { return LoadRace(stream); }

protected:
    using LocalMode::LocalMode;

    static ServerOptions& UseCustomRules(ServerOptions& gameOptions);
    void SetUpRace();  // when the players are there
    void StartRace();
    void LapRule(CarLogic& car, f32 time) override { TakeFlag(car, time, LastCarRunning::TakesFlag); }
};

}  // namespace corvanta
