#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/iop.h"
#include "platform/settings.h"
#include "platform/types.h"
#include "platform/vu1.h"
#include "platform/wheels.h"

// Functions with which tests drive and watch the layer. Nothing else calls them.
namespace platform::testing {

void set(settings::Key key, const char* value);  // before the first use of the service concerned
void readSettings();                             // again, as at the start

// Threads and time.
std::string threadTrace();       // the stepped clock's last 16,384 thread switches: time, name, id
void setScanLines(u32 lines);    // replaces the line counter
void addTime(u64 microseconds);  // moves the stepped clock

// Input.
bool runScript(std::string_view text);  // lines as in an input script, fields counted from now
struct Actuators {
    u8 value[6];
};
Actuators actuators(i32 port);            // the last bytes sent
void delayRequests(i32 port, i32 calls);  // the next request stays busy for this many calls
void failRequest(i32 port);               // the next request fails
void failUsbReads(i32 calls);             // the next reads of the keyboard and of the mouse fail
struct WheelEffect {
    wheels::ForceEffect force;
    bool running;
};
std::vector<WheelEffect> wheelEffects(i32 wheel);  // 0 or 1, as in input scripts
void slowWheels(u64 microseconds);                 // the length of each asynchronous call
u32 refusedWheelCalls();                           // made while another was in progress

// I/O processor, disc and host files.
void failModule(const char* name, i32 times);
std::vector<iop::Record> iopRecords(u32 channel);  // the last 1,024 received
std::string moduleArguments(const char* name);
struct DiscReads {
    u32 opens, chunks, seeks;
};
DiscReads discReads();             // so far
void failWrites(u64 bytes);        // the host disc is full after this many bytes
void pullCardAfter(i32 requests);  // pulls the first card before the n-th request from now; 0: never

struct RegisterWrite {
    u32 frame;   // pictures presented before
    u32 path;    // 1 the vector unit, 2 the frame's chain, 3 uploads
    u32 number;  // of the register
    u64 value;

    bool operator==(const RegisterWrite&) const = default;
};
std::vector<RegisterWrite> gsRegisters();  // written since the last call; the first call starts the log
struct ChainStatistics {
    u32 tags, calls, quadwords;  // `quadwords` includes the tags
    u32 segments;                // of uploads, started by marks
    u32 programCalls;            // of the vector unit
};
ChainStatistics chainStatistics();  // of the last chain on VIF1
u32 chainsBrokenOff();              // so far, of all kinds
// Counts changes to memory that a chain still needed. The first call starts the watch.
u32 chainChanges();
Vu1& vu1();

// Drawing.
void drawThreads(i32 count);  // takes the place of the setting
struct PixelRectangle {
    u32 x, y, width, height;
};
// The pixels as they are stored, row by row. Draws all that waits first.
std::vector<u32> framePixels(u32 block, u32 width64, u32 format, const PixelRectangle& part);
struct TextureCounts {
    u32 decoded;       // so far
    size_t keptBytes;  // of decoded copies
};
TextureCounts textureCounts();
struct Frame {
    u32 width = 0, height = 0;
    std::vector<u32> pixels;  // red in the low byte, then green and blue

    u32 at(u32 x, u32 y) const { return pixels[y * width + x]; }
};
Frame frame();                    // the last picture that was presented
u32 pictures();                   // presented so far
void onPicture(void (*watch)());  // called after each presented picture

// Sound. Samples are left and right in turn, and 1 is full scale.

// The commands run since the last call, a line each: name and words. The first call starts the log.
std::string soundCommands();
struct VoiceState {
    bool playing = false;
    f64 place = 0;  // in samples
    f32 leftGain = 0, rightGain = 0;
    f32 pitch = 0;                                // with the Doppler shift
    u32 blocksOverwritten = 0, timesStarved = 0;  // of a stream
};
VoiceState voice(i32 id);
u32 soundObjects();                        // the driver's ids in use, of all kinds
std::vector<f32> mixSeconds(f32 seconds);  // the mixer's next samples, while the clock stands still
std::vector<f32> soundHeard();  // the samples mixed since the last call; the first call starts the log
struct SoundDeviceTimes {
    u32 callbacks = 0;
    u64 longestCallback = 0;  // microseconds, including the wait for the mixer
    u64 longestDelay = 0;     // from a command buffer to the end of the callback that carries its effect
};
SoundDeviceTimes soundDeviceTimes();

}  // namespace platform::testing
