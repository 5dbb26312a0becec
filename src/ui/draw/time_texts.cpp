#include "ui/draw/time_texts.h"

#include "platform/numbers.h"

namespace corvanta {

i32 WholeMilliseconds(f32 time) { return platform::truncToInt(time * 1000); }

i32 ReadMilliseconds(StringRef text) {
    f32 seconds = 0;
    while (text.findChar(':') >= 0) {
        seconds = seconds * 60 + f32(text.before(":").toInt(0));
        text = text.after(":");
    }
    return platform::truncToInt(seconds * 1000 + f32(text.toInt(0)));
}

SplitTime SplitHours(f32 time) {
    const i32 total = WholeMilliseconds(time);
    return {total / 3600000, total / 60000 % 60, total / 1000 % 60, total % 1000};
}

SplitTime SplitMinutes(f32 time) {
    SplitTime split = SplitHours(time);
    split.hours = 0;
    return split;
}

SplitTime SplitSeconds(f32 time) { return {0, 0, platform::truncToInt(time), SplitHours(time).milliseconds}; }

ShortText formatTime(f32 time) {
    const auto [h, m, s, ms] = SplitMinutes(time);
    if (m != 0)
        return ShortText("%02d:%02d:%03d", m, s, ms);
    return s != 0 ? ShortText("%02d:%03d", s, ms) : ShortText("%03d", ms);
}

ShortText formatTimeShort(f32 time) {
    const auto [h, m, s, ms] = SplitMinutes(time);
    return ShortText("%01d:%02d.%03d", m, s, ms);
}

ShortText formatSeconds(f32 time) {
    const auto [h, m, s, ms] = SplitSeconds(time);
    return ShortText("%d.%03d", s, ms);
}

ShortText formatTimeLong(f32 time) {
    const auto [h, m, s, ms] = SplitHours(time);
    return h != 0 ? ShortText("%02d:%02d.%02d.%03d", h, m, s, ms) : ShortText("%02d.%02d.%03d", m, s, ms);
}

ShortText formatTimeCompact(f32 time) {
    const auto [h, m, s, ms] = SplitMinutes(time);
    return m != 0 ? ShortText("%.2d:%02d.%03d", m, s, ms) : ShortText("%02d.%03d", s, ms);
}

ShortText formatLapTime(f32 time) {
    const auto [h, m, s, ms] = SplitMinutes(time);
    return m != 0 ? ShortText("%d:%02d.%03d", m, s, ms) : ShortText("%d.%03d", s, ms);
}

ShortText formatTenths(f32 time) {
    const auto [h, m, s, ms] = SplitMinutes(time);
    return ShortText("%01d.%01d", s, ms / 100);
}

}  // namespace corvanta
