#pragma once

namespace corvanta {

// The frontend application: what the boot script's "j4frontend" functions reach.
class J4Frontend {
public:
    static J4Frontend* self();

    void registerLuaLibraries();
    void endFrame();  // polls the devices, sends the sound commands and shows the picture
};

}  // namespace corvanta
