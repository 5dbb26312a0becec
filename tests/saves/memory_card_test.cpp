#include "saves/card/memory_card.h"

#include <gtest/gtest.h>

#include "saves/card/card_streams.h"
#include "saves/card/icon_sys.h"
#include "tests/support/sample_card.h"
#include "tests/support/sample_game.h"

namespace corvanta {
namespace {

using SlotState = CardSlot::State;

struct MemoryCardDevice : testing::Test {
    static void SetUpTestSuite() {
        sample_game::Start();
        awaitCard(true);  // what the game's own device has asked
    }

    SlotState settle() {
        for (int poll = 0; poll < 20 || card.getSlotState(0) == SlotState::Busy; ++poll)
            card.Poll();
        return card.getSlotState(0);
    }

    MemoryCard card;
};

TEST_F(MemoryCardDevice, FollowsTheCardThroughItsStates) {
    EXPECT_EQ(settle(), SlotState::Ready);
    EXPECT_EQ(card.getSlotState(1), SlotState::Absent);
    EXPECT_EQ(card.getSlotState(5), SlotState::Absent);
    sample_card::Act("pull");
    EXPECT_EQ(settle(), SlotState::Absent);
    EXPECT_EQ(card.getFreeClusters(0), 0);
    sample_card::Act("insert");
    sample_card::Act("unformat");
    EXPECT_EQ(settle(), SlotState::Unformatted);

    card.queueMakeDirectory(0, "save");
    EXPECT_EQ(card.lastResult(), MemoryCard::Result::Failed);
    card.queueFormat(0);
    EXPECT_EQ(card.lastResult(), MemoryCard::Result::InProgress);
    EXPECT_EQ(settle(), SlotState::Ready);
    EXPECT_EQ(card.lastResult(), MemoryCard::Result::Succeeded);
}

TEST_F(MemoryCardDevice, ListsALongDirectoryPageByPage) {
    sample_card::Files files{{"a file", "x"}};
    for (int number = 10; number < 50; ++number)
        files["save" + std::to_string(number) + '/'];
    sample_card::Write(files);
    settle();
    Strings directories, names;
    card.queueListDirectories(0, &directories);
    settle();
    card.queueListFiles(0, &names);
    settle();
    ASSERT_EQ(directories.size(), 40);
    EXPECT_STREQ(directories[39].text, "save49");
    EXPECT_STREQ(names.join(',').text, "a file");
}

TEST_F(MemoryCardDevice, StreamsThatFailGiveTheirHandlesBack) {
    sample_card::Write({{"save/", ""}, {"save/data", "abc"}});
    const MemoryCard::Source source(card, 0, "save/", "mc");
    for (int round = 0; round < 20; ++round) {
        const std::unique_ptr<Input> file = Input::open("mc:data");
        ASSERT_TRUE(file);
        char text[8] = {};
        EXPECT_EQ(file->read(text, 7), 3);
        EXPECT_NE(file->status(), 0);
        EXPECT_STREQ(file->describe().text, "MCInput: save/data on [0/0]");
    }
}

TEST(IconSysFile, HoldsItsTitleInFullWidthCharacters) {
    const IconSys small("A b~7", 2, "icon1.ico", 0);
    EXPECT_STREQ(reinterpret_cast<const char*>(small.title), "\x82\x60\x81\x40\x82\x82\x81\x50\x82\x56");
    const IconSys cut(std::string(40, 'A').c_str(), 2, "icon1.ico", 0);
    EXPECT_EQ(StringRef::strlen(reinterpret_cast<const char*>(cut.title)), 66);
}

}  // namespace
}  // namespace corvanta
