#pragma once

#include "modes/time_attack/ta_options.h"
#include "world/client_options.h"
#include "world/server_options.h"

namespace corvanta {

// From the scripts' objects "game" and "net", which must exist, to the records that a game starts from.
void SetClientOptionsFromFrontend(ClientOptions& options);
void SetServerOptionsFromFrontend(ServerOptions& options);
void SetNetworkOptionsFromFrontend(TAOptions& options);
void SetTrackFromFrontend();                             // of g_ServerOptions
void SetFrontendFromGame(const ServerOptions& options);  // its track and players, for the menus over it

// Puts the document "NAME.options" in the place of g_ServerOptions, which keep their frame rate.
void LoadOptionsFile(StringRef name);

void InitialiseSeasonTracking2004();  // empty standings, in the order of the databases
void ResetSeasonTracking();
void SetGridWithLastRaceOrder();  // of g_ServerOptions; before the first round the drivers' usual order

}  // namespace corvanta
