#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

#include "core/streams/stored_values.h"
#include "frontend/movies/film_files.h"
#include "sample/gen/movie/bit_writer.h"
#include "sample/gen/movie/film_writer.h"

namespace corvanta::samplegen {
namespace {

using Block = std::array<f32, 64>;

// The tables of MPEG-2's intra blocks.
// clang-format off
constexpr u8 zigzag[64] = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,  12, 19, 26, 33, 40, 48,
                           41, 34, 27, 20, 13, 6,  7,  14, 21, 28, 35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23,
                           30, 37, 44, 51, 58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};
constexpr u8 intraWeights[64] = {8,  16, 19, 22, 26, 27, 29, 34,  16, 16, 22, 24, 27, 29, 34, 37,
                                 19, 22, 26, 27, 29, 34, 34, 38,  22, 22, 26, 27, 29, 34, 37, 40,
                                 22, 26, 27, 29, 32, 35, 40, 48,  26, 27, 29, 32, 35, 40, 48, 58,
                                 26, 27, 29, 34, 38, 46, 56, 69,  27, 29, 35, 38, 46, 56, 69, 83};
constexpr const char* meanSizeCodes[2][9] = {  // by the bits of the difference; for brightness, and for colour
    {"100", "00", "01", "101", "110", "1110", "11110", "111110", "1111110"},
    {"00", "01", "10", "110", "1110", "11110", "111110", "1111110", "11111110"}};
constexpr const char* runLevelCodes[10][7] = {  // the short ones, by the zeros before a level and its height
    {"11", "0100", "00101", "0000110", "00100110", "00100001", "0000001010"},
    {"011", "000110", "00100101"}, {"0101", "0000100"}, {"00111", "00100100"},
    {"00110"}, {"000111"}, {"000101"}, {"000100"}, {"0000111"}, {"0000101"}};
// clang-format on
constexpr int quantiserCode = 1;  // steps are twice this, in sixteenths of the weights

// The cosine transform of the rows, written as columns: twice makes that of a block.
Block transformedRows(const Block& block) {
    static const Block basis = [] {
        Block waves;
        for (int i = 0; i < 64; i++)
            waves[i] =
                f32(i < 8 ? std::sqrt(0.125) : std::cos((i % 8 + 0.5) * (i / 8) * std::numbers::pi / 8) / 2);
        return waves;
    }();
    Block result{};
    for (int row = 0; row < 8; row++)
        for (int i = 0; i < 64; i++)
            result[i / 8 * 8 + row] += basis[i] * block[row * 8 + i % 8];
    return result;
}

class IntraEncoder {
public:
    explicit IntraEncoder(const VideoPlanes& source) : picture(source) {}

    std::string encode() {
        constexpr u32 endCode = 0x1B0;
        bits.put(0, 8);  // flags: means of 8 bits, the first scan order and code table, linear steps
        for (int y = 0; y < picture.height; y += 16)
            for (int x = 0; x < picture.width; x += 16)
                addMacroblock(x, y);
        return bits.bytes + BitWriter().put(endCode, 32).bytes;
    }

private:
    void addMacroblock(int x, int y) {
        if (x == 0 && y == 0)
            bits.put("01").put(quantiserCode, 5);
        else
            bits.put("11");  // the next place, and the same quantiser
        for (int i = 0; i < 4; i++)
            addBlock(0, x + i % 2 * 8, y + i / 2 * 8);
        addBlock(1, x / 2, y / 2);
        addBlock(2, x / 2, y / 2);
    }

    void addBlock(int plane, int left, int top) {
        Block block;
        for (int i = 0; i < 64; i++)
            block[i] = picture.planes[plane][size_t((top + i / 8) * picture.widthOf(plane) + left + i % 8)];
        block = transformedRows(transformedRows(block));
        addMean(plane, int(std::lround(block[0] / 8)));
        for (int i = 1, run = 0; i < 64; i++, run++)
            if (const int level =
                    int(std::lround(block[zigzag[i]] * 8 / quantiserCode / intraWeights[zigzag[i]])))
                addLevel(std::exchange(run, -1), level);
        bits.put("10");
    }

    void addMean(int plane, int mean) {
        const int difference = mean - std::exchange(lastMeans[plane], mean);
        const int size = int(std::bit_width(u32(std::abs(difference))));
        bits.put(meanSizeCodes[plane > 0][size]).put(u64(difference - (difference < 0)), size);
    }

    void addLevel(int run, int level) {
        const size_t height = size_t(std::abs(level));
        const bool isListed = run < std::ssize(runLevelCodes) && height <= std::size(runLevelCodes[0]);
        if (isListed && runLevelCodes[run][height - 1])
            bits.put(runLevelCodes[run][height - 1]).put(level < 0, 1);
        else
            bits.put("000001").put(u64(run), 6).put(u64(level), 12);
    }

    const VideoPlanes& picture;
    BitWriter bits;
    int lastMeans[3] = {128, 128, 128};
};

}  // namespace

std::string tiledFilmFile(const Footage& film) {
    constexpr size_t alignment = 64;
    std::vector<std::string> records;
    for (int i = 0; i < film.pictureCount; i++) {
        const std::string video = IntraEncoder(VideoPlanes(film.picture(i))).encode();
        const std::string sound = soundOfPicture(film, i);
        records.push_back(bytesOf(TiledFilmRecordHead{u32(video.size()), u32(sound.size())}) + video + sound);
    }
    const size_t longest = std::ranges::max(records, {}, &std::string::size).size();
    const TiledFilmHeader header{.tag = {'I', 'P', 'U', film.samples.empty() ? 'F' : 'A'},
                                 .width = i16(film.width),
                                 .height = i16(film.height),
                                 .frameCount = u32(film.pictureCount),
                                 .recordBytes = u32((longest + alignment - 1) / alignment * alignment),
                                 .alignment = alignment};

    std::string file = bytesOf(header);
    if (header.hasSound())
        file += bytesOf(TiledFilmSound{u32(film.channels), u32(film.sampleRate)});
    file.resize(alignment);
    for (std::string& record : records) {
        record.resize(header.recordBytes);
        file += record;
    }
    return file;
}

}  // namespace corvanta::samplegen
