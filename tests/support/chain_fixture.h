#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "platform/testing.h"
#include "platform/vu1.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "tests/support/packets.h"

namespace corvanta {

// Writes into the master chain and sees what reaches the drawing registers. The vector unit has a program
// that only passes chunks on.
class ChainTest : public ::testing::Test {
protected:
    static constexpr int chainBytes = 880000;

    void SetUp() override {
        RenderState::Init(chainBytes);
        constexpr u32 program = 1;
        platform::registerVu1Program(
            {program, [](platform::Vu1& unit, u32) { unit.kick(unit.top); }, [](platform::Vu1&) {}});
        platform::testing::PacketMemory upload;
        platform::writeVu1Upload(upload.start, program, 1);
        platform::graphics::runVif1Chain(
            upload.address(), [](void*, u32) {}, nullptr);
        platform::testing::gsRegisters();
    }

    struct Written {
        u32 number;
        u64 value;
        bool operator==(const Written&) const = default;
    };

    // Runs what was written since the last call, and returns the registers that it set.
    static std::vector<Written> run() {
        RenderState::FlushChain();
        std::vector<Written> all;
        for (const platform::testing::RegisterWrite& write : platform::testing::gsRegisters())
            all.push_back({write.number, write.value});
        return all;
    }
};

}  // namespace corvanta
