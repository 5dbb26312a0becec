#pragma once

#include "online/client/online_client.h"

// The module "online": the game's own client, and what the settings, the profile and the objects `game` and
// `net` say about going online. Nothing here waits; without the module nothing happens.
namespace corvanta::online_module {

// Called when the module is linked and unlinked. Tests open it with a transport of their own.
void Open(std::unique_ptr<Transport> transport);
void Close();

struct ConnectOptions {
    StringRef address = "";  // empty and 0: those of the settings
    u16 port = 0;
    StringRef serverPassword = "";
    std::optional<bool> openToNetwork =
        {};                // of a server that is started for this game; without a value, its setting counts
    bool asGuest = false;  // even if there is an account
};
void BeginConnecting(const ConnectOptions& options);
void BeginCreating(StringRef sessionName);
void BeginJoining(StringRef sessionName);

u8 FrameRate();

}  // namespace corvanta::online_module
