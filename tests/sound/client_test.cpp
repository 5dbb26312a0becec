#include <random>

#include "core/thread.h"
#include "platform/iop/io_memory.h"
#include "platform/memory.h"
#include "platform/sound/driver.h"
#include "sound/sound_space.h"
#include "sound/speech_player.h"
#include "sound/voice_handle_table.h"
#include "tests/sound/sound_test.h"

namespace corvanta {
namespace {

using Client = SoundTest;
using Words = SentCommands::Words;

// Hands the driver these words as they are, without the client.
u32 runBuffer(const Words& words) {
    static const u32 address = platform::iop::io_memory::allocate(8192);
    std::ranges::copy(words, reinterpret_cast<i32*>(platform::iop::io_memory::at(address, 8192)));
    return snd::runCommands(address, u32(words.size() * sizeof(i32)));
}

std::vector<platform::iop::Record> buffersRun() {
    std::vector<platform::iop::Record> records = platform::testing::iopRecords(SoundClient::channel);
    std::erase_if(records, [](const auto& record) { return record.type != IOPCommand::RunSound; });
    return records;
}

TEST_F(Client, EveryCommandHasItsLength) {
    const SpeechPlayer player(8, 0);
    SentCommands();
    const std::pair<size_t, Words> opcodesByLength[] = {
        {0, {2, 64, 72}},
        {1, {10, 11, 12, 13, 14, 41, 45, 48, 52, 55, 65, 66, 67, 73, 74, 75, 85, 89, 90, 91, 95, 96}},
        {2, {4, 6, 7, 8, 15, 16, 17, 29, 30, 36, 44, 49, 50, 76, 77, 92}},
        {3, {0, 19, 26, 32, 51, 62, 84}},
        {5, {60, 61, 68, 69, 70, 71}},
        {6, {37}},
        {7, {22}},
    };
    std::vector<Words> commands = {{9, 0, 0, 0, -1},
                                   {9, 1, 0, 0, -1, -1},
                                   {9, 2, 0, 0, -1, -1},
                                   {9, 14, 0, 0, -1, -1, -1, -1, -1, -1},
                                   {9, 15, 0, 0, -1},
                                   {46, 0x61616161, 0, -1},
                                   {47, -1, 2, 1, 2, 7, 7, 7},
                                   {86, -1, 0, 0x61, 0x61616161, 0x61, 0, -1},
                                   {88, 1, -1, -1}};
    for (const auto& [length, opcodes] : opcodesByLength) {
        for (const i32 opcode : opcodes) {
            commands.push_back({opcode});
            commands.back().resize(1 + length, -1);
        }
    }
    Words buffer;
    for (const Words& command : commands)
        buffer.insert(buffer.end(), command.begin(), command.end());

    EXPECT_EQ(printed([&] { runBuffer(buffer); }), "");
    EXPECT_EQ(size_t(std::ranges::count(SentCommands().text, '\n')), commands.size());
}

TEST_F(Client, AFaultyCommandDropsTheRestOfItsBuffer) {
    const Words faulty[] = {{3}, {-7}, {9, 3, 0, 0, 0}, {88, 5, 0}, {47, 1, 2, -1, 1, 0}, {22, 0}, {43, -1}};
    for (const Words& command : faulty) {
        Words buffer = {snd::SND_CreateStreamVoice};
        buffer.insert(buffer.end(), command.begin(), command.end());
        buffer.push_back(snd::SND_Sync);
        EXPECT_EQ(printed([&] { EXPECT_GT(runBuffer(buffer), 0u); }),
                  "Sound: opcode " + std::to_string(command[0]) + "\n");
        EXPECT_EQ(SentCommands().text, "SND_CreateStreamVoice\n");
    }
}

TEST_F(Client, RandomCommandsHarmNothing) {
    const Console console;
    const i32 ring = i32(platform::iop::io_memory::allocate(4096));
    const i32 telling[] = {0, 1, 1, 1, 2, 2, 3, 4, 14, 15, 64, -1, 4096, 32768, ring, INT32_MAX, INT32_MIN};
    std::mt19937 random(17);
    for (int round = 0; round < 40'000; round++) {
        const snd::CommandForm& form = snd::commandForms[random() % std::size(snd::commandForms)];
        Words buffer = {i32(form.opcode)};
        for (int i = form.words < 0 ? 12 : form.words; i > 0; i--)
            buffer.push_back(random() % 8 ? telling[random() % std::size(telling)] : i32(random()));
        if (round % 50 == 0)
            buffer = {snd::SND_CreateVoice, 14, 0, 0, 512, 8, round / 50 % 2, 4096, 0, ring};
        runBuffer(buffer);
        if (round % 100 == 0) {
            ASSERT_LT(hear(0.01f).peak(), 1) << round;
        }
    }
    EXPECT_EQ(snd::runCommands(0x700000, 64), 0u);
}

TEST_F(Client, HalvesAlternateAndNeverFillUp) {
    const size_t before = buffersRun().size();
    SoundClient::flush();
    for (int i = 0; i < 1024; i++)  // the last command would end at 8192
        SoundClient::queue<snd::SND_StopVoice>(i);
    SoundClient::request<snd::SND_Sync>();

    const auto run = buffersRun();
    ASSERT_EQ(run.size(), before + 3);
    EXPECT_EQ(run[before].word[2], 8184u);
    EXPECT_EQ(run[before + 1].word[2], 8u);
    EXPECT_EQ(std::abs(i32(run[before].word[1] - run[before + 1].word[1])), 8192);
    EXPECT_EQ(run[before + 2].word[1], run[before].word[1]);
    EXPECT_EQ(SentCommands().all("SND_StopVoice").size(), 1024u);
}

TEST_F(Client, WhatIsTooLongIsRefused) {
    const std::vector<char> payload(9000);
    i32 reply = 0;
    EXPECT_EQ(printed([&] {
                  const SoundLock held;
                  SoundClient::request(snd::SND_LoadSoundFile, payload.data(), 2048, &reply);
                  SoundClient::beginCommand(snd::SND_SetSpeechBanks, 9000);
                  SoundClient::append(payload.data(), 9000);
              }),
              "Sound: opcode 43 with 2048 bytes is too long\nSound: opcode 86 with 9000 bytes is too long\n");
    EXPECT_EQ(reply, -1);
    EXPECT_EQ(SentCommands().text, "");
}

TEST_F(Client, OnlyChangedSettingsAreSent) {
    SoundEmitter3D emitter(1, 5, 400);
    SentCommands();
    for (int twice = 0; twice < 2; twice++) {
        SoundClient::setBusVolume(3, 32768);
        SoundClient::setBusVolume(64, 1);
        SoundClient::setGroupVolume(1, 0);
        SoundClient::setGroupVolume(-1, 1);
        SoundClient::setEffectDepth(0);
        SoundClient::setEffectMode(5);
        emitter.setDistances(5, 200);
    }
    EXPECT_EQ(SentCommands().text,
              "SND_SetBusVolume 3 32768\nSND_SetGroupVolume 1 0\nSND_SetEffectMode 5\n"
              "SND_SetEmitterDistances 1 20480 819200\n");
}

TEST_F(Client, AskingAfterAVoiceReachesTheDriverOnce) {
    const SoundVoice voice(-1, 0);
    SentCommands();
    voice.isPlaying();
    EXPECT_EQ(printed([] { SoundClient::flush(), SoundClient::flush(); }),
              "Just checking what's playing...\n");
    EXPECT_EQ(SentCommands().text, "SND_Sync\n");
}

TEST_F(Client, HandlesAreReusedAndRunOutHarmlessly) {
    for (int handle = 0; handle < 3; handle++)
        EXPECT_EQ(VoiceHandleTable::allocate(), handle);
    VoiceHandleTable::release(1);
    EXPECT_EQ(VoiceHandleTable::allocate(), 1);
    EXPECT_EQ(VoiceHandleTable::allocate(), 3);
    while (VoiceHandleTable::allocate() >= 0) {
    }
    EXPECT_EQ(VoiceHandleTable::usedCount(), 256);

    SoundVoice voice(-1, 0);
    play(voice, Beep);
    EXPECT_GT(hear(0.2f).level(), -20);
    EXPECT_FALSE(voice.isPlaying());
}

class ClientBeforeInit : public SoundTest {
    void SetUp() override {}
};

TEST_F(ClientBeforeInit, StatusBytesLieInMainMemoryAndStayWhereTheyWerePlaced) {
    const std::vector<u8> first(1), second(1);
    const auto addressOf = [](const std::vector<u8>& bytes) {
        return i32(platform::memory::toDevice(bytes.data()));
    };
    runBuffer({snd::SND_Init, 0x0FFFFFFF, 256, 0, snd::SND_Init, addressOf(first), 1, 0, snd::SND_Init,
               addressOf(second), 1, 0, snd::SND_CreateVoice, 0, 0, 0, -1, snd::SND_PlayVoice, 1});
    hear(0.02f);
    EXPECT_EQ(first[0], snd::endMark);
    EXPECT_EQ(second[0], 0);
}

TEST_F(ClientBeforeInit, SendsNothingButFillsItsCaches) {
    SoundClient::setBusVolume(3, 100);
    {
        SoundVoice voice(-1, 0);
        SpeechPlayer player(24, 2);
        voice.play();
        player.play(nullptr);
        EXPECT_EQ(voice.id, -1);
        EXPECT_EQ(voice.handle, -1);
        EXPECT_FALSE(voice.isPlaying());
    }
    SoundClient::flush();
    EXPECT_TRUE(buffersRun().empty());

    SoundClient::init(true, 256, 32);
    SoundClient::setBusVolume(3, 100);
    SoundClient::flush();
    EXPECT_EQ(buffersRun().size(), 1u);
    EXPECT_GE(g_IOP.load("VeskarComm.irx"), 0);
}

TEST(ClientOnRealThreads, NoCommandIsLostBetweenAnotherThreadsRequests) {
    constexpr size_t count = 5000;
    struct Sender : Thread {
        Sender() : Thread(Priority::Level2) {}
        void Run() override {
            for (size_t i = 0; i < count; i++)
                SoundClient::queue<snd::SND_StopVoice>(i);
        }
    } sender;
    bootedIOP();
    SoundClient::init(false, 256, 32);
    SentCommands();
    sender.Start();
    for (int i = 0; i < 100; i++)
        SoundClient::request<snd::SND_Sync>();
    sender.Wait();

    const std::vector<Words> stops = SentCommands().all("SND_StopVoice");
    ASSERT_EQ(stops.size(), count);
    EXPECT_TRUE(std::ranges::is_sorted(stops));
}

}  // namespace
}  // namespace corvanta
