#include "game/game_report.h"

#include <cstdio>

#include "core/subscription.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "modes/results_block.h"
#include "modes/time_attack/time_attack_net.h"

namespace corvanta {
namespace {

template <class Record>
const char* recordName(const RecordCollection<Record>& records, HString key) {
    const Record* const record = records.Find(key);
    return record ? record->name.text : "-";
}

const char* statusName(RaceResultEntry::Status status) {
    return status == RaceResultEntry::Classified ? "classified"
           : status == RaceResultEntry::Retired  ? "retired"
                                                 : "disqualified";
}

void printFastestLap(const RaceWorld& world) {
    const CarLogic* fastest = nullptr;
    for (const CarLogic* const car : world.cars)
        if (!car->ghost && car->state.bestLap.IsValid() &&
            (!fastest || car->state.bestLap.lap < fastest->state.bestLap.lap))
            fastest = car;
    if (!fastest)
        return;
    const LapTimes& times = fastest->state.bestLap;
    std::printf("fastest %s %.3f s, sectors %.3f %.3f %.3f\n", String(fastest->GetDriverName()).text,
                times.lap, times.sectors[0], times.sectors[1], times.sectors[2]);
}

void printTimeAttack(const TimeAttackNET& mode) {
    const auto shown = [](StringRef name) { return String(name.empty() ? "-" : name); };
    LapRecordTable topTen;
    mode.CopyResultsTo(topTen);
    int place = 1;
    for (const LapRecord& run : topTen.Rows())
        std::printf("top %d %s %s %.3f s\n", place++, shown(run.Name()).text,
                    recordName(g_Drivers, run.driver), run.time);

    for (u32 slot = 0; slot < mode.Ghosts().Count(); ++slot)
        if (const Ghost& ghost = *mode.Ghosts().GetGhostSlot(slot); ghost.HasSamples())
            std::printf("ghost %u %s %.3f s\n", slot, shown(ghost.Name()).text, ghost.RunTime());

    f32 best = 0, target = 0;
    mode.GetCareerResult(best, target);
    if (mode.HasTarget())
        std::printf("test %s, best %.3f s, target %.3f s\n", mode.HasWon() ? "won" : "lost", best, target);
}

}  // namespace

void PrintGameReport(const Server& mode, f64 simulatedSeconds) {
    const RaceWorld& world = mode.World();
    std::printf("game %s: %s, %zu cars, %d laps\n", String(mode.Name()).text, world.track.name.text,
                world.cars.size(), world.state.lapTotal);

    const Subscription<ResultsBlock> results;
    int place = 1;
    for (const RaceResultEntry& entry : results->Entries())
        std::printf("result %d %s %s %s %d laps %.3f s\n", place++, recordName(g_Drivers, entry.driver),
                    recordName<Team>(g_Teams, entry.team), statusName(entry.status), entry.laps, entry.time);
    if (const auto* const timeAttack = dynamic_cast<const TimeAttackNET*>(&mode))
        printTimeAttack(*timeAttack);
    printFastestLap(world);
    std::printf("simulated %.2f s\n", simulatedSeconds);
}

}  // namespace corvanta
