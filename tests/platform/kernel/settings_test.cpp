#include "platform/settings.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/system.h"
#include "platform/testing.h"
#include "tests/support/console.h"
#include "tests/support/temporary_directory.h"

using namespace platform;
using settings::Key;

namespace {

// Settings from a file and an environment of the test's own.
class Settings : public ::testing::Test {
protected:
    void TearDown() override {
        for (const auto& name : variables)
            unsetenv(name.c_str());
        setenv("XDG_CONFIG_HOME", before.c_str(), 1);
        platform::testing::readSettings();
    }

    void variable(const char* name, const char* value) {
        setenv(name, value, 1);
        variables.push_back(name);
    }

    std::string messagesOf(const char* file) {
        home.write("corvanta/platform.conf", file);
        setenv("XDG_CONFIG_HOME", home.path().c_str(), 1);
        return corvanta::printed(platform::testing::readSettings);
    }

private:
    const corvanta::TemporaryDirectory home;
    const std::string before = std::getenv("XDG_CONFIG_HOME");
    std::vector<std::string> variables;
};

}  // namespace

TEST_F(Settings, TheEnvironmentWinsOverTheFile) {
    variable("CORVANTA_LANGUAGE", "4");
    variable("CORVANTA_KEY_CROSS", "P");
    EXPECT_EQ(messagesOf("# my console\n"
                         "language = 2\n"
                         "  frames.every=5   # each fifth\n"
                         "region = japan\n"
                         "launcher = 1,2,3,60,65535"),
              "");
    EXPECT_EQ(system::language(), 4);
    EXPECT_STREQ(settings::text(Key::KeyCross), "P");
    EXPECT_EQ(settings::number(Key::FramesEvery), 5);
    EXPECT_NE(std::string(system::bootPath()).find("PLMQ"), std::string::npos);
    EXPECT_EQ(system::launcherArguments().aspect, 2);
    EXPECT_EQ(system::launcherArguments().playMode, 3);
    EXPECT_EQ(system::launcherArguments().gameplayTimeout, 65535);
    EXPECT_STREQ(settings::text(Key::Wheel), "auto");
}

TEST_F(Settings, WhatCannotBeReadIsReportedAndTheDefaultHolds) {
    const struct {
        const char* line;
        const char* message;
    } cases[] = {
        {"colour = red", "there is no 'colour'"},
        {"clock = fast", "clock can't be 'fast'"},
        {"clock", "clock can't be ''"},
        {"clock = real|stepped", "clock can't be 'real|stepped'"},
        {"language = 8", "language can't be '8'"},
        {"language = 2nd", "language can't be '2nd'"},
        {"language =", "language can't be ''"},
        {"language = 99999999999999999999", "language can't be '99999999999999999999'"},
        {"frames.every = 0", "frames.every can't be '0'"},
        {"launcher = 1,2,3", "launcher can't be '1,2,3'"},
        {"launcher = 1,2,3,4,65536", "launcher can't be '1,2,3,4,65536'"},
        {"port = 65536", "port can't be '65536'"},
        {"server = 192.0.2", "server can't be '192.0.2'"},
        {"server = two words", "server can't be 'two words'"},
        {"listen = everywhere", "listen can't be 'everywhere'"},
        {"logon.password: swordfish", "there is no 'logon.password:'"},
    };
    for (const auto& row : cases) {
        const std::string messages = messagesOf(row.line);
        EXPECT_NE(messages.find(row.message), std::string::npos) << row.line << ": " << messages;
        EXPECT_EQ(std::count(messages.begin(), messages.end(), '\n'), 1) << messages;
        EXPECT_EQ(system::language(), 1);
        EXPECT_EQ(settings::number(Key::Port), 7001);
        EXPECT_STREQ(settings::text(Key::Listen), "127.0.0.1");
        EXPECT_STREQ(settings::text(Key::Clock), "real");
        EXPECT_EQ(settings::number(Key::FramesEvery), 1);
        EXPECT_EQ(system::launcherArguments().language, 0);
    }
    variable("CORVANTA_FRAMES_EVRY", "2");
    EXPECT_NE(messagesOf("").find("there is no 'CORVANTA_FRAMES_EVRY'"), std::string::npos);
}

TEST_F(Settings, TheConsoleSpeaksTheLanguageOfTheMachineUnlessASettingNamesOne) {
    constexpr i32 japanese = 0, english = 1, french = 2, german = 4, portuguese = 7;
    const struct {
        const char *all, *messages, *language;
        i32 spoken;
    } cases[] = {
        {"", "", "fr_FR.UTF-8", french},
        {"", "", "fr", french},
        {"", "", "fr_BE@euro", french},
        {"", "de_AT.UTF-8", "fr_FR.UTF-8", german},
        {"pt_BR", "de_AT.UTF-8", "fr_FR.UTF-8", portuguese},
        {"C.UTF-8", "", "fr_FR.UTF-8", english},
        {"", "", "ja_JP.eucJP", japanese},
        {"", "", "fur_IT.UTF-8", english},  // Friulian, which the console doesn't know
        {"", "", "POSIX", english},
        {"", "", "", english},
    };
    for (const auto& machine : cases) {
        SCOPED_TRACE(::testing::Message()
                     << machine.all << ' ' << machine.messages << ' ' << machine.language);
        variable("LC_ALL", machine.all);
        variable("LC_MESSAGES", machine.messages);
        variable("LANG", machine.language);
        messagesOf("");
        EXPECT_EQ(system::language(), machine.spoken);
        messagesOf("language = 3");
        EXPECT_EQ(system::language(), 3);
    }
}

TEST_F(Settings, APasswordThatACommentCutsIsReportedButNotShown) {
    const std::string messages = messagesOf("server.password = sword#fish");
    EXPECT_NE(messages.find("server.password ends at the '#'"), std::string::npos) << messages;
    EXPECT_EQ(messages.find("fish"), std::string::npos);
    EXPECT_STREQ(settings::text(Key::ServerPassword), "sword");
}

TEST_F(Settings, TheDataLiesInTheUsersDirectories) {
    variable("HOME", "/home/anna");
    for (const auto& [desktop, data] :
         {std::pair{"", "/home/anna/.local/share/corvanta"}, {"/elsewhere", "/elsewhere/corvanta"}}) {
        variable("XDG_DATA_HOME", desktop);
        platform::testing::readSettings();
        EXPECT_STREQ(settings::text(Key::Data), data);
    }
}

TEST_F(Settings, ASteppedRunNeedsNoWindowAndNoSoundDevice) {
    messagesOf("clock = stepped\nvideo = window");
    EXPECT_STREQ(settings::text(Key::Video), "none");
    EXPECT_STREQ(settings::text(Key::Audio), "none");
}
