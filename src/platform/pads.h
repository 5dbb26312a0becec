#pragma once

#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// The two controller ports.
namespace platform::pads {

enum class State { Disconnected, FindController, Stable, Busy };
enum class Request { Complete, Failed, Busy };

bool init(i32 mode);
void end();
bool openPort(i32 port, i32 slot, void* buffer256);
void closePort(i32 port, i32 slot);
State state(i32 port, i32 slot);
Request requestState(i32 port, i32 slot);
i32 controllerId(i32 port, i32 slot);  // 4 digital, 7 analogue, 0 none
i32 modeCount(i32 port, i32 slot);     // entries of the mode table
i32 currentModeOffset(i32 port, i32 slot);
i32 currentModeId(i32 port, i32 slot);
bool setMainMode(i32 port, i32 slot, i32 offset, bool lock);
bool hasPressure(i32 port, i32 slot);
bool enablePressure(i32 port, i32 slot);
i32 actuatorCount(i32 port, i32 slot);
bool alignActuators(i32 port, i32 slot, const u8 align[6]);
bool setActuators(i32 port, i32 slot, const u8 values[6]);
i32 read(i32 port, i32 slot, u8 data[32]);  // bytes written, 0 = none

// A key of the host's keyboard that presses a button such as "cross": what stands on the player's own key, in
// Latin-1, or a name such as "Escape". Numbers count from 0; empty after the last.
HostString keyOf(std::string_view button, i32 number);

}  // namespace platform::pads
