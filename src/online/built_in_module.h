#pragma once

#include "online/client/online_client.h"

// The module "online": the game's own client, and what the settings, the profile and the objects `game` and
// `net` say about going online. Nothing here waits; without the module nothing happens.
namespace corvanta::online_module {

// What linking and unlinking do. Tests open it with a transport of their own.
void Open(std::unique_ptr<Transport> transport);
void Close();

struct ConnectOptions {
    StringRef address = "";  // empty and 0: those of the settings
    u16 port = 0;
    StringRef serverPassword = "";
    std::optional<bool> openToNetwork =
        {};                // a server that is started for this game; else as its setting says
    bool asGuest = false;  // whatever account there is
};
void BeginConnecting(const ConnectOptions& options);
void BeginCreating(StringRef sessionName);
void BeginJoining(StringRef sessionName);

u8 FrameRate();

}  // namespace corvanta::online_module
