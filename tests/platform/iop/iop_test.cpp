#include "platform/iop.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/memory.h"
#include "platform/testing.h"
#include "tests/support/temporary_directory.h"

using namespace platform;
using iop::Packet;
using iop::Record;

namespace {

// A game's side of channel 0, with a buffer in main memory.
class CommandLink : public ::testing::Test {
protected:
    CommandLink() {
        iop::reset("");
        iop::setReceiveHandler(
            0, [](void* to, const Packet& packet) { *static_cast<Packet*>(to) = packet; }, &reply);
    }

    const Packet& send(std::initializer_list<Record> records) {
        Packet packet{{}, u32(records.size()), {}};
        std::copy(records.begin(), records.end(), packet.record);
        reply = {};
        iop::send(0, packet);
        return reply;
    }
    u32 ask(const Record& record) { return send({record}).record[0].word[0]; }

    u32 openFile(const char* path) {
        std::strcpy(buffer, path);
        iop::copyToIop(address, ask({Record::Handshake, {address}}), 256);
        return ask({Record::OpenFile, {0, 0, 65536}});
    }

    char* const buffer = static_cast<char*>(memory::allocRegion(0x20000));
    const u32 address = memory::toDevice(buffer);
    Packet reply{};
};

}  // namespace

TEST_F(CommandLink, BytesComeBackFromTheIoMemoryUnchanged) {
    const u32 block = ask({Record::Allocate, {0, 0, 300}});
    ASSERT_NE(block, 0u);
    EXPECT_EQ(block % 64, 0u);
    for (int i = 0; i < 300; i++)
        buffer[i] = char(i * 7);
    iop::copyToIop(address, block, 300);
    const Packet answer = send({{Record::CopyToIop, {address, block, 300}},
                                {Record::CopyToMain, {block, address + 4096, 300}},
                                {Record::Free, {block}}});
    EXPECT_EQ(std::memcmp(buffer, buffer + 4096, 300), 0);
    EXPECT_EQ(answer.count, 3u);
    EXPECT_EQ(answer.record[1].type, u32(Record::CopyToMain));

    ask({Record::CopyToMain, {block, address + 8192, 300}});  // no longer there
    EXPECT_EQ(buffer[8192 + 1], 0);
}

TEST_F(CommandLink, MemoryIsSharedOutWithoutOverlapsAndUsedAgain) {
    const u32 first = ask({Record::Allocate, {0, 0, 0x10000}});
    const u32 second = ask({Record::Allocate, {0, 0, 100}});
    EXPECT_GE(second, first + 0x10000);
    EXPECT_EQ(ask({Record::Allocate, {0, 0, 0x800000}}), 0u);
    EXPECT_EQ(ask({Record::Allocate, {0, 0, 0xFFFFFFFF}}), 0u);
    ask({Record::Free, {first}});
    EXPECT_EQ(ask({Record::Allocate, {0, 0, 0x8000}}), first);
    EXPECT_EQ(ask({Record::Allocate, {0, 0, 0x8000}}), first + 0x8000);
}

TEST_F(CommandLink, MemoryIsFreeAgainWhenTheLastCoreModuleStops) {
    const i32 first = iop::loadModule("core.irx", "", 0, nullptr);
    const i32 second = iop::loadModule("core.irx", "", 0, nullptr);
    const u32 block = ask({Record::Allocate, {0, 0, 256}});
    iop::stopModule(first);
    EXPECT_NE(ask({Record::Allocate, {0, 0, 256}}), block);
    iop::stopModule(second);
    EXPECT_EQ(ask({Record::Allocate, {0, 0, 256}}), block);
}

TEST_F(CommandLink, BadCopiesChangeNothing) {
    const u32 gap = ask({Record::Allocate, {0, 0, 256}});
    const u32 block = ask({Record::Allocate, {0, 0, 256}});
    ask({Record::Free, {gap}});
    const struct {
        const char* name;
        u32 from, to, size;
    } cases[] = {
        {"before the block", block - 4, address, 4},
        {"behind the block", block + 256, address, 4},
        {"over the block's end", block, address, 257},
        {"size wraps around", block, address, 0xFFFFFFFF},
        {"null main address", block, 0, 4},
        {"null I/O address", 0, address, 4},
        {"over main memory's end", block, memory::mainSize - 4, 8},
    };
    std::memset(buffer, 'x', 512);
    for (const auto& [name, from, to, size] : cases) {
        ask({Record::CopyToMain, {from, to, size}});
        iop::copyToIop(to, from, size);
        EXPECT_EQ(std::count(buffer, buffer + 512, 'x'), 512) << name;
    }
    ask({Record::CopyToMain, {block, address, 256}});
    EXPECT_EQ(std::count(buffer, buffer + 512, 'x'), 256) << "a good one does";
}

TEST_F(CommandLink, EveryRecordIsAnsweredAlsoAnUnknownOne) {
    const Packet answer =
        send({{Record::Handshake, {address}}, {99, {1, 2, 3}}, {Record::Allocate, {0, 0, 1}}});
    EXPECT_EQ(answer.count, 3u);
    EXPECT_NE(answer.record[0].word[0], 0u);
    EXPECT_EQ(answer.record[1].type, 99u);
    EXPECT_EQ(answer.record[1].word[0], 0u);
    EXPECT_NE(answer.record[2].word[0], 0u);

    Packet tooLong{{}, 7, {}};
    reply.count = 77;
    iop::send(0, tooLong);
    iop::send(1, Packet{});  // nobody listens
    EXPECT_EQ(reply.count, 77u);
    EXPECT_EQ(platform::testing::iopRecords(0).size(), 3u);
}

TEST_F(CommandLink, FilesAreReadInChunksFilledUpWithZeros) {
    const corvanta::TemporaryDirectory disc;
    disc.write("J4_61873/cars/big.bin", std::string(100'000, 'b'));
    platform::testing::set(settings::Key::Disc, disc.path().c_str());

    const u32 file = openFile("\\J4_61873\\CARS\\BIG.BIN");
    ASSERT_NE(file, 0u);
    EXPECT_EQ(reply.record[0].word[2], 100'000u);
    std::memset(buffer, 'x', 0x20000);
    EXPECT_EQ(ask({Record::ReadFile, {file, address, 65536}}), 65536u);
    EXPECT_EQ(ask({Record::ReadFile, {file, address + 65536, 65536}}), 34464u);
    EXPECT_EQ(std::string(buffer, 0x20000), std::string(100'000, 'b') + std::string(0x20000 - 100'000, '\0'));

    ask({Record::SeekFile, {file, 0, 99'999}});
    EXPECT_EQ(ask({Record::ReadFile, {file, address, 65536}}), 1u);
    const platform::testing::DiscReads reads = platform::testing::discReads();
    EXPECT_EQ(reads.opens, 1u);
    EXPECT_EQ(reads.chunks, 3u);
    EXPECT_EQ(reads.seeks, 1u);

    ask({Record::CloseFile, {file}});
    EXPECT_EQ(ask({Record::ReadFile, {file, address, 65536}}), 0u);
    EXPECT_EQ(openFile("\\J4_61873\\CARS\\NONE.BIN"), 0u);
}

TEST(IopModules, LoadByTheirNameOnTheDisc) {
    i32 result = 5;
    iop::reset("");
    const i32 core = iop::loadModule("cdrom0:\\J4_61873\\IOP\\CORE.IRX;1", "", 0, &result);
    EXPECT_EQ(core, 1);
    EXPECT_EQ(result, 0);
    EXPECT_EQ(iop::loadModule("cdrom0:\\J4_61873\\IOP\\NETCNF.IRX;1", "a=1\0b=2", 7, &result), 2);
    EXPECT_EQ(platform::testing::moduleArguments("netcnf.irx"), std::string("a=1\0b=2\0", 8));
    EXPECT_LT(iop::loadModule("cdrom0:\\J4_61873\\IOP\\NOSUCH.IRX;1", "", 0, &result), 0);

    platform::testing::failModule("usbd.irx", 2);
    EXPECT_LT(iop::loadModule("usbd.irx", "", 0, &result), 0);
    EXPECT_LT(iop::loadModule("usbd.irx", "", 0, &result), 0);
    EXPECT_EQ(iop::loadModule("usbd.irx", "", 0, &result), 3);

    EXPECT_EQ(iop::stopModule(core), 0);
    EXPECT_EQ(iop::unloadModule(core), 0);
    EXPECT_LT(iop::stopModule(core), 0);
}
