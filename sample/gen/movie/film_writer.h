#pragma once

#include <functional>
#include <string>
#include <vector>

#include "sample/gen/image/picture.h"

// The two kinds of film files, at 25 pictures a second.
namespace corvanta::samplegen {

struct Footage {
    int width, height;  // multiples of 16
    int pictureCount;
    std::function<Picture(int number)> picture;  // asked for once each, in their order

    std::vector<i16> samples = {};  // the channels in turn; none for a silent film
    int channels = 2, sampleRate = 48000;
};

std::string programStreamFile(const Footage& film);  // ".pss"
std::string tiledFilmFile(const Footage& film);      // ".ipu"

// 4:2:0 in the video range of BT.601: brightness, blueness and redness.
struct VideoPlanes {
    VideoPlanes() = default;
    explicit VideoPlanes(const Picture& picture);

    int widthOf(int plane) const { return plane ? width / 2 : width; }

    int width = 0, height = 0;
    std::vector<u8> planes[3];
};

std::string soundOfPicture(const Footage& film, int number);

}  // namespace corvanta::samplegen
