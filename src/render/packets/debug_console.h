#pragma once

#include "render/packets/gs_register_packet.h"

namespace corvanta {

// The platform's text console, open as long as the renderer is. The game writes nothing into it.
class DebugConsole {
public:
    ~DebugConsole() { Close(); }

    void Open();
    void Close();

private:
    i32 id = -1;  // -1 while closed
    GsRegisterPacket drawingState;
};

}  // namespace corvanta
