#include "frontend/j4_frontend.h"

#include "audio/sound_client.h"
#include "devices/polled_device.h"
#include "frontend/fe_graph_manager.h"
#include "render/display.h"
#include "render/renderer.h"

namespace corvanta {

J4Frontend* J4Frontend::self() {
    static J4Frontend frontend;
    return &frontend;
}

void J4Frontend::registerLuaLibraries() { FEGraphManager::get(); }

void J4Frontend::endFrame() {
    PolledDevice::PollAll();
    SoundClient::flush();
    Renderer::WaitDma();
    Renderer::WaitVBlank();
    Display::Present();
    Renderer::KickDma();
    Renderer::Flush();
}

}  // namespace corvanta
