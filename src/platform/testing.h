#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/iop.h"
#include "platform/settings.h"
#include "platform/types.h"

// What tests drive and watch the layer with. Nothing else calls these.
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
void delayRequests(i32 port, i32 calls);  // the next request stays busy for so many calls
void failRequest(i32 port);               // the next request fails

// I/O processor, disc and host files.
void failModule(const char* name, i32 times);
std::vector<iop::Record> iopRecords(u32 channel);  // the last 1,024 received
std::string moduleArguments(const char* name);
struct DiscReads {
    u32 opens, chunks, seeks;
};
DiscReads discReads();       // so far
void failWrites(u64 bytes);  // the host disc is full after so many bytes

}  // namespace platform::testing
