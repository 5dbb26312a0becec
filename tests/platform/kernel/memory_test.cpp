#include "platform/memory.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace platform;

namespace {

struct Packet {
    u32 word = 7;
};
memory::DeviceStatic<Packet> packet, otherPacket;
Packet* const earlyAddress = &*packet;  // made while static objects are constructed

}  // namespace

TEST(MainMemory, AddressesConvertBothWaysInEveryCacheForm) {
    u8* const region = static_cast<u8*>(memory::allocRegion(8192));
    const u32 address = memory::toDevice(region + 100);
    for (const u32 form : {0x00000000u, 0x20000000u, 0x30000000u})
        EXPECT_EQ(memory::fromDevice(address + form, 8092), region + 100) << std::hex << form;
    EXPECT_EQ(memory::toDevice(nullptr), 0u);
    memory::freeRegion(region);
}

TEST(MainMemory, RefusesAddressesOutside) {
    const struct {
        u32 address, size;
        bool valid;
    } cases[] = {
        {0, 1, false},
        {0xFFFFF, 1, false},
        {0x100000, 1, true},
        {0x0FFFFFFF, 1, true},
        {0x0FFFFFFF, 2, false},
        {0x10000000, 1, false},
        {0x500000, 0x0FB00000, true},
        {0x500000, 0x0FB00001, false},
        {0x500000, 0xFFFFFFFF, false},
    };
    for (const auto& row : cases)
        EXPECT_EQ(memory::fromDevice(row.address, row.size) != nullptr, row.valid)
            << std::hex << row.address << " " << row.size;
    const int local = 0;
    EXPECT_FALSE(memory::isMain(&local, sizeof local));
    EXPECT_FALSE(memory::isMain(memory::scratchpad(), 16384));
    EXPECT_EXIT(memory::toDevice(&local), ::testing::ExitedWithCode(1), "");
}

TEST(MainMemory, FreedRegionsAreFoundFirstAndZero) {
    const size_t bytes = 3 * 4096;
    u8* const first = static_cast<u8*>(memory::allocRegion(bytes));
    void* const second = memory::allocRegion(bytes);
    ASSERT_TRUE(first && second);
    std::fill_n(first, bytes, u8(0xAA));
    memory::freeRegion(first);
    EXPECT_NE(memory::allocRegion(bytes + 1), first) << "a page too large for the gap";
    EXPECT_EQ(memory::allocRegion(bytes), first);
    EXPECT_EQ(std::count(first, first + bytes, 0), bytes);
    EXPECT_EQ(memory::allocRegion(memory::mainSize), nullptr);
    EXPECT_EQ(memory::allocRegion(~size_t(0)), nullptr);
}

TEST(MainMemory, DeviceStaticsKeepTheAddressFromStaticConstruction) {
    EXPECT_EQ(&*packet, earlyAddress);
    EXPECT_NE(&*otherPacket, earlyAddress);
    EXPECT_EQ(packet->word, 7u);
    EXPECT_TRUE(memory::isMain(earlyAddress, sizeof(Packet)));
    EXPECT_EQ(memory::toDevice(earlyAddress) % 128, 0u);
}
