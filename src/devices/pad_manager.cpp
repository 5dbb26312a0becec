#include "devices/pad_manager.h"

#include "core/iop/iop.h"
#include "platform/pads.h"

namespace corvanta {

PadManager::PadManager() {
    g_IOP.load("padman.irx");
    platform::pads::init(0);
}

PadManager::~PadManager() { platform::pads::end(); }

void PadManager::Poll() {
    for (PadPort& port : ports)
        port.Step();
}

}  // namespace corvanta
