#include <gtest/gtest.h>
#include <png.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "platform/display.h"
#include "platform/gfx/gs_memory.h"
#include "platform/kernel.h"
#include "tests/platform/child_process.h"
#include "tests/support/temporary_directory.h"

namespace platform {
namespace {

using corvanta::ChildResult;
using corvanta::runInChild;

// More pictures than wait in memory, each in a colour of its own.
void presentPictures() {
    u32* const pixels = reinterpret_cast<u32*>(gs::memory());
    for (u32 number = 1; number <= 60; number++) {
        std::fill_n(pixels, 512 * 512, 0x8030FF00 + number);
        display::show(display::defaultReadout(512, 512, gs::CT32));
    }
}

// The picture's pixels as R, G, B bytes; empty when there is no such picture.
std::vector<u8> readPng(const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, path.c_str()))
        return {};
    EXPECT_EQ(image.format, u32(PNG_FORMAT_RGB));
    std::vector<u8> pixels(PNG_IMAGE_SIZE(image));
    png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    return pixels;
}

TEST(Recorder, WritesEveryPictureThatItIsAskedFor) {
    const corvanta::TemporaryDirectory home;
    const std::string directory = home.path() + "/frames";
    setenv("CORVANTA_FRAMES", directory.c_str(), 1);
    setenv("CORVANTA_FRAMES_EVERY", "4", 1);
    EXPECT_EQ(runInChild(presentPictures).status, 0);
    for (u32 number = 1; number <= 61; number++) {
        char name[20];
        std::snprintf(name, sizeof name, "/%06u.png", number);
        const std::vector<u8> pixels = readPng(directory + name);
        ASSERT_EQ(pixels.size(), number % 4 == 0 && number <= 60 ? 512u * 512 * 3 : 0) << number;
        for (size_t i = 0; i < pixels.size(); i += 3)
            ASSERT_TRUE(pixels[i] == number && pixels[i + 1] == 0xFF && pixels[i + 2] == 0x30) << number;
    }
}

TEST(Recorder, LeavesWholePicturesWhenTheProgramEndsAmidThem) {
    const corvanta::TemporaryDirectory home;
    const std::string directory = home.path() + "/frames";
    setenv("CORVANTA_FRAMES", directory.c_str(), 1);
    unsetenv("CORVANTA_FRAMES_EVERY");
    EXPECT_EQ(runInChild([] {
                  static kernel::Semaphore recording(0, 1);
                  const auto presentForEver = [](void*) {
                      for (;; recording.signal())
                          presentPictures();
                  };
                  kernel::start({presentForEver, nullptr, 13, "game"});
                  recording.wait();
              }).status,
              0);
    u32 count = 0;
    for (const auto& file : std::filesystem::directory_iterator(directory)) {
        EXPECT_FALSE(readPng(file.path()).empty()) << file.path();
        count++;
    }
    EXPECT_GT(count, 0u);
}

TEST(Recorder, SaysOnceWhenAPictureCantBeWrittenAndTheProgramGoesOn) {
    const corvanta::TemporaryDirectory home;
    home.write("file", "");
    setenv("CORVANTA_FRAMES", (home.path() + "/file").c_str(), 1);
    unsetenv("CORVANTA_FRAMES_EVERY");
    const ChildResult result = runInChild(presentPictures);
    EXPECT_EQ(result.status, 0);
    EXPECT_EQ(result.output, "Frames: can't write " + home.path() + "/file/000001.png: Not a directory\n");
}

}  // namespace
}  // namespace platform
