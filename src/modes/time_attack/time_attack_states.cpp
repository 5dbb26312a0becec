#include "modes/time_attack/time_attack_states.h"

#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"

namespace corvanta {

TATopTenState::TATopTenState(PlayerDriver& player, TimeAttackNET& timeAttack)
    : ModeCallbackState(
          "TATopTen", player, [&timeAttack] { timeAttack.OnTopTenDone(); }, Buttons::Ignored),
      mode(timeAttack) {}

void TATopTenState::Update(const MessageQueue::Receiver& messages) {
    GameState::Update(messages);
    if (TAAnswer(messages.Receive(key)) == TAAnswer::None)
        return;
    mode.TakeNamedResults();
    Exit();
}

void TASummaryState::Update(const MessageQueue::Receiver& messages) {
    InputState::Update(messages);
    const auto answer = TAAnswer(messages.Receive(key));
    if (answer == TAAnswer::None)
        return;
    Exit();
    if (answer == TAAnswer::Quit)
        mode.End();
    else if (answer == TAAnswer::RaceAgain)
        mode.RestartSession();
    else if (answer == TAAnswer::Continue)
        mode.OnSummaryDone();
}

void TANetSummaryState::Update(const MessageQueue::Receiver& messages) {
    BlockingState::Update(messages);
    const auto answer = TAAnswer(messages.Receive(key));
    if (answer != TAAnswer::RaceAgain && answer != TAAnswer::BackToLobby)
        return;
    Exit();
    if (answer == TAAnswer::RaceAgain)
        mode.Online()->RaceAgain();
    else
        mode.End();
}

}  // namespace corvanta
