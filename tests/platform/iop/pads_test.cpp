#include "platform/pads.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/testing.h"
#include "tests/platform/child_process.h"
#include "tests/support/temporary_directory.h"

using namespace platform;
using pads::Request;
using pads::State;

namespace {

class Pads : public ::testing::Test {
protected:
    Pads() {
        EXPECT_TRUE(pads::init(0));
        for (int port = 0; port < 2; port++)
            EXPECT_TRUE(pads::openPort(port, 0, buffer[port]));
    }

    // What port 0 delivers: its size, then the bytes, starting with those of the buttons.
    static std::vector<int> read() {
        u8 data[32] = {};
        const int size = pads::read(0, 0, data);
        std::vector<int> result{size};
        result.insert(result.end(), data + 2, data + std::max(size, 2));
        return result;
    }

    alignas(64) u8 buffer[2][256] = {};
};

constexpr u8 align[6] = {0, 1, 255, 255, 255, 255};

}  // namespace

TEST_F(Pads, AnAnalogueControllerIsReadAndFelt) {
    ASSERT_EQ(pads::state(0, 0), State::Stable);
    EXPECT_EQ(pads::state(1, 0), State::Disconnected);
    EXPECT_EQ(pads::controllerId(0, 0), 7);
    EXPECT_EQ(pads::modeCount(0, 0), 2);
    EXPECT_EQ(pads::currentModeOffset(0, 0), 1);

    ASSERT_TRUE(
        platform::testing::runScript("0 pad0 press start\n"
                                     "0 pad0 pressure cross 140\n"
                                     "0 pad0 press l1\n"
                                     "0 pad0 release l1\n"
                                     "0 pad0 stick lx 255\n"
                                     "0 pad0 stick ry 3\n"));
    EXPECT_EQ(read(), (std::vector{20, 0xF7, 0xBF, 128, 3, 255, 128, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0}))
        << "without pressure a button is up or down";
    EXPECT_TRUE(pads::enablePressure(0, 0));
    EXPECT_EQ(pads::requestState(0, 0), Request::Complete);
    EXPECT_EQ(read()[13], 140);
    EXPECT_EQ(buffer[0][1], 0x79);

    const u8 values[6] = {255, 128};
    EXPECT_FALSE(pads::setActuators(0, 0, values)) << "nothing is aligned";
    EXPECT_TRUE(pads::alignActuators(0, 0, align));
    EXPECT_TRUE(pads::setActuators(0, 0, values));
    EXPECT_EQ(platform::testing::actuators(0).value[0], 255);
    EXPECT_EQ(platform::testing::actuators(0).value[1], 128);

    EXPECT_TRUE(pads::setMainMode(0, 0, 0, true));
    EXPECT_EQ(pads::controllerId(0, 0), 4);
    EXPECT_EQ(read(), (std::vector{4, 0xF7, 0xBF}));
}

TEST_F(Pads, ControllersAreExchangedAtTheNextLook) {
    ASSERT_EQ(pads::state(0, 0), State::Stable);
    EXPECT_TRUE(pads::enablePressure(0, 0));
    ASSERT_TRUE(platform::testing::runScript("0 pad0 pull\n0 pad0 plug analogue\n0 pad1 plug digital\n"));
    EXPECT_EQ(pads::state(0, 0), State::Disconnected) << "the new controller has to be set up again";
    EXPECT_EQ(pads::controllerId(0, 0), 0);
    EXPECT_EQ(read(), std::vector{0});
    EXPECT_EQ(pads::state(0, 0), State::Stable);

    EXPECT_EQ(pads::state(1, 0), State::Stable);
    EXPECT_EQ(pads::currentModeId(1, 0), 4);
    EXPECT_EQ(pads::modeCount(1, 0), 0);
    EXPECT_EQ(pads::actuatorCount(1, 0), 0);
    EXPECT_FALSE(pads::hasPressure(1, 0));
}

TEST_F(Pads, RequestsCanTakeTimeOrFail) {
    ASSERT_EQ(pads::state(0, 0), State::Stable);
    platform::testing::delayRequests(0, 2);
    EXPECT_TRUE(pads::setMainMode(0, 0, 0, true));
    EXPECT_EQ(pads::state(0, 0), State::Busy);
    EXPECT_FALSE(pads::enablePressure(0, 0));
    EXPECT_EQ(pads::requestState(0, 0), Request::Busy);
    EXPECT_EQ(pads::requestState(0, 0), Request::Busy);
    EXPECT_EQ(pads::currentModeOffset(0, 0), 1);
    EXPECT_EQ(pads::requestState(0, 0), Request::Complete);
    EXPECT_EQ(pads::currentModeOffset(0, 0), 0);

    platform::testing::failRequest(0);
    EXPECT_TRUE(pads::setMainMode(0, 0, 1, true));
    EXPECT_EQ(pads::requestState(0, 0), Request::Failed);
    EXPECT_EQ(pads::currentModeOffset(0, 0), 0);
    EXPECT_TRUE(pads::setMainMode(0, 0, 1, true));
    EXPECT_EQ(pads::currentModeOffset(0, 0), 1);
}

TEST(InputScript, BadLinesAreRefusedWithAllThatCameWithThem) {
    for (const char* line :
         {"pad0 press cross", "0", "0 pad2 pull", "0 pad0", "0 pad0 press", "0 pad0 press throttle",
          "0 pad0 hold cross", "0 pad0 pressure cross 256", "0 pad0 pressure cross", "0 pad0 stick lx 1x",
          "0 pad0 stick cross 1", "0 pad0 plug", "0 pad0 plug wheel", "0 pad0 pull now", "-1 pad0 pull",
          "1 pad0 press l1\n0 pad0 release l1"}) {
        EXPECT_FALSE(platform::testing::runScript("0 pad0 pull\n" + std::string(line))) << line;
    }
    alignas(64) u8 buffer[256];
    pads::openPort(0, 0, buffer);
    EXPECT_EQ(pads::state(0, 0), State::Stable) << "no pull was taken";
}

TEST(InputScript, LinesTakeEffectWhenTheirFieldBegins) {
    platform::testing::set(settings::Key::Clock, "stepped");
    const corvanta::ChildResult run = corvanta::runInChild([] {
        alignas(64) u8 buffer[256], data[32];
        pads::openPort(0, 0, buffer);
        EXPECT_TRUE(
            platform::testing::runScript("1 pad0 tap cross\n"
                                         "2 pad0 press square\n"
                                         "4 pad0 release square\n"
                                         "6 pad0 pull\n"
                                         "7 quit"));
        for (;; clock::waitVBlank()) {
            const bool isPlugged = pads::state(0, 0) == State::Stable && pads::read(0, 0, data) == 20;
            std::printf("%02X ", isPlugged ? data[3] : 0);
        }
    });
    EXPECT_EQ(run.output, "FF BF 3F 7F FF FF 00 ");
    EXPECT_EQ(run.status, 0);
}

TEST(InputScript, ABadFileEndsTheProgramAtTheStart) {
    const corvanta::TemporaryDirectory directory;
    directory.write("good.txt", "\n0 pad0 press cross\r\n0 quit\n");
    directory.write("bad.txt", "0 pad0 press cross\n\n5 pad0 press brake\n0 quit\n");
    const struct {
        std::string file, message;
        int status;
    } cases[] = {
        {"good.txt", "", 0},
        {"bad.txt", ", line 3 can't be read: '5 pad0 press brake'", 1},
        {"absent.txt", " can't be read", 1},
    };
    for (const auto& [file, message, status] : cases) {
        const std::string path = directory.path() + "/" + file;
        platform::testing::set(settings::Key::Script, path.c_str());
        const corvanta::ChildResult run = corvanta::runInChild([] {
            pads::init(0);
            std::printf("started");
        });
        EXPECT_EQ(run.output, message.empty() ? "" : "Script: " + path + message + "\n");
        EXPECT_EQ(run.status, status) << file;
    }
}
