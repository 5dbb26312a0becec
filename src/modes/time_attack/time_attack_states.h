#pragma once

#include "modes/mode_states.h"

namespace corvanta {

class TimeAttackNET;

// The answers of a time attack's screens.
enum class TAAnswer : i32 { None = 0, Continue = 1, Quit = 3, RaceAgain = 22, BackToLobby = 24 };

// "TATopTen": the table before the first run and after each. The mode takes the name that was entered.
class TATopTenState : public ModeCallbackState {
public:
    TATopTenState(PlayerDriver& player, TimeAttackNET& timeAttack);

    void Update(const MessageQueue::Receiver& messages) override;

private:
    TimeAttackNET& mode;
};

// "TASummary": the end of a session on one machine.
class TASummaryState : public InputState {
public:
    TASummaryState(PlayerDriver& player, TimeAttackNET& timeAttack)
        : InputState("TASummary", player), mode(timeAttack) {}

    void Update(const MessageQueue::Receiver& messages) override;

private:
    TimeAttackNET& mode;
};

// "TANetSummary": the end of an online session, until the player races again or leaves.
class TANetSummaryState : public BlockingState {
public:
    TANetSummaryState(PlayerDriver& player, TimeAttackNET& timeAttack)
        : BlockingState("TANetSummary", player), mode(timeAttack) {}

    void Update(const MessageQueue::Receiver& messages) override;

private:
    TimeAttackNET& mode;
};

}  // namespace corvanta
