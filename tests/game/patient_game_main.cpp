// The game itself, for runs of the online menus. No frame passes while it waits for its server, or while
// fewer than PATIENT_PLAYERS (by default 2) are in a session that others can still join, so an input script
// fits however slow the machine is. When the second player of a race has left, it prints what his car did,
// and the AI finishes the race for the first.

#include "main.cpp"

#include <cmath>
#include <cstdlib>
#include <numbers>

#include "devices/polled_device.h"
#include "modes/network/network_race.h"
#include "online/client/online_client.h"

namespace {

class Patience final : public PolledDevice {
    String GetName() const override { return "patience"; }

    void Poll() override {
        OnlineClient* const client = OnlineClient::Current();
        while (client && IsAwaited(*client)) {
            platform::net::sleepReal(2000);
            client->Update();
        }
        const auto* const race = dynamic_cast<const NetworkRace*>(Server::current);
        if (race && NetworkSystem::IsMaster() && race->World().cars.size() == 2)
            WatchSecondCar(*race);
    }

    bool IsAwaited(OnlineClient& client) const {
        const OnlineClient::Session& session = client.GetSession();
        if (client.InSession())
            return client.roster.Count() < players &&
                   (!session.started || session.setup.kind == protocol::timeAttackKind);
        return client.IsBusy() || (client.IsConnected() && !client.Sessions());
    }

    void WatchSecondCar(const NetworkRace& race) {
        const CarLogic& car = *race.World().cars[1];
        if (race.World().state.phase == RacePhase::NotStarted) {
            start = car.Position();
            startHeading = car.dynamics.Heading();
            farthest = widestTurn = 0;
        } else if (car.IsPresent()) {
            const f32 turn =
                std::remainder(car.dynamics.Heading() - startHeading, 2 * std::numbers::pi_v<f32>);
            farthest = std::max(farthest, length(car.Position() - start));
            widestTurn = std::max(widestTurn, turn * 180 / std::numbers::pi_v<f32>);
        } else if (farthest >= 0) {
            std::printf("second car: %.0f m away, %.0f degrees to the right\n", farthest, widestTurn);
            race.Drivers()[0]->ReleaseControl();
            farthest = -1;
        }
    }

    const i32 players = std::getenv("PATIENT_PLAYERS") ? std::atoi(std::getenv("PATIENT_PLAYERS")) : 2;
    v4f start = {};
    f32 startHeading = 0;
    f32 farthest = 0, widestTurn = 0;
};

const Patience* const patience = new Patience;

}  // namespace
