// Two games as processes on a real server. Arguments: the delay each way in ms, the loss in percent, and how
// many of the games are behind the relay: the joiner alone, as when the host has the server, or both.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>
#include <map>
#include <sstream>

#include "core/maths/vector.h"
#include "tests/support/paths.h"
#include "tests/support/relay.h"
#include "tests/support/test_server.h"

namespace corvanta {
namespace {

// A process of `timed_player`, and what it has reported so far.
class TimedPlayer {
public:
    struct Sight {
        f64 time = 0;  // s
        f64 values[3] = {};

        v4f place() const { return {f32(values[0]), f32(values[1]), f32(values[2]), 0}; }
    };

    TimedPlayer(const std::string& role, const std::string& what, u16 port) {
        const std::string command =
            "XDG_CONFIG_HOME=" + home.path() + " XDG_DATA_HOME=" + home.path() +
            " GLIBC_TUNABLES=glibc.malloc.tcache_count=0"  // or free blocks count as in use
            " CORVANTA_AUDIO=none CORVANTA_SERVER=127.0.0.1 CORVANTA_PORT=" +
            std::to_string(port) + " CORVANTA_LOGON_NAME=" + role +
            " CORVANTA_LOGON_PASSWORD=swordfish timeout 200 " + builtPath("tests/timed_player ") + role +
            " " + what + " >" + home.path() + "/output";
        process = popen(command.c_str(), "r");
    }
    ~TimedPlayer() { awaitEnd(); }

    void awaitEnd() {
        if (process)
            pclose(std::exchange(process, nullptr));
    }
    std::vector<Sight> seen(const std::string& what) const {
        std::vector<Sight> sights;
        std::istringstream lines(home.read("output"));
        const std::string format = "seen " + what + " %lf %lf %lf %lf";
        for (std::string line; std::getline(lines, line);)
            if (Sight s;
                std::sscanf(line.c_str(), format.c_str(), &s.time, s.values, s.values + 1, s.values + 2) == 4)
                sights.push_back(s);
        return sights;
    }

private:
    const TemporaryDirectory home;
    std::FILE* process;
};

using Sights = std::vector<TimedPlayer::Sight>;

struct TwoPlayers {
    TwoPlayers(const benchmark::State& run, const std::string& what)
        : relay({server.port, u32(run.range(0)), u32(run.range(1))}),
          host("host", what, run.range(2) == 2 ? relay.port() : server.port),
          joiner("join", what, relay.port()) {
        host.awaitEnd();
        joiner.awaitEnd();
    }

    TestServer server;
    Relay relay;
    TimedPlayer host, joiner;
};

void onEachNetwork(benchmark::internal::Benchmark* runs) {
    runs->Args({0, 0, 1})->Args({50, 5, 1})->Args({50, 5, 2})->Iterations(1)->Unit(benchmark::kSecond);
}

f64 shareBelow(std::vector<f64> values, f64 share) {
    std::ranges::sort(values);
    return values.empty() ? -1 : values[size_t(share * f64(values.size() - 1))];
}

// The times in ms from each sight in `from` to the one with the same index in `to`; none unless both have
// equally many.
std::vector<f64> delays(const Sights& from, const Sights& to) {
    std::vector<f64> all;
    for (size_t i = 0; i < from.size() && from.size() == to.size(); i++)
        all.push_back(std::abs(to[i].time - from[i].time) * 1000);
    return all;
}

// The distances in metres between where the joiner sees the car and where the master has it `lead` seconds
// later, interpolated between two of the master's steps.
std::vector<f64> distances(const Sights& master, const Sights& joiner, f64 lead) {
    std::vector<f64> all;
    for (const TimedPlayer::Sight& sight : joiner) {
        const f64 time = sight.time + lead;
        const auto after = std::ranges::upper_bound(master, time, {}, &TimedPlayer::Sight::time);
        if (after == master.begin() || after == master.end())
            continue;
        const auto before = after - 1;
        const f32 share = f32((time - before->time) / (after->time - before->time));
        all.push_back(length(before->place() + (after->place() - before->place()) * share - sight.place()));
    }
    return all;
}

// The joiner sees the cars as they will be when his controls have reached the master. Returns how many
// seconds that is ahead.
f64 leadOf(const Sights& master, const Sights& joiner) {
    constexpr int longest = 40;  // steps of 10 ms
    std::array<f64, longest> medians;
    for (int step = 0; step < longest; ++step)
        medians[size_t(step)] = shareBelow(distances(master, joiner, step / 100.0), 0.5);
    return f64(std::ranges::min_element(medians) - medians.begin()) / 100;
}

// A figure that wasn't seen is -1.
void OnlineRace(benchmark::State& run) {
    for (auto _ : run) {
        const TwoPlayers players(run, "race");
        const TimedPlayer &host = players.host, &joiner = players.joiner;
        const f64 lead = leadOf(host.seen("car1"), joiner.seen("car1"));
        const std::vector<f64> answers = delays(joiner.seen("key"), joiner.seen("answer"));

        run.counters["starts ms"] = shareBelow(delays(host.seen("start"), joiner.seen("start")), 1);
        run.counters["lead ms"] = lead * 1000;
        for (const std::string car : {"car0", "car1"}) {
            const std::vector<f64> places = distances(host.seen(car), joiner.seen(car), lead);
            run.counters[car + " 95% m"] = shareBelow(places, 0.95);
            run.counters[car + " median m"] = shareBelow(places, 0.5);
        }
        run.counters["key most ms"] = shareBelow(answers, 1);
        run.counters["key median ms"] = shareBelow(answers, 0.5);
        run.counters["master's key ms"] = shareBelow(delays(host.seen("key"), host.seen("answer")), 0.5);
    }
}
BENCHMARK(OnlineRace)->Apply(onEachNetwork);

void OnlineSessionGhost(benchmark::State& run) {
    for (auto _ : run) {
        const TwoPlayers players(run, "ghost");
        run.counters["ghost ms"] =
            shareBelow(delays(players.host.seen("ghost"), players.joiner.seen("ghost")), 1);
    }
}
BENCHMARK(OnlineSessionGhost)->Apply(onEachNetwork);

f64 residentKB(int process) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    f64 size = -1;
    for (std::string line; std::getline(status, line);)
        std::sscanf(line.c_str(), "RssAnon: %lf", &size);
    return size;
}

// How much more memory is in use after the tenth session than after the second, on the stepped clock. For the
// server this is the resident size.
void OnlineTenSessions(benchmark::State& run) {
    for (auto _ : run) {
        TestServer server({.stepped = true});
        TimedPlayer host("host", "sessions", server.port), joiner("join", "sessions", server.port);
        std::map<size_t, f64> serverKB;  // by the number of sessions that are over
        const u64 deadline = platform::net::realMicroseconds() + 200'000'000;
        while (!serverKB.contains(10) && platform::net::realMicroseconds() < deadline) {
            const f64 size = residentKB(server.processId());
            f64& smallest = serverKB.emplace(joiner.seen("memory").size(), size).first->second;
            smallest = std::min(smallest, size);  // hashing a password takes much memory for a moment
            platform::net::sleepReal(5000);
        }
        for (const auto& [name, player] : {std::pair{"host", &host}, {"joiner", &joiner}}) {
            player->awaitEnd();
            const Sights memory = player->seen("memory");
            if (memory.size() != 10)
                return run.SkipWithError("not all sessions were played");
            run.counters[name + std::string(" game bytes")] = memory[9].values[0] - memory[1].values[0];
            run.counters[name + std::string(" C heap bytes")] = memory[9].values[1] - memory[1].values[1];
        }
        run.counters["server KB"] = serverKB[10] - serverKB[2];
    }
}
BENCHMARK(OnlineTenSessions)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace corvanta
