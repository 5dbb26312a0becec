#include "tests/support/lapping_cars.h"

#include <algorithm>

namespace corvanta {

LappingCars::Entry::Entry(const SampleCircuit& circuit, int number)
    : car(circuit.NewCar(number)),
      follower(*circuit.track.racingLine, LineFollower::Closed, circuit.track.racingLines->bends,
               circuit.track.racingLines->samples.table) {}

LappingCars::LappingCars(SampleCircuit& sampleCircuit) : circuit(sampleCircuit) {
    const int count = circuit.options.carCount;
    for (int i = 0; i < count; ++i) {
        entries.push_back(std::make_unique<Entry>(circuit, i));
        entries[i]->follower.Place(entries[i]->car, i * circuit.track.racingLine->pointCount / count);
    }
}

void LappingCars::Step() {
    for (const auto& entry : entries) {
        const f32 from = entry->follower.Way();
        entry->follower.Drive(entry->car);
        if (!entry->HasDrivenItsLaps())
            TakeTime(*entry, from, entry->follower.Way());
        entry->farthest = std::max(entry->farthest, std::abs(entry->follower.Aside()));
    }
    circuit.world.Step();
    time += circuit.world.StepTime();
    for (const auto& entry : entries) {
        entry->hasTouched |= entry->car.telemetry.contactKind != NoContact;
        entry->hasLeftRoad |= entry->car.offRoad != 0;
    }
}

bool LappingCars::HaveDrivenTheirLaps() const {
    return std::ranges::all_of(entries, [](const auto& entry) { return entry->HasDrivenItsLaps(); });
}

// `from` and `to` are where the last step began and ended. The time at a timing line between them is that of
// a car at constant speed.
void LappingCars::TakeTime(Entry& entry, f32 from, f32 to) const {
    const TrackData& track = circuit.track;
    const i32 lines[] = {track.finishPoint, track.split1Point, track.split2Point};
    const f32 length = f32(track.racingLine->pointCount), driven = std::remainder(to - from, length);
    const f32 left = std::remainder(f32(lines[(entry.linesPassed + 3) % 3]) - from, length);
    if (left < 0 || left >= driven)
        return;

    const f64 passedAt = time - circuit.world.StepTime() * (1 - left / driven);
    if (const int sector = entry.linesPassed - 1; sector >= 0)
        entry.laps[sector / 3][sector % 3] = passedAt - entry.passedAt;
    entry.passedAt = passedAt;
    ++entry.linesPassed;
}

}  // namespace corvanta
