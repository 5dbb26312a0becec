#pragma once

#include "modes/qualifying_table.h"
#include "modes/weekend/garage_mode.h"
#include "modes/weekend/lap_statistics.h"

namespace corvanta {

// Free laps from the garage, among AI cars on runs of their own for an hour. It ends when the player quits.
class TestDrive final : public GarageMode {
public:
    explicit TestDrive(ServerOptions& gameOptions);  // switches launch control on
    explicit TestDrive(Input& savedReplay);

    void Start() override;
    void Restart() override;
    bool OptionEnabled(ModeEvent event) const override;
    void HandleEvent(ModeEvent event) override;

    void OnLapCompleted(CarLogic& car, f32 time) override;
    void OnCarInGarage(CarLogic& car) override;

private:
    void SetUp();
    void BeginSession();
    void JumpToGarage() { SendPlayerToGarage(); }
    OverlayMode OverlayInGarage() const override { return OverlayMode::TestDrive; }
    u32 ReplayWord() const override { return 0; }

    static const BoundCallback<TestDrive> jumpToGarageCall;

    Published<QualifyingTable> sessionResults{StringRef("sessionResults").hash()};  // stays empty
    Published<LapStatistics> statistics;
};

}  // namespace corvanta
