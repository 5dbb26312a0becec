#pragma once

#include "core/text/short_text.h"
#include "core/text/string_ref.h"

// Times in seconds as texts. Nothing is ever rounded: further digits are cut off.

namespace corvanta {

struct SplitTime {
    i32 hours = 0, minutes = 0, seconds = 0, milliseconds = 0;
};
SplitTime SplitHours(f32 time);
SplitTime SplitMinutes(f32 time);  // whole hours are dropped
SplitTime SplitSeconds(f32 time);  // all of it as seconds

i32 WholeMilliseconds(f32 time);
i32 ReadMilliseconds(StringRef text);  // reads what formatTime has written

// Each comment shows the text for 83.4567 s.
ShortText formatTime(f32 time);         // 01:23:456, without leading groups that are 0
ShortText formatTimeShort(f32 time);    // 1:23.456
ShortText formatSeconds(f32 time);      // 83.456
ShortText formatTimeLong(f32 time);     // 01.23.456, after the hours if there are any
ShortText formatTimeCompact(f32 time);  // 01:23.456, without the minutes if there are none
ShortText formatLapTime(f32 time);      // 1:23.456, without the minutes if there are none
ShortText formatTenths(f32 time);       // 23.4

}  // namespace corvanta
