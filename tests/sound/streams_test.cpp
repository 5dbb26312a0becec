#include "core/streams/memory_streams.h"
#include "sound/ogg_stream_player.h"
#include "tests/sound/sound_test.h"
#include "tests/support/sample_disc.h"

#include <algorithm>

namespace corvanta {
namespace {

struct HeardStream {
    HeardStream(int channels, int rate) : stream(channels, rate, 1, -1) {
        output.attach(stream);
        output.setPlaying(true);
    }

    IOPStreamVoice output;
    IOPAudioStream stream;
};

class Streams : public SoundTest {
protected:
    static constexpr int blockFrames = IOPAudioStream::blockBytes / 4;
    static constexpr f32 blockSeconds = blockFrames / Recording::rate;

    // Each frame has its number on the left and its negative on the right.
    void writeCounting(IOPAudioStream& stream, int frames) {
        std::vector<i16> samples;
        for (int i = 0; i < frames; i++, counted++)
            samples.insert(samples.end(), {i16(counted), i16(-counted)});
        stream.write(samples.data(), frames * 4);
    }
    // Whether the recording counts up from `first`, once the first block has faded in.
    static bool countsFrom(const Recording& heard, int first) {
        for (size_t frame = 256; frame < heard.samples.size() / 2; frame++)
            if (heard.samples[2 * frame] * 32768 != f32(first + int(frame) - 1) ||
                heard.samples[2 * frame + 1] != -heard.samples[2 * frame])
                return false;
        return true;
    }

    int counted = 0;
};

TEST_F(Streams, PlayWithoutAGapWaitWhenStarvedAndStartAnewAfterAStop) {
    HeardStream heard(2, 48000);
    IOPAudioStream& stream = heard.stream;
    writeCounting(stream, 1500);
    writeCounting(stream, 3 * blockFrames - 1500);
    stream.play();
    Recording played;
    for (int block = 0; block < 7; block++) {
        played += hear(blockSeconds);
        writeCounting(stream, blockFrames);
    }
    EXPECT_TRUE(countsFrom(played += hear(3 * blockSeconds), 0));

    const Recording starved = hear(10 * blockSeconds);
    EXPECT_LT(starved.largestStep(), 0.005f);
    EXPECT_EQ(starved.last(0.4).level(), -200);
    writeCounting(stream, 2 * blockFrames + 100);
    EXPECT_TRUE(countsFrom(hear(blockSeconds), 10 * blockFrames));

    stream.reset();
    hear(blockSeconds);
    counted = 7;
    writeCounting(stream, blockFrames);
    stream.play();
    EXPECT_TRUE(countsFrom(hear(blockSeconds), 7));
}

TEST_F(Streams, AMonoToneHasItsRateAndNoClickAtBlockEdgesOrAtItsStop) {
    HeardStream heard(1, 22050);
    std::vector<i16> samples;
    for (const f32 sample : sine(toneHz, 0.25f, 3 * 4096))
        samples.push_back(i16(sample * 32767));
    heard.stream.write(samples.data(), int(samples.size() * 2));
    heard.stream.play();
    Recording played = hear(0.37f);
    const f64 hz = toneHz * 1881 / 4096;
    EXPECT_NEAR(played.strongestLine(), hz, 0.1);
    EXPECT_EQ(played.level(Recording::Left), played.level(Recording::Right));

    std::ranges::fill(samples, 0);
    for (int i = 0; i < 3; i++)
        heard.stream.write(samples.data(), int(samples.size() * 2));
    heard.stream.reset();
    played += hear(0.1f);
    EXPECT_LT(played.largestStep(), 2 * amplitude * 2 * std::numbers::pi * hz / Recording::rate);
}

TEST_F(Streams, AStoppedOutputSilencesAStreamButDoesNotHoldItUp) {
    HeardStream heard(2, 48000);
    writeCounting(heard.stream, 4 * blockFrames);
    heard.stream.play();
    heard.output.setPlaying(false);
    EXPECT_EQ(hear(2 * blockSeconds).level(), -200);
    heard.output.setPlaying(true);
    EXPECT_TRUE(countsFrom(hear(blockSeconds), 2 * blockFrames));
}

TEST_F(Streams, RingsThatCannotBeAreRefused) {
    EXPECT_EQ(IOPAudioStream(3, 48000, 1, 0).id, -1);
    EXPECT_EQ(SoundClient::request<snd::SND_CreateVoice>(14, 0, 0, 8192, 8, 1, 4096, 1, 0x700000), -1);
}

TEST_F(Streams, AProducerALittleFastOrSlowLosesNoBlockInAnHour) {
    const std::vector<char> block(IOPAudioStream::blockBytes);
    HeardStream fast(2, 44100), slow(2, 44100);
    struct {
        IOPAudioStream& stream;
        f64 pace;
        int written = -6;  // blocks beyond the lead
    } producers[] = {{fast.stream, 1.0001}, {slow.stream, 0.9999}};
    for (f64 time = 0; time < 3600; time += 0.05) {
        for (auto& [stream, pace, written] : producers) {
            for (; written < int(time * pace * 44100 / blockFrames); written++)
                stream.write(block.data(), int(block.size()));
            if (time == 0)
                stream.play();
        }
        SoundClient::flush();
        platform::testing::addTime(50'000);
    }
    for (const auto& producer : producers) {
        const platform::testing::VoiceState state = platform::testing::voice(producer.stream.id);
        EXPECT_TRUE(state.playing);
        EXPECT_EQ(state.blocksOverwritten, 0u);
        EXPECT_EQ(state.timesStarved, 0u);
    }
}

class Music : public ::testing::Test {
protected:
    static constexpr f64 length = 64;  // s

    Music() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        mountSampleDisc();
        SoundClient::init(false, 256, 32);
        int size = 0;
        const auto bytes = Input::load("Music/theme.ogg", size);
        theme.assign(bytes.get(), size_t(size));
    }
    std::unique_ptr<Input> source() const {
        return std::make_unique<InputMem>(theme.data(), int(theme.size()));
    }

    // No frame runs meanwhile.
    static Recording heardIn(f64 seconds) {
        platform::testing::soundHeard();
        Recording heard;
        for (; seconds > 0; seconds -= 1) {
            platform::kernel::sleep(u64(std::min(seconds, 1.0) * 1e6));
            heard += platform::testing::soundHeard();
        }
        return heard;
    }

    std::string theme;
};

TEST_F(Music, LoopsTwiceWithoutGapOrClick) {
    OggStreamPlayer player(source(), true, 4);
    player.setLooping(true);
    player.play();
    f64 loudest = -200;
    f32 largestInside = 0;
    for (int round = 0; round < 2; round++) {
        for (int part = 0; part < 4; part++) {
            const Recording heard = heardIn(length / 4 - (part == 3 ? 0.02 : part == 0 && round ? 0.02 : 0));
            EXPECT_GT(heard.last(15).quietestLevel(0.01), -45);
            loudest = std::max<f64>(loudest, 20 * std::log10(heard.peak()));
            largestInside = std::max(largestInside, heard.largestStep());
        }
        const Recording seam = heardIn(0.04);
        EXPECT_GT(seam.quietestLevel(0.002), -45);
        EXPECT_LT(seam.largestStep(), largestInside / 2);
    }
    EXPECT_NEAR(loudest, -3, 1);
    EXPECT_FALSE(player.isFinished());
    EXPECT_EQ(platform::testing::voice(1).timesStarved + platform::testing::voice(1).blocksOverwritten, 0u);
}

TEST_F(Music, TheDecodersLoopHasEverySampleOnce) {
    OggDecoder decoder(source());
    for (int round = 0; round < 2; round++, decoder.rewind()) {
        char buffer[4096];
        int total = 0;
        for (int bytes; (bytes = decoder.read(buffer)) > 0;)
            total += bytes;
        EXPECT_EQ(total, length * 44100 * 4);
    }
}

TEST_F(Music, EndsStopsAndStartsAgain) {
    theme.resize(theme.size() / 32);
    const u32 objects = platform::testing::soundObjects();
    {
        OggStreamPlayer player(source(), true, 4);
        player.play();
        const Recording first = heardIn(0.5);
        heardIn(3);
        EXPECT_TRUE(player.isFinished());
        player.play();
        EXPECT_EQ(heardIn(0.5).level(), -200) << "it has to be stopped first";

        player.stop();
        player.setVolume(0.5f);
        player.play();
        EXPECT_FALSE(player.isFinished());
        EXPECT_NEAR(heardIn(0.5).level(), first.level() - 6.02, 0.3);
        player.stop();
        EXPECT_EQ(heardIn(0.1).last(0.08).level(), -200);
        player.play();
    }
    SoundClient::flush();
    EXPECT_EQ(platform::testing::soundObjects(), objects);
}

TEST_F(Music, AHoleIsSkipped) {
    theme.replace(20'000, 3000, 3000, 'x');
    OggStreamPlayer player(source(), true, 4);
    player.play();
    EXPECT_GT(heardIn(4).last(1).level(), -30);
    EXPECT_FALSE(player.isFinished());
}

TEST_F(Music, AFileWithoutSoundFinishesThoughItLoops) {
    size_t page = 0;
    while (theme.substr(page + 6, 8) == std::string(8, 0))  // the headers' pages are at sample 0
        page = theme.find("OggS", page + 1);
    theme.resize(page);
    const Console console;
    OggStreamPlayer player(source(), true, 4);
    player.setLooping(true);
    player.play();
    heardIn(0.1);
    EXPECT_TRUE(player.isFinished());
}

TEST_F(Music, WhatIsNoOggVorbisIsReportedAndFinished) {
    theme = "RIFF and more";
    for (const bool absent : {false, true}) {
        Console console;
        OggStreamPlayer player(absent ? nullptr : source(), true, 4);
        player.play();
        player.setVolume(0.5f);
        EXPECT_EQ(std::ranges::count(console.text(), '\n'), 1);
        EXPECT_TRUE(player.isFinished());
        EXPECT_EQ(platform::testing::soundObjects(), 0u);
    }
}

}  // namespace
}  // namespace corvanta
