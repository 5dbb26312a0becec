#include "modes/weekend/garage_states.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "modes/weekend/race_weekend.h"

namespace corvanta {
namespace {

// The block that a screen has published under the player's name; empty if it has published none, or only
// zeros.
template <class Block>
std::optional<Block> readPlayersBlock(const PlayerDriver& player, StringRef suffix) {
    static constexpr u8 zeros[sizeof(Block)] = {};
    const Subscription<Block> block(hashStrings(player.name, suffix));
    if (std::memcmp(&*block, zeros, sizeof zeros) == 0)
        return {};
    return *block;
}

}  // namespace

void GarageState::Enter(f32 time) {
    BlockingState::Enter(time);
    owner.AllowInput(false);
}

void GarageState::Exit() {
    owner.AllowInput(true);
    BlockingState::Exit();
}

void GarageState::Post(WeekendCommand command) {
    if (waitingCount < waiting.size())
        waiting[waitingCount++] = command;
}

void GarageState::ExecuteNext() {
    if (waitingCount == 0)
        return;
    const WeekendCommand command = waiting[0];
    std::shift_left(waiting.begin(), waiting.begin() + waitingCount--, 1);
    Execute(command);
}

void GarageState::Execute(WeekendCommand command) {
    if (command == WeekendCommand::Quit) {
        mode.End();
    } else if (command == WeekendCommand::LeaveGarage) {
        mode.LeaveGarage();
    } else if (command == WeekendCommand::CarSetupReady) {
        if (const auto setup = readPlayersBlock<DriverSetup>(owner, ".garage.newsetup"))
            mode.ApplySetup(*setup);
    }
}

void SessionScreenState::Update(const MessageQueue::Receiver& messages) {
    GarageState::Update(messages);
    if (const i32 command = messages.Receive(key))
        Post(WeekendCommand(command));
}

RaceWeekendScreenState::RaceWeekendScreenState(PlayerDriver& player, RaceWeekend& raceWeekend)
    : GarageState(name, player, raceWeekend), weekend(raceWeekend) {}

void RaceWeekendScreenState::Execute(WeekendCommand command) {
    using enum WeekendCommand;
    if (command >= FirstSession && command <= Race)
        return weekend.BeginSession(Session(i32(command) - i32(FirstSession)));

    switch (command) {
        case SkipRace:
            return weekend.End();
        case QuitSession:
            return weekend.SkipSession();
        case StrategyReady:
            if (const auto strategy = readPlayersBlock<PitStrategy>(owner, ".strategy"))
                weekend.SetStrategy(*strategy);
            return;
        case AdvanceTime:
            return weekend.AdvanceQuarterHour();
        case SkipToPlayer:
            return weekend.SkipQualifyingRuns();
        case MonitorStart:
            return weekend.ShowMonitor(true);
        case MonitorStop:
            return weekend.ShowMonitor(false);
        default:
            return GarageState::Execute(command);
    }
}

}  // namespace corvanta
