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
    void HandleEvent(ModeEvent event) override;

private:
    void SetUp();
    bool Offers(ModeEvent event) const override;
    bool OffersToSaveReplay() const override { return false; }
    void GarageRule(CarLogic& car) override;
    void OnLapCompleted(CarLogic& car) override;
    void BeginSession();
    void JumpToGarage() { SendPlayerToGarage(); }
    OverlayMode OverlayInGarage() const override { return OverlayMode::TestDrive; }
    u32 ReplayWord() const override { return 0; }

    static const LiveCall<TestDrive> jumpToGarageCall;

    Published<QualifyingTable> sessionResults{StringRef("sessionResults").hash()};  // stays empty
    Published<LapStatistics> statistics;
};

}  // namespace corvanta
