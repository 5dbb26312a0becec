#include "sample/gen/movie/picture_tools.h"

namespace corvanta::samplegen::intro {
namespace {

void averageLine(Colour* first, int count, int stride, int reach, std::vector<v4f>& sums) {
    sums.assign(1, {});
    for (int i = 0; i < count; i++)
        sums.push_back(sums.back() + channels(first[i * stride]));
    for (int i = 0; i < count; i++) {
        const int from = std::max(i - reach, 0), to = std::min(i + reach + 1, count);
        first[i * stride] = toColour((sums[to] - sums[from]) * (1 / f32(to - from)));
    }
}

}  // namespace

Picture blurred(Picture picture, int across, int down) {
    std::vector<v4f> sums;
    for (int pass = 0; pass < 2; pass++) {
        for (int y = 0; y < picture.height; y++)
            averageLine(&picture.at(0, y), picture.width, 1, across, sums);
        for (int x = 0; x < picture.width; x++)
            averageLine(&picture.at(x, 0), picture.height, picture.width, down, sums);
    }
    return picture;
}

}  // namespace corvanta::samplegen::intro
