#include <benchmark/benchmark.h>

#include <bit>

#include "core/thread.h"
#include "game/current_game.h"
#include "modes/network/car_streams.h"
#include "tests/support/online_fixture.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

// A frame's streams of 20 cars: the work of the master, the server and one joiner together, without the
// link's own thread. Both games share one world.
void NetworkRaceFrame(benchmark::State& run) {
    constexpr f64 bytesRoundAPacket = 80;  // at most, of IP, UDP and the link
    sample_game::Start();
    RaceWorld& world = sample_game::Create(GameKind::Custom1P).World();
    OnlineFixture net;
    OnlineClient& host = net.AddPeer("Bert");
    net.Host(host, protocol::raceKind);
    net.ConnectGame("Anna");
    net.Join(net.Game());

    CarStreams joiner(world);
    GridConfig grid;
    for (int slot = 0; slot < grid.SlotCount(); ++slot) {
        grid.Claim(slot, slot,
                   slot == 1 ? std::bit_cast<GridConfig::Choice>(joiner.OwnStream()) : grid.noChoice);
        grid.SetPlayerFlag(slot, true);
    }
    std::optional<CarStreams> master;
    MasterStreams published;
    net.As(host, [&] {
        published = master.emplace(world).PublishAllCars();
        master->Connect(grid, published, 0, false);
    });
    joiner.Connect(grid, published, 1, false);
    net.Settle();

    const auto frame = [](CarStreams& streams) {
        NetworkSystem::UpdateNetworkData();
        streams.Receive();
        streams.Apply();
        streams.Send();
        GASBufferFlush();
    };
    net.Game().channel.StartCounting();
    for (auto _ : run) {
        run.PauseTiming();
        Thread::Sleep(20);
        run.ResumeTiming();
        net.As(host, [&] { frame(*master); });
        frame(joiner);
    }
    const Traffic& received = net.Game().channel.received;
    run.counters["KB a second to a joiner"] =
        (f64(received.bytes) + f64(received.packets) * bytesRoundAPacket) / 1000 * 50 / f64(run.iterations());
    net.As(host, [&] { master.reset(); });
    DestroyCurrentGame();
}
BENCHMARK(NetworkRaceFrame)->Unit(benchmark::kMicrosecond)->Iterations(3000);

}  // namespace
}  // namespace corvanta
