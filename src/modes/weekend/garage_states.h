#pragma once

#include <array>

#include "modes/mode_states.h"
#include "modes/weekend/weekend_state.h"

namespace corvanta {

class GarageMode;
class RaceWeekend;

// While this state is on top, the scripts' screens have the player's buttons. Their commands wait here and
// not in the message queue, which every push of a state empties: they arrive whichever state is on top.
class GarageState : public BlockingState {
public:
    void Enter(f32 time) override;
    void Exit() override;

    void Post(WeekendCommand command);  // dropped when too many are waiting
    void ExecuteNext();                 // the oldest

protected:
    GarageState(StringRef name, PlayerDriver& player, GarageMode& garageMode)
        : BlockingState(name, player), mode(garageMode) {}

    virtual void Execute(WeekendCommand command);  // ignores commands that don't apply

private:
    GarageMode& mode;
    std::array<WeekendCommand, 32> waiting{};
    size_t waitingCount = 0;
};

// The garage of a test drive. Its commands are to quit, to apply a set-up and to leave the garage.
class SessionScreenState final : public GarageState {
public:
    static constexpr const char* name = "SessionScreen";

    SessionScreenState(PlayerDriver& player, GarageMode& testDrive) : GarageState(name, player, testDrive) {}

    void Update(const MessageQueue::Receiver& messages) override;  // its screen's buttons are commands too
};

// The garage of a race weekend, with all commands.
class RaceWeekendScreenState final : public GarageState {
public:
    static constexpr const char* name = "RWkdScreen";

    RaceWeekendScreenState(PlayerDriver& player, RaceWeekend& raceWeekend);

private:
    void Execute(WeekendCommand command) override;

    RaceWeekend& weekend;
};

}  // namespace corvanta
