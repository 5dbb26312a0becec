#pragma once

#include "modes/time_attack/ta_options.h"
#include "world/client_options.h"
#include "world/server_options.h"

namespace corvanta {

// These fill the records that a game starts from, out of the scripts' objects "game" and "net", which must
// exist.
void SetClientOptionsFromFrontend(ClientOptions& options);
void SetServerOptionsFromFrontend(ServerOptions& options);
void SetNetworkOptionsFromFrontend(TAOptions& options);
void SetTrackFromFrontend();                             // of g_ServerOptions
void SetFrontendFromGame(const ServerOptions& options);  // its track and players, for the menus over it
void SetSeasonFromGame(const ServerOptions& options);    // what the player chose for all its rounds

// Replaces g_ServerOptions, except for the frame rate, with the document "NAME.options".
void LoadOptionsFile(StringRef name);

void InitialiseSeasonTracking2004();  // empty standings, in the order of the databases
void ResetSeasonTracking();
void SetGridWithLastRaceOrder();  // of g_ServerOptions; before the first round the drivers' usual order

}  // namespace corvanta
