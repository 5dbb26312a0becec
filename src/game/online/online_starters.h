#pragma once

// Each makes the game of the online module's session, from g_ClientOptions and the host's g_ServerOptions.
// Outside a session nothing happens. On a failure the console says why, and neither the game nor the session
// is left.
namespace corvanta {

void HostNetworkRace();  // with a car for each member; the host's own comes first
void JoinNetworkRace();

// Everybody drives the car of his own first player, under the host's time limit and rules.
void HostTimeAttackNet();
void JoinTimeAttackNet();

}  // namespace corvanta
