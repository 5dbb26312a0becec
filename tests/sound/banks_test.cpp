#include <set>

#include "platform/sound/sample.h"
#include "sound/speech_player.h"
#include "tests/sound/sound_test.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

std::string withWord(std::string bytes, size_t offset, i32 word) {
    return bytes.replace(offset, 4, bytesOf(word));
}

TEST(SampleForm, BlocksAreDecodedByShiftFilterAndMarks) {
    const u8 blocks[3][16] = {
        {0x00, 0, 0x87}, {0x0C, 4, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x72}, {0x24, 3, 0xF1}};
    std::vector<u8> bytes(blocks[0], blocks[0] + 16);
    for (const int block : {1, 2, 0})
        bytes.insert(bytes.end(), blocks[block], blocks[block] + 16);
    const snd::Sample sample = snd::decodeSample(bytes);

    ASSERT_EQ(sample.frames.size(), 84u);
    EXPECT_EQ(sample.frames[0], 28672);
    EXPECT_EQ(sample.frames[1], -32768);
    EXPECT_EQ(sample.frames[56], 256 + (115 * 7 - 52 * 2) / 64);
    EXPECT_EQ(sample.frames[57], -256 + (115 * 266 - 52 * 7) / 64);
    EXPECT_EQ(sample.loopStart, 28u);
    EXPECT_TRUE(sample.repeats);
}

class Banks : public SoundTest {
protected:
    // A sound of Tone at half the rate, and a group whose second variant has both tones.
    static std::string soundTable() {
        samplegen::BankWriter writer;
        writer.addSound(Tone, 24000);
        writer.addGroup({{OtherTone}, {Tone, OtherTone}}, 48000);
        return writer.table();
    }
    static Recording heardOf(const BankSound* played) {
        SoundVoice voice(-1, 0);
        voice.setSound(played, true);
        voice.play();
        return hearSettled();
    }
};

TEST_F(Banks, ATableGivesSoundsTheirPitchesAndGroupsTheirVariants) {
    const TextFiles files{{"t.awt", soundTable()}};
    SoundBank bank("t.awt", "tones.awb", region);
    EXPECT_NEAR(heardOf(bank.getSound(0)).strongestLine(), toneHz / 2, 1);
    EXPECT_EQ(heardOf(bank.getSound(2)).level(), -200);
    EXPECT_EQ(heardOf(bank.getSound(-1)).level(), -200);

    const auto notesOfVariant = [&](int variant) {
        std::set<long> notes;
        bank.getSound(1)->setGroupValue(variant);
        for (int start = 0; start < 12; start++)
            notes.insert(std::lround(heardOf(bank.getSound(1)).strongestLine()));
        return notes;
    };
    EXPECT_EQ(notesOfVariant(0), std::set<long>({750}));
    EXPECT_EQ(notesOfVariant(9), std::set<long>({750, 1000}));
}

TEST_F(Banks, ATableWithoutGroupsHasOnlyRecords) {
    const TextFiles files{{"t.awt", bytesOf(1, 0, 77, 88, 5, sound(Tone)->id, 8192)}};
    SoundBank bank("t.awt", "tones.awb", region);
    EXPECT_NEAR(heardOf(bank.getSound(0)).strongestLine(), 2 * toneHz, 1);
}

TEST_F(Banks, WhatIsDamagedIsReportedOnceAndSilent) {
    const std::string table = soundTable(), waves = toneBank();
    const std::string badTable = "Sound: t.awt is damaged\n", badWaves = "Sound: tones.awb is damaged\n";
    const struct {
        const char* name;
        std::string table, waves, line;
    } cases[] = {
        {"table cut short", table.substr(0, table.size() - 1), waves, badTable},
        {"negative count", withWord(table, 0, -1), waves, badTable},
        {"huge count", withWord(table, 12, INT32_MAX), waves, badTable},
        {"sum of a group", withWord(table, 28, 2), waves, badTable},
        {"group that isn't there", withWord(table, 56, 1), waves, badTable},
        {"entry that isn't there", withWord(table, 16, 5), waves, badTable},
        {"signature", table, "X" + waves.substr(1), badWaves},
        {"waves cut short", table, waves.substr(0, waves.size() - 1), badWaves},
        {"only a signature", table, "AWB1", badWaves},
        {"count of entries", table, withWord(waves, 4, -1), badWaves},
        {"offset", table, withWord(waves, 8, -16), badWaves},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const TextFiles files{{"t.awt", c.table}};
        put("tones.awb", c.waves);
        Console console;
        SoundBank bank("t.awt", "tones.awb", region);
        EXPECT_EQ(console.text(), c.line);
        EXPECT_EQ(heardOf(bank.getSound(0)).level(), -200);
    }
    put("tones.awb", waves);
    EXPECT_EQ(printed([&] { SoundBank("none.awt", "tones.awb", region); }), "Sound: none.awt is missing\n");
    EXPECT_EQ(printed([] { SoundClient::loadWaveBank("tones.awb", SoundClient::allocSoundMemory(100)); }),
              "Sound: tones.awb is larger than its region\n");
}

TEST_F(Banks, NamesOfEveryLengthArrive) {
    for (std::string name = "a"; name.size() <= 9; name += 'b')
        EXPECT_EQ(printed([&] { EXPECT_EQ(FileSound(name.c_str(), 0).id, -1); }),
                  "Sound: " + name + " is missing\n");
}

class SoundFiles : public Banks {
protected:
    SoundFiles() {
        const std::string samples = encoded({sine(toneHz, 0)}, false);
        const std::string header =
            withWord(withWord(std::string(48, 0), 12, i32(__builtin_bswap32(u32(samples.size())))), 16,
                     i32(__builtin_bswap32(12000)));
        put("tone.vag", header + samples);
        put("cut.vag", header + samples.substr(16));
    }
};

TEST_F(SoundFiles, PlayAtTheirOwnRateAndLoopWhenTheirVoiceDoes) {
    const FileSound file("tone.vag", 0);
    SoundVoice voice(-1, 0);
    voice.setSound(&file, true);
    voice.play();
    EXPECT_NEAR(hear(0.1f).strongestLine(), toneHz / 4, 1);
    EXPECT_EQ(hearSettled().level(), -200);
    voice.setLooping(true);
    voice.play();
    EXPECT_NEAR(hear(1).last(0.2).level(), toneLevel, 0.1);
    EXPECT_EQ(printed([] { FileSound("cut.vag", 0); }), "Sound: cut.vag is damaged\n");
}

// Event 0 has no phrase. The phrase of event 1 is clip 0, then the clip whose number is word 2 of the
// message. Clips last 0.07 s.
class Speech : public SoundTest {
protected:
    Speech() {
        put("talk/a.wad", samplegen::waveBankBytes(std::vector{encoded({sine(toneHz, 0, 3360)}, false),
                                                               encoded({sine(otherHz, 0, 3360)}, false)}));
        put("talk/ab.bin", bytesOf(u16(0), u16(0xFFFF), u16(0), u16(2)));
        put("talk/abcd.idx", bytesOf(2, u16(0), u16(0), u16(0), u16(2)));
        put("talk/bad.idx", bytesOf(1, u16(1), u16(2)));
    }
    void say(SpeechPlayer& player, i32 event, i32 field) {
        const i32 message[6] = {event, 0, field};
        player.play(message);
    }
    static bool speaks(const SpeechPlayer& player) {
        SoundClient::flush();
        return player.isPlaying();
    }
};

TEST_F(Speech, APhraseIsItsClipsWithoutAGap) {
    SpeechPlayer player(24, 2);
    player.setBanks("Talk/", "AB.bin", "abcd.idx", "a.wad", 0);
    SoundClient::setBusVolume(1, 16384);
    say(player, 1, 7);
    const Recording heard = hear(0.13f);
    EXPECT_NEAR(heard.part(0, 0.07).strongestLine(), toneHz, 2);
    EXPECT_NEAR(heard.part(0.07, 0.13).strongestLine(), otherHz, 2);
    EXPECT_GT(heard.last(0.12).quietestLevel(0.002), toneLevel - 7);
    EXPECT_TRUE(speaks(player));

    player.setFlag(true);
    EXPECT_EQ(hearSettled().level(), -200);
    EXPECT_TRUE(speaks(player));
    player.setFlag(false);
    hear(0.02f);
    EXPECT_FALSE(speaks(player));

    say(player, 1, 0);
    hear(0.02f);
    player.stop();
    EXPECT_EQ(hear(0.1f).last(0.08).level(), -200);
}

TEST_F(Speech, WhatCannotBeSaidEndsAtOnce) {
    SpeechPlayer player(24, 2);
    player.setBanks("talk/", "ab.bin", "abcd.idx", "a.wad", 0);
    const auto endsAtOnce = [&](i32 event) {
        say(player, event, 0);
        return hear(0.012f).level() == -200 && !speaks(player);
    };
    for (const i32 event : {0, 2, -1})
        EXPECT_TRUE(endsAtOnce(event)) << event;
    SoundClient::request<snd::SND_Sync>();
    EXPECT_EQ(printed([&] { player.setBanks("talk/", "ab.bin", "bad.idx", "a.wad", 0); }),
              "Sound: talk/bad.idx is damaged\n");
    EXPECT_TRUE(endsAtOnce(1));
}

}  // namespace
}  // namespace corvanta
