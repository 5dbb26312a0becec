// Both kinds of film, made for the test and played as scripts play them.

#include <random>

#include "core/memory/memory.h"
#include "core/streams/memory_streams.h"
#include "core/thread.h"
#include "core/time.h"
#include "frontend/graph/frontend_lua.h"
#include "game/j4_frontend.h"
#include "platform/clock.h"
#include "platform/movie.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/renderer.h"
#include "render/textures/vram_manager.h"
#include "sample/gen/movie/film_writer.h"
#include "tests/support/console.h"
#include "tests/support/lua_script.h"
#include "tests/support/menu_frames.h"
#include "tests/support/sample_game.h"
#include "tests/support/sound_recording.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

using platform::clock::Standard;
using samplegen::Footage, samplegen::tiledFilmFile;

u32 colourOfBlock(int column, int row, int picture = 0) {
    return u32(40 + column * 9) | u32(40 + row * 10) << 8 | u32(50 + picture * 30) << 16;
}

Footage colouredBlocks(int width, int height, int pictures) {
    return {width, height, pictures, [=](int number) {
                samplegen::Picture picture(width, height);
                for (int i = 0; i < width * height; i++) {
                    const u32 colour = colourOfBlock(i % width / 16, i / width / 16, number);
                    picture.pixels[i] = {f32(colour & 255) / 255, f32(colour >> 8 & 255) / 255,
                                         f32(colour >> 16) / 255};
                }
                return picture;
            }};
}

// Dark and silent for a second, but for one picture.
Footage flashAndClick() {
    constexpr int flash = 10, samplesOfPicture = 2 * 48000 / 25;
    Footage film{32, 32, 25, [](int number) {
                     return samplegen::Picture(
                         32, 32, number == flash ? samplegen::Colour{1, 1, 1} : samplegen::Colour{});
                 }};
    film.samples.resize(25 * samplesOfPicture);
    std::fill_n(film.samples.begin() + flash * samplesOfPicture, 200, 16384);
    return film;
}

int colourDistance(u32 a, u32 b) {
    int most = 0;
    for (const int shift : {0, 8, 16})
        most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return most;
}

struct GameWithPictures {
    GameWithPictures() { sample_game::Start(sample_game::Video::Pictures); }
};

class FilmsTest : GameWithPictures, public LuaTest {
protected:
    FilmsTest() { openRegisteredLuaLibraries(script.L); }
    ~FilmsTest() override {
        script("if film then film:close() end");
        platform::clock::setStandard(Standard::Pal);
        EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u);
    }

    // Opens a film as the global "film", an object of the class `kind`.
    void open(const std::string& kind, std::string bytes) {
        script("if film then film:close() end");
        file = std::move(bytes);
        source.emplace("test.film", file.data(), int(file.size()), "films");
        EXPECT_EQ(script("film = " + kind + "('test.film')"), "");
    }

    // Returns what the script returns.
    std::string frame(const std::string& text = "film:draw()") {
        FEView::get()->beginFrame(true);
        const std::string answer = script(text);
        drawnBlock = Display::DrawTarget().colour->start / gs::blockBytes;
        J4Frontend::self()->endFrame();
        return answer;
    }

    u32 pixel(int x, int y) const {
        return platform::testing::framePixels(drawnBlock, 512 / 64, gs::CT32, {u32(x), u32(y), 1, 1})[0] &
               0xFFFFFF;
    }

    void expectBlocks(int left, int top, int columns, int rows, int picture) const {
        for (int i = 0; i < columns * rows; i++)
            ASSERT_LE(colourDistance(pixel(left + i % columns * 16 + 8, top + i / columns * 16 + 8),
                                     colourOfBlock(i % columns, i / columns, picture)),
                      5)
                << "macroblock " << i;
        EXPECT_EQ(pixel(left - 1, top), 0u);
        EXPECT_EQ(pixel(left + 16 * columns, top + 16 * rows - 1), 0u);
    }

    // The moments, in seconds, at which flashes are presented and clicks begin.
    struct Moments {
        std::vector<f64> flashes, clicks;
        f32 peak;
    };
    Moments watch(
        int fields, const std::function<void(int field)>& before = [](int) {}) {
        Moments found;
        Renderer::WaitVBlank();
        platform::testing::soundHeard();
        const f64 start = Seconds();
        for (int field = 0, wasLit = false; field < fields; field++) {
            before(field);
            frame();
            const bool isLit = (platform::testing::frame().at(256, 256) & 255) > 128;
            if (!std::exchange(wasLit, isLit) && isLit)
                found.flashes.push_back(Seconds() - start);
        }
        const Recording heard(platform::testing::soundHeard());
        for (size_t i = 2; i < heard.samples.size(); i += 2)
            if (heard.samples[i] > 0.05f && heard.samples[i - 2] <= 0.05f)
                found.clicks.push_back(f64(i / 2) / Recording::rate);
        found.peak = heard.peak();
        return found;
    }

    static void expectInStep(const Moments& found, size_t count) {
        ASSERT_EQ(found.flashes.size(), count);
        ASSERT_EQ(found.clicks.size(), count);
        for (size_t i = 0; i < count; i++)
            EXPECT_NEAR(found.flashes[i], found.clicks[i], 0.08) << i;
    }

    std::string file;
    std::optional<InputMemSource> source;
    u32 drawnBlock = 0;
};

TEST_F(FilmsTest, AStreamsMacroblocksComeOutInTheirPlaces) {
    open("moviestream", programStreamFile(colouredBlocks(320, 272, 2)));
    EXPECT_EQ(frame(), "false");
    expectBlocks(96, 120, 20, 17, 0);
    EXPECT_EQ(frame(), "false");
    EXPECT_EQ(frame("local ended = film:draw() film:close() return ended"), "true");
    expectBlocks(96, 120, 20, 17, 1);
}

TEST_F(FilmsTest, FourTilesComeOutInTheirPlacesAndTakeTheFirstColour) {
    open("movie", tiledFilmFile(colouredBlocks(320, 272, 3)));
    script(
        "film:rectangle(rectangle(40, 100, 320, 272)) film:colour(colour(128, 128, 128, 128)) "
        "film:colourtr(colour())");
    EXPECT_EQ(frame(), "true");
    expectBlocks(40, 140, 20, 17, 0);
    EXPECT_LE(colourDistance(pixel(40 + 319, 140 + 271), colourOfBlock(19, 16)), 5);
    frame("film:frame(99) film:draw() film:close()");
    expectBlocks(40, 140, 20, 17, 2);
}

TEST_F(FilmsTest, OneFrameShowsThreePicturesOfATiledFilmWithoutStrayTexels) {
    open("movie", tiledFilmFile(colouredBlocks(48, 16, 3)));
    frame(R"(film:colour(colour(128, 128, 128, 128))
             for i = 0, 2 do film:frame(i) film:rectangle(rectangle(0, 448 - 64 * i, 192, 64)) film:draw() end)");
    for (int i = 0; i < 3; i++) {
        EXPECT_LE(colourDistance(pixel(0, 64 * i), colourOfBlock(0, 0, i)), 5) << i;
        EXPECT_LE(colourDistance(pixel(191, 64 * i + 63), colourOfBlock(2, 0, i)), 5) << i;
    }
}

TEST_F(FilmsTest, ATiledFilmAdvancesAtEverySecondStepAndLoops) {
    open("movie", tiledFilmFile(colouredBlocks(16, 16, 3)));
    expect(
        {{"local s = '' for i = 1, 8 do s = s .. (film:step() and '!' or '') .. film:frame() end return s",
          "1122!0!011"},
         {"film:frame(-4) return film:frame(), film:nframes()", "0 3"},
         {"film:frame(2.9) film:step() film:step() return film:frame()", "0"},
         {"film:volume(1.5) local s = moviestream() s:volume(1.5) return film:volume(), s:volume()", "1 1.5"},
         {"local m = movie() return m:draw(), m:step(), m:frame(), m:nframes(), moviestream():draw()",
          "false false 0 0 true"}});
}

TEST_F(FilmsTest, ATiledFilmSoundsItsRecords) {
    open("movie", tiledFilmFile(flashAndClick()));
    script("film:volume(0.5)");
    const Moments found = watch(40, [&](int) { script("film:step()"); });
    expectInStep(found, 1);
    EXPECT_NEAR(found.peak, 0.25, 0.03);
}

TEST_F(FilmsTest, FlashAndClickStayTogetherAtBothRatesAndAfterALoop) {
    for (const auto& [standard, fields] : {std::pair(Standard::Pal, 130), std::pair(Standard::Ntsc, 156)}) {
        platform::clock::setStandard(standard);
        open("moviestream", programStreamFile(flashAndClick()));
        script("film:loop(true)");
        const Moments found = watch(fields);
        expectInStep(found, 3);
        EXPECT_NEAR(found.flashes.back(), 2.4, 0.06);
        EXPECT_NEAR(found.peak, 0.5, 0.05);
    }
}

TEST_F(FilmsTest, APauseAndAHoldUpDelayPictureAndSoundAlike) {
    open("moviestream", programStreamFile(flashAndClick()));
    script("film:volume(0.5)");
    const Moments paused = watch(
        70, [&](int field) { script(field >= 14 && field < 44 ? "film:pause(true)" : "film:pause(false)"); });
    expectInStep(paused, 1);
    EXPECT_NEAR(paused.flashes[0], 1.04, 0.05);
    EXPECT_NEAR(paused.peak, 0.25, 0.03);

    open("moviestream", programStreamFile(flashAndClick()));
    expectInStep(watch(30, [](int field) { Thread::Sleep(field == 3 ? 1000 : 0); }), 1);
}

TEST_F(FilmsTest, TheFadeColourLiesOverTheWholeScreenAndUnderWhatFollows) {
    open("moviestream", programStreamFile(colouredBlocks(32, 32, 4)));
    frame(R"(film:fadecolour(colour(200, 0, 0, 64)) film:draw()
             local s = sprite() s:rectangle(rectangle(256, 0, 256, 512)) s:colour(colour(0, 0, 255, 128)) s:draw())");
    EXPECT_EQ(pixel(0, 0), 100u);
    EXPECT_LE(colourDistance(pixel(248, 248), 0x191478), 3);
    EXPECT_EQ(pixel(264, 248), 0xFF0000u);
}

TEST_F(FilmsTest, AFilmBeyondUseSaysWhyOnceAndHasEnded) {
    const std::string tiled = tiledFilmFile(colouredBlocks(32, 32, 2));
    const struct {
        const char* kind;
        std::string bytes;
        const char* reason;
    } cases[] = {
        {"moviestream", programStreamFile(colouredBlocks(528, 16, 2)), "it is larger than the screen"},
        {"moviestream", programStreamFile(colouredBlocks(528, 528, 1)), "it is larger than the screen"},
        {"moviestream", std::string(70'000, 'x'), "it is no program stream"},
        {"moviestream", "", "its pictures can't be decoded"},
        {"movie", tiled.substr(0, tiled.size() - 1), "it is cut short"},
        {"movie", std::string(tiled).replace(4, 1, "\x21"), "its sides are no multiples of 16 up to 1024"},
        {"movie", std::string(tiled).replace(16, 4, 4, '\0'), "it has no records"},
        {"movie", std::string(tiled).replace(67, 1, "\x7F"), "its first picture can't be decoded"},
    };
    for (const auto& [kind, bytes, reason] : cases) {
        Console console;
        open(kind, bytes);
        frame();
        EXPECT_EQ(frame(), kind == std::string("movie") ? "false" : "true") << reason;
        EXPECT_EQ(pixel(256, 256), 0u) << reason;
        EXPECT_EQ(console.text(), std::string("The film test.film can't be played: ") + reason + '\n');
    }
}

TEST_F(FilmsTest, DamagedFilmsEndOrPlayOn) {
    Footage footage = colouredBlocks(48, 32, 6);
    footage.sampleRate = 8000;
    footage.samples.resize(6 * 640);
    const std::string whole[] = {programStreamFile(footage), tiledFilmFile(footage)};
    sample_game::SetVideo(sample_game::Video::Blind);
    std::mt19937 chance(26);
    const Console console;
    for (int round = 0; round < 200; round++) {
        const bool isStream = round % 2 == 0;
        std::string bytes = whole[round % 2];
        if (round % 10 < 2)
            bytes.resize(1 + chance() % bytes.size());
        for (int i = 0; i < round / 2; i++)
            bytes[chance() % (i % 16 == 15 ? std::min<size_t>(bytes.size(), 100) : bytes.size())] =
                char(chance());
        open(isStream ? "moviestream" : "movie", bytes);
        int fields = 0;
        while (fields < (isStream ? 100 : 14) &&
               frame(isStream ? "film:draw()" : "film:step() film:draw()") != "true")
            fields++;
        EXPECT_LT(fields, 100) << round;
    }
}

TEST_F(FilmsTest, AHundredFilmsLeaveNothingBehind) {
    const auto playBoth = [&] {
        frame("a, b = moviestream('Movies/intro.pss'), movie('Movies/tile.ipu') a:draw() b:draw()");
        frame("a, b = nil collectgarbage()");
    };
    sample_game::SetVideo(sample_game::Video::Blind);
    playBoth();
    const int used = Memory::GetUsedBytes();
    const u32 soundObjects = platform::testing::soundObjects();
    for (int i = 0; i < 50; i++)
        playBoth();
    EXPECT_EQ(Memory::GetUsedBytes(), used);
    EXPECT_EQ(platform::testing::soundObjects(), soundObjects);
}

TEST_F(FilmsTest, TheTitlePlaysTheIntroOnceAndStartEndsIt) {
    using namespace sample_game;
    const auto corner = [] { return platform::testing::frame().at(500, 20) & 0xFFFFFF; };
    const auto levelOver = [](int frames) {
        platform::testing::soundHeard();
        MenuFrames(frames);
        return Recording(platform::testing::soundHeard()).level();
    };
    script("globalDataStore.addString('has seen intro', '')");
    OpenMenus("title");
    EXPECT_GT(levelOver(60), -40);
    EXPECT_EQ(corner(), 0u);
    EXPECT_NE(platform::testing::frame().at(256, 256) & 0xFFFFFF, 0u);
    platform::testing::soundCommands();
    Press("start");
    EXPECT_NE(platform::testing::soundCommands().find("DeleteStreamVoice"), std::string::npos);
    EXPECT_NE(corner(), 0u);
    CloseMenus();

    OpenMenus("title");
    EXPECT_GT(levelOver(20), -40);  // the music
    EXPECT_NE(corner(), 0u);
    CloseMenus();
}

TEST(ProgramStreams, GiveTheSamePacketsHoweverTheyAreCutAndRefused) {
    const std::string file = "junk" + programStreamFile(flashAndClick());
    const auto packetsOf = [&](u32 pieceBytes, bool refuses) {
        std::vector<std::string> packets;
        platform::movie::StreamDecoder decoder;
        bool accepts = true;
        decoder.onVideo = decoder.onAudio = [&](const u8* data, u32 bytes) {
            accepts = !refuses || !accepts;
            if (accepts)
                packets.emplace_back(data, data + bytes);
            return accepts;
        };
        for (u32 at = 0; at < file.size();)
            at += decoder.demultiplex(reinterpret_cast<const u8*>(&file[at]),
                                      std::min(pieceBytes, u32(file.size()) - at));
        return packets;
    };
    const std::vector<std::string> packets = packetsOf(1 << 30, false);
    EXPECT_EQ(packets.size(), 25u * 5);
    for (const u32 pieceBytes : {1, 7, 3000})
        EXPECT_TRUE(packetsOf(pieceBytes, true) == packets) << pieceBytes;
}

TEST(IntraPictures, KeepFineDetailInBothDepths) {
    const auto grey = [](int i) { return (i * i % 251) * 0.8f / 255 + 0.1f; };
    const std::string file = tiledFilmFile({16, 16, 1, [&](int) {
                                                samplegen::Picture picture(16, 16);
                                                for (int i = 0; i < 256; i++)
                                                    picture.pixels[i] = {grey(i), grey(i), grey(i)};
                                                return picture;
                                            }});
    const auto* const record = reinterpret_cast<const u8*>(&file[64]);
    const u32 bytes = record[0] | record[1] << 8;
    u32 wide[256];
    u16 narrow[256];
    ASSERT_TRUE(
        platform::movie::decodeIntraPicture(record + 64, bytes, 16, 16, false, reinterpret_cast<u8*>(wide)));
    ASSERT_TRUE(
        platform::movie::decodeIntraPicture(record + 64, bytes, 16, 16, true, reinterpret_cast<u8*>(narrow)));
    for (int i = 0; i < 256; i++) {
        ASSERT_NEAR(wide[i] & 255, grey(i) * 255, 7) << i;
        ASSERT_EQ(wide[i] >> 24, 128u);
        ASSERT_EQ(narrow[i], 0x8000 + (wide[i] >> 3 & 31) * 0x421);
    }
}

}  // namespace
}  // namespace corvanta
