#include "ui/draw/tv_colours.h"

#include <cstdio>
#include <vector>

#include "core/streams/memory_streams.h"
#include "core/streams/stream_readers.h"
#include "platform/numbers.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {
namespace {

struct TVColour {
    String name;
    u32 colour;
};
constinit std::vector<TVColour> tvColours;

u8 byteOfFraction(StringRef word) {
    return u8(std::clamp(platform::truncToInt(word.toFloat(0) * 255), 0, 255));
}

}  // namespace

void LoadTVColours() {
    if (!tvColours.empty())
        return;
    constexpr const char* path = "TVOverlays/colours.txt";
    std::unique_ptr<Input> stream = Input::open(path);
    if (!stream) {
        std::printf("%s is missing\n", path);
        return;
    }
    InputMem file(std::move(stream));
    for (String name; !(name = readToken(file, true)).empty() && name != "end";)
        tvColours.push_back({name, readColourFractions(readToken(file, true), file)});
}

bool FindTVColour(StringRef name, u32& colour) {
    const auto found =
        std::ranges::find_if(tvColours, [=](const TVColour& known) { return name == known.name; });
    if (found != tvColours.end())
        colour = found->colour;
    return found != tvColours.end();
}

u32 readColourFractions(StringRef red, Input& file) {
    const String green = readToken(file, true), blue = readToken(file, true), alpha = readToken(file, true);
    return rgba(byteOfFraction(red), byteOfFraction(green), byteOfFraction(blue), byteOfFraction(alpha));
}

}  // namespace corvanta
