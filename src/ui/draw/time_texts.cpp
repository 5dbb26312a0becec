#include "ui/draw/time_texts.h"

#include "platform/numbers.h"

namespace corvanta {

SplitTime SplitHours(f32 time) {
    const i32 total = platform::truncToInt(time * 1000);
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
