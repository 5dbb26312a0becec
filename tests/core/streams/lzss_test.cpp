#include "core/streams/lzss.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

#include "core/streams/memory_streams.h"
#include "sample/gen/disc/archive_writer.h"

namespace corvanta {
namespace {

// The packed text must outlive the expander.
std::unique_ptr<LZSSExpander> expand(const std::string& packed, size_t unpackedSize, size_t packedSize = 0) {
    auto source = std::make_unique<InputMem>(packed.data(), int(packed.size()));
    return std::make_unique<LZSSExpander>(std::move(source), int(unpackedSize), int(packedSize));
}

std::string readInPieces(Input& stream, int pieceSize) {
    std::string all;
    std::string piece(pieceSize, '?');
    while (stream.remaining() > 0)
        all.append(piece, 0, stream.read(piece.data(), std::min(pieceSize, stream.remaining())));
    return all;
}

// Texts of a few words with noise between them: matches of all lengths and distances.
std::string mixedData(size_t size) {
    std::mt19937 random(7);
    std::string data;
    while (data.size() < size) {
        if (random() % 4 == 0)
            data.append(random() % 40, char(random() % 3));
        else if (random() % 3 == 0)
            data += char(random());
        else if (!data.empty()) {
            const size_t distance = 1 + random() % std::min<size_t>(data.size(), 9000);
            data += data.substr(data.size() - distance, random() % 30);
        }
    }
    data.resize(size);
    return data;
}

TEST(Lzss, PacksIntoLiteralsMatchesAndAnEndMarker) {
    const struct {
        const char* name;
        std::string plain, packed;
    } cases[] = {
        {"nothing", "", std::string("\0\0", 2)},
        {"a pair stays literal", "aa", std::string("\xb0\xd8\x40\0", 4)},
        {"the least match", "aaaa", std::string("\xb0\x80\x02\0\0\0", 6)},
        {"the longest match", std::string(20, 'a'), std::string("\xb0\x80\x03\xf6\x10\0\0", 7)},
    };
    for (const auto& row : cases)
        EXPECT_EQ(samplegen::packed(row.plain), row.packed) << row.name;
}

TEST(Lzss, ReadsInPiecesOfAnySizeGiveThePackedBytesBack) {
    const std::string plain = mixedData(100'000);
    const std::string packed = samplegen::packed(plain);
    EXPECT_LT(packed.size(), plain.size() * 3 / 4);
    EXPECT_EQ(samplegen::packed(plain), packed);
    for (const int pieceSize : {1, 7, 8192, 100'000}) {
        const auto stream = expand(packed, plain.size());
        EXPECT_TRUE(readInPieces(*stream, pieceSize) == plain) << "pieces of " << pieceSize;
        EXPECT_EQ(stream->status(), 0);
    }
}

TEST(Lzss, TwoStreamsAreReadInTurns) {
    const std::string plain = mixedData(30'000), other(30'000, 'x');
    const std::string packed = samplegen::packed(plain), packedOther = samplegen::packed(other);
    const auto a = expand(packed, plain.size()), b = expand(packedOther, other.size());
    std::string fromA(plain.size(), 0), fromB(other.size(), 0);
    for (int i = 0; i < 30'000; i += 1000) {
        a->read(fromA.data() + i, 1000);
        b->read(fromB.data() + i, 1000);
    }
    EXPECT_TRUE(fromA == plain && fromB == other);
}

TEST(Lzss, SeekSkipsForwardsOnly) {
    const std::string plain = mixedData(40'000);
    const std::string packed = samplegen::packed(plain);
    const auto stream = expand(packed, plain.size());
    char byte;
    for (const auto& [offset, position] : {std::pair{17, 17}, {-1, 18}, {0, 19}, {20'000, 20'020}}) {
        EXPECT_EQ(stream->seek(offset, Seek::Relative), position);
        stream->read(&byte, 1);
        EXPECT_EQ(byte, plain[position]) << "after a seek by " << offset;
    }
    EXPECT_EQ(stream->remaining(), 40'000 - 20'021);
    EXPECT_EQ(stream->seek(30'000, Seek::Relative), 40'000);
    EXPECT_EQ(stream->status(), 0);
    EXPECT_EQ(stream->read(&byte, 1), 0);
    EXPECT_NE(stream->status(), 0);
}

TEST(Lzss, ACutStreamIsFilledUpWithZerosAndReported) {
    const std::string plain = "abcdefgh abcdefgh ijklmnop ijklmnop";
    const std::string packed = samplegen::packed(plain);
    size_t whole = 0;
    for (size_t length = 1; length < packed.size() - 2; length++) {
        const std::string cut = packed.substr(0, length);
        for (const size_t announced : {size_t(0), packed.size()}) {
            const auto stream = expand(cut, plain.size(), announced);
            std::string read(plain.size(), '?');
            EXPECT_EQ(stream->read(read.data(), int(read.size())), int(plain.size()));
            EXPECT_NE(stream->status(), 0);
            const size_t good = std::min(read.find('\0'), read.size());
            EXPECT_EQ(read.substr(0, good), plain.substr(0, good)) << "cut to " << length << " bytes";
            EXPECT_EQ(read.substr(good), std::string(plain.size() - good, '\0'));
            EXPECT_GE(good, whole);  // nothing that arrived is lost
            whole = good;
        }
    }
    EXPECT_GT(whole, plain.size() / 2);
}

}  // namespace
}  // namespace corvanta
