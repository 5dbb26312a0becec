#pragma once

#include "platform/host_heap.h"
#include "platform/types.h"

// Choices that on a console belong to its hardware or its owner. They are read once; the environment
// (CORVANTA_DISC, CORVANTA_KEY_CROSS, ...) comes before $XDG_CONFIG_HOME/corvanta/platform.conf.
namespace platform::settings {

enum class Key {
    Disc,         // directory that stands for the disc
    Data,         // directory of the host files and the memory cards
    Region,       // europe, america, japan
    Language,     // console language code; empty: the machine's, or what the player chose last
    Aspect,       // console screen aspect; 2 is 16:9
    Launcher,     // the five launcher values
    Clock,        // real, stepped
    Video,        // window, none; blind: nothing is drawn either
    Window,       // window size in steps; 0 full screen
    Audio,        // device, none
    Threads,      // drawing threads; 0 one for each core
    Script,       // input script
    Frames,       // directory for recorded frames
    FramesEvery,  // every n-th presented frame is recorded
    Wav,          // file for the mixed sound
    GsLog,        // file for the register log
    Keyboard,     // pad, pad2, usb
    KeyCross,
    KeySquare,
    KeyTriangle,
    KeyCircle,
    KeyL1,
    KeyR1,
    KeyL2,
    KeyR2,
    KeyL3,
    KeyR3,
    KeyUp,
    KeyDown,
    KeyLeft,
    KeyRight,
    KeyStart,
    KeySelect,
    Card0,
    Card1,           // in, out
    Wheel,           // auto, none, part of a joystick's name
    Server,          // its name or IPv4 address; empty: this machine
    Port,            // the server's, UDP
    Listen,          // IPv4 address at which a server listens
    ServerPassword,  // what a game must know to connect; empty: none
    LogonName,       // the account, while the profile has none
    LogonPassword,
    NetTimeout,  // real seconds of silence after which a connection is lost
    Count
};

const char* text(Key key);  // never null
i64 number(Key key);
const char* standard(Key key);  // the text that holds without a setting

HostString configurationDirectory();  // the user's own; it need not exist

}  // namespace platform::settings
