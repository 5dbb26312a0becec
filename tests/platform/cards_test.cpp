#include "platform/cards.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "platform/testing.h"
#include "tests/platform/child_process.h"
#include "tests/support/sample_card.h"

namespace platform::cards {
namespace {

namespace card = corvanta::sample_card;

i32 answerTo(bool accepted) {
    i32 result = INT32_MIN;
    if (accepted)
        sync(Wait::Block, &result);
    return result;
}

// Returns the result of the close.
i32 writeCardFile(const char* name, const std::string& text, i32 mode = forCreating) {
    const i32 file = answerTo(open(0, 0, name, mode));
    if (file < 0)
        return file;
    answerTo(write(file, text.data(), i32(text.size())));
    return answerTo(close(file));
}

TEST(Cards, TellsOfEachExchangeOnce) {
    const auto ask = [] { return answerTo(info(0, 0, nullptr, nullptr, nullptr)); };
    EXPECT_EQ(ask(), anotherCard);
    EXPECT_EQ(ask(), sameCard);
    card::Act("pull");
    EXPECT_EQ(ask(), noCard);
    card::Act("insert");
    card::Act("unformat");
    EXPECT_EQ(ask(), notFormatted);
    EXPECT_EQ(writeCardFile("a", "x"), notFormatted);
    EXPECT_EQ(answerTo(format(0, 0)), 0);
    EXPECT_EQ(writeCardFile("a", "x"), 0);
    EXPECT_EQ(answerTo(info(1, 0, nullptr, nullptr, nullptr)), noCard);

    ASSERT_TRUE(info(0, 0, nullptr, nullptr, nullptr));
    EXPECT_FALSE(format(0, 0)) << "one request at a time";
}

TEST(Cards, CountsFilesAndEntriesInClusters) {
    const auto room = [] {
        i32 clusters = 0;
        answerTo(info(0, 0, nullptr, &clusters, nullptr));
        return clusters;
    };
    EXPECT_EQ(room(), 7999);
    EXPECT_EQ(answerTo(freeEntries(0, 0, "/")), 0);
    answerTo(makeDirectory(0, 0, "save"));
    EXPECT_EQ(answerTo(freeEntries(0, 0, "/")), 1);
    writeCardFile("save/data", std::string(1025, 'x'));
    EXPECT_EQ(room(), 8000 - 2 - 2 - 2);
}

TEST(Cards, AFileKeepsItsContentsWhenTheNewOnesDoNotFit) {
    ASSERT_EQ(writeCardFile("a", std::string(3000, 'o')), 0);
    card::Act("fill 0");
    EXPECT_EQ(writeCardFile("a", std::string(3073, 'n')), full);
    EXPECT_EQ(card::Read(), (card::Files{{"a", std::string(3000, 'o')}}));
    EXPECT_EQ(writeCardFile("a", std::string(3072, 'n')), 0) << "a file that is rewritten counts once";
}

TEST(Cards, AJobsFilesAppearTogetherOrNotAtAll) {
    writeCardFile("a", "old");
    for (const bool keep : {false, true}) {
        beginJob(0);
        writeCardFile("a", "new text");
        writeCardFile("a", "N", forUpdate);
        writeCardFile("b", "more");
        EXPECT_EQ(card::Read().at("a"), "old");
        EXPECT_EQ(endJob(0, keep), keep);
        EXPECT_EQ(card::Read(),
                  (keep ? card::Files{{"a", "New text"}, {"b", "more"}} : card::Files{{"a", "old"}}));
    }

    beginJob(0);
    writeCardFile("a", "lost");
    card::Act("pull");
    card::Act("insert");
    writeCardFile("b", "lost");
    EXPECT_FALSE(endJob(0, true));
    EXPECT_EQ(card::Read(), (card::Files{{"a", "New text"}, {"b", "more"}}));
}

TEST(Cards, WhatAKilledProgramHadStagedIsDeleted) {
    card::Write({{"save/", ""}, {"save/data", "old"}, {"save/.new.data", "half"}});
    answerTo(info(0, 0, nullptr, nullptr, nullptr));
    EXPECT_EQ(card::Read(), (card::Files{{"save/", ""}, {"save/data", "old"}}));
}

TEST(Cards, TheProgramEndsAfterAJobThatIsUnderWay) {
    corvanta::runInChild([] {
        beginJob(0);
        writeCardFile("a", "new");
        std::thread([] {
            usleep(50'000);
            endJob(0, true);
        }).detach();
    });
    EXPECT_EQ(card::Read(), (card::Files{{"a", "new"}}));
}

TEST(Cards, AJobWaitsForThatOfAnotherProgram) {
    card::Write({{"save/", ""}, {"save/data", "old"}, {"save/.new.data", "half"}});
    const int other = ::open(card::Directory().c_str(), O_RDONLY | O_DIRECTORY);
    const auto lock = [&](int operation) { return flock(other, operation | LOCK_NB) == 0; };
    ASSERT_TRUE(lock(LOCK_EX));
    answerTo(info(0, 0, nullptr, nullptr, nullptr));
    EXPECT_TRUE(card::Read().contains("save/.new.data")) << "the other program is writing it";

    std::atomic<bool> isFree = false;
    std::thread program([&] {
        usleep(20000);
        isFree = true;
        lock(LOCK_UN);
    });
    EXPECT_TRUE(beginJob(0));
    EXPECT_TRUE(isFree);
    program.join();
    EXPECT_FALSE(lock(LOCK_EX));
    endJob(0, true);
    EXPECT_TRUE(lock(LOCK_EX));
    ::close(other);
}

TEST(Cards, NoNameLeadsOutOfTheCard) {
    namespace fs = std::filesystem;
    const fs::path outside = card::Directory().parent_path() / "outside";
    card::Write({});
    fs::create_directories(outside);
    fs::create_directory_symlink(outside, card::Directory() / "door");
    fs::create_symlink(outside / "file", card::Directory() / "link");

    for (const char* name : {"door/file", "link", "a\\b", ".unformatted", "a//b", "/", "", "a\nb",
                             "thirty-two-characters-are-2-many"})
        EXPECT_EQ(writeCardFile(name, "x"), refused) << name;
    EXPECT_EQ(answerTo(changeDirectory(0, 0, "door")), refused);
    EXPECT_EQ(writeCardFile("../outside/file", "x"), notFound);
    EXPECT_TRUE(fs::is_empty(outside));
    Entry entries[4];
    EXPECT_EQ(answerTo(list(0, 0, "*", 0, 4, entries)), 0);
}

}  // namespace
}  // namespace platform::cards
