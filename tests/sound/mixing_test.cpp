#include <functional>

#include "platform/host_heap.h"
#include "sound/iop_audio_stream.h"
#include "sound/sound_space.h"
#include "tests/sound/sound_test.h"

namespace corvanta {
namespace {

using Mixing = SoundTest;
constexpr f64 halfInDb = -6.02;

TEST_F(Mixing, PitchSetsTheFrequency) {
    SoundVoice voice(-1, 0);
    play(voice, Tone);
    for (const int pitch : {2048, 4096, 8192}) {
        voice.setPitch(pitch);
        EXPECT_NEAR(hearSettled().strongestLine(), toneHz * pitch / 4096, 0.5) << pitch;
    }
}

TEST_F(Mixing, VolumeBusGroupAndMasterMultiply) {
    SoundVoice voice(-1, 9), withoutBus(-1, -1);
    play(voice, Tone);
    EXPECT_NEAR(hearSettled().level(), toneLevel, 0.1);

    voice.setVolume(-16384);
    SoundClient::setBusVolume(9, 16384);
    SoundClient::setBusGroup(9, 3);
    SoundClient::setGroupVolume(3, 16384);
    SoundClient::setGroupVolume(0, 0);
    SoundClient::setMasterVolume(0, 16384);
    EXPECT_NEAR(hearSettled().level(), toneLevel + 4 * halfInDb, 0.1);
    EXPECT_EQ(platform::testing::voice(voice.id).leftGain, -1.0f / 16);

    voice.stop();
    play(withoutBus, Tone);
    EXPECT_NEAR(hearSettled().level(), toneLevel + halfInDb, 0.1);
}

TEST_F(Mixing, PanTurnsTheOtherSideDown) {
    SoundVoice voice(-1, 0);
    play(voice, Tone);
    voice.setPan(-4095);
    EXPECT_EQ(hearSettled().level(Recording::Right), -200);
    voice.setPan(2048);
    const Recording heard = hearSettled();
    EXPECT_NEAR(heard.level(Recording::Left), toneLevel + halfInDb, 0.1);
    EXPECT_NEAR(heard.level(Recording::Right), toneLevel, 0.1);
}

TEST_F(Mixing, APlaceGivesLevelSideAndDopplerShift) {
    const struct {
        const char* name;
        v4f position, velocity, listenerVelocity;
        f32 left, right, hz;
    } cases[] = {
        {"at the listener", {}, {80, 0, 0}, {}, 0.7071f, 0.7071f, 1000},
        {"left, at the minimum", {-5, 0, 0}, {}, {}, 1, 0, 1000},
        {"right, within the minimum", {2.5f, 0, 0}, {}, {}, 0.5f, 0.866f, 1000},
        {"far ahead", {0, 0, 55}, {}, {}, 0.0321f, 0.0321f, 1000},
        {"coming", {0, 0, 5}, {0, 0, -80}, {}, 0.7071f, 0.7071f, 1000 * 340 / 260.0f},
        {"going", {0, 0, 5}, {0, 0, 80}, {}, 0.7071f, 0.7071f, 1000 * 340 / 420.0f},
        {"followed", {0, 0, 5}, {0, 0, 80}, {0, 0, 80}, 0.7071f, 0.7071f, 1000},
        {"faster than sound", {0, 0, 5}, {0, 0, -400}, {}, 0.7071f, 0.7071f, 2000},
        {"not finite", {NAN, INFINITY, 0}, {NAN, 0, 0}, {-INFINITY, 0, 0}, 0.7071f, 0.7071f, 1000},
    };
    SoundListener listener;
    SoundEmitter3D emitter(1, 5, 105);
    EmitterVoice voice(emitter, -1, 0);
    play(voice, Tone);
    EXPECT_EQ(hearSettled().level(), -200) << "nobody listens yet";

    listener.setEnabled(true);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        listener.setVelocity(c.listenerVelocity);
        emitter.setPosition(c.position);
        emitter.setVelocity(c.velocity);
        emitter.commit();
        EXPECT_NEAR(hearSettled().strongestLine(), c.hz, 1);
        EXPECT_NEAR(platform::testing::voice(voice.id).leftGain, c.left, 0.001);
        EXPECT_NEAR(platform::testing::voice(voice.id).rightGain, c.right, 0.001);
    }

    emitter.setPosition({0, 0, 200});
    EXPECT_GT(hearSettled().level(), -20) << "not committed yet";
    emitter.commit();
    EXPECT_EQ(hearSettled().level(), -200);
}

TEST_F(Mixing, TwoListenersAddUpAndTheLouderOneGivesThePitch) {
    SoundListener far, near;
    SoundEmitter3D emitter(1, 5, 1e5f);
    EmitterVoiceB voice(emitter, -1, 0);
    emitter.setVelocity({0, 0, 85});
    emitter.commit();
    far.setPosition({0, 0, 20});
    near.setPosition({0, 0, -10});
    far.setEnabled(true);
    near.setEnabled(true);
    play(voice, Tone);
    EXPECT_NEAR(hearSettled().strongestLine(), 800, 1);
    EXPECT_NEAR(platform::testing::voice(voice.id).leftGain, 0.75 * 0.7071, 0.001);
}

// A tone from a place, and an engine with a tone in each layer.
class PlacedTones : public SoundTest {
protected:
    struct Rig {
        Rig() {
            listener.setEnabled(true);
            output.attach(engine);
            output.setPlaying(true);
            engine.setLayerLevel(1, 0);
        }

        SoundListener listener;
        SoundEmitter3D emitter{2, 5, 400};
        std::unique_ptr<EmitterVoice> voice = std::make_unique<EmitterVoice>(emitter, -1, 0);
        EngineVoice engine{emitter, 0};
        IOPStreamVoice output;
    };
};

TEST_F(PlacedTones, NoChangeClicks) {
    const auto moveTo = [](Rig& rig, v4f place, v4f velocity) {
        rig.emitter.setPosition(place);
        rig.emitter.setVelocity(velocity);
        rig.emitter.commit();
    };
    const auto startEngine = [&](Rig& rig) {
        rig.voice->stop();
        rig.engine.configure({sound(Layers), 2});
        rig.engine.play();
    };
    const struct {
        const char* name;
        std::function<void(Rig&)> first, second;
    } cases[] = {
        {"start again", [](Rig& rig) { rig.voice->play(); }, [](Rig& rig) { rig.voice->play(); }},
        {"stop", [](Rig& rig) { rig.voice->stop(); }, [](Rig& rig) { rig.voice->play(); }},
        {"pause", [](Rig& rig) { rig.voice->pause(); }, [](Rig& rig) { rig.voice->resume(); }},
        {"another sound", [&](Rig& rig) { rig.voice->setSound(sound(OtherTone), false); },
         [&](Rig& rig) { rig.voice->setSound(sound(Tone), false); }},
        {"volume", [](Rig& rig) { rig.voice->setVolume(-32768); }, [](Rig& rig) { rig.voice->setVolume(0); }},
        {"pitch", [](Rig& rig) { rig.voice->setPitch(0); }, [](Rig& rig) { rig.voice->setPitch(4096); }},
        {"pan", [](Rig& rig) { rig.voice->setPan(4095); }, [](Rig& rig) { rig.voice->setPan(-4095); }},
        {"place",
         [&](Rig& rig) {
             moveTo(rig, {-5, 0, 0}, {-90, 0, 0});
         },
         [&](Rig& rig) {
             moveTo(rig, {500, 0, 0}, {});
         }},
        {"bus", [](Rig&) { SoundClient::setBusVolume(0, 0); },
         [](Rig&) { SoundClient::setBusVolume(0, 32768); }},
        {"listener", [](Rig& rig) { rig.listener.setEnabled(false); },
         [](Rig& rig) { rig.listener.setEnabled(true); }},
        {"deletion", [](Rig& rig) { rig.voice.reset(); }, [](Rig&) {}},
        {"engine's sample", startEngine,
         [&](Rig& rig) {
             rig.engine.configure({sound(OtherLayers), 2});
         }},
        {"engine's layer", startEngine, [](Rig& rig) { rig.engine.setLayerLevel(0, 0); }},
        {"engine's output", startEngine, [](Rig& rig) { rig.output.setPlaying(false); }},
    };
    const f32 ownStep = 0.7071f * amplitude * 2 * std::numbers::pi_v<f32> * toneHz / f32(Recording::rate);
    for (const auto& [name, first, second] : cases) {
        Recording heard = hear(0.02f);
        {
            Rig rig;
            play(*rig.voice, Tone);
            heard += hear(0.0731f);
            first(rig);
            heard += hear(0.0517f);
            second(rig);
            heard += hear(0.0623f);
        }
        EXPECT_GT(heard.largestStep(), 0.9f * ownStep) << name;
        EXPECT_LT(heard.largestStep(), 2 * ownStep) << name;
    }
}

TEST_F(PlacedTones, AnEngineMixesItsLayersAndChangesAtItsLoopsEnd) {
    Rig rig;
    rig.engine.configure({sound(Layers), 2});
    rig.engine.play();
    EXPECT_NEAR(hearSettled().strongestLine(), toneHz, 1);
    rig.engine.setLayerLevel(0, 0);
    rig.engine.setLayerLevel(1, 16384);
    rig.engine.setLevel(4096, 3);
    const Recording second = hearSettled();
    EXPECT_NEAR(second.strongestLine(), otherHz, 1);
    EXPECT_NEAR(second.level(), toneLevel - 3.01 + 2 * halfInDb, 0.1);

    rig.engine.setPitch(256);  // the loop takes 0.45 s
    rig.engine.play();
    hear(0.02f);
    rig.engine.configure({sound(OtherLayers), 2});
    const Recording change = hear(0.9f);
    EXPECT_NEAR(change.part(0, 0.4).strongestLine(), otherHz / 16, 1);
    EXPECT_NEAR(change.last(0.4).strongestLine(), toneHz / 16, 1);

    rig.output.detach(rig.engine);
    EXPECT_EQ(hearSettled().level(), -200);
}

// The grains of this loop hold two turns of its tone, so a leap is heard neither as a step nor in the pitch.
TEST_F(PlacedTones, AnEngineLeapsBetweenTheGrainsOfItsLoop) {
    constexpr f64 loop = 1344, turn = 48;
    Rig rig;
    rig.engine.configure({.sound = sound(Layers), .layerCount = 2, .grainCount = 14});
    rig.engine.play();
    const Recording heard = hear(2);
    const f64 leapt = std::remainder(
        platform::testing::voice(rig.engine.id).place - heard.seconds() * Recording::rate, loop);
    EXPECT_GT(std::abs(leapt), 1);
    EXPECT_NEAR(std::remainder(leapt, turn), 0, 0.01);
    EXPECT_NEAR(heard.strongestLine(), toneHz, 0.1);
    const f32 ownStep = 0.7071f * amplitude * 2 * std::numbers::pi_v<f32> * toneHz / f32(Recording::rate);
    EXPECT_LT(heard.last(1.9).largestStep(), 1.1f * ownStep);
}

// Taken as one layer, the two loops are the halves of one loop.
TEST_F(PlacedTones, AnEngineThatIdlesPlaysItsLoopsSecondHalf) {
    Rig rig;
    rig.engine.configure({.sound = sound(Layers), .layerCount = 1, .grainCount = 14});
    rig.engine.play();
    for (const auto& [pitch, hz] :
         {std::pair{4096, toneHz}, {1400, toneHz}, {900, otherHz}, {1150, otherHz}, {1300, toneHz}}) {
        rig.engine.setPitch(pitch);
        EXPECT_NEAR(hearSettled().strongestLine(), hz * pitch / 4096, 1) << pitch;
    }
}

TEST_F(PlacedTones, RoughnessSwingsThePitch25TimesASecond) {
    Rig rig;
    rig.engine.configure({sound(Layers), 2});
    rig.engine.setLoad(100);
    rig.engine.play();
    const Recording heard = hear(1);
    EXPECT_NEAR(heard.strongestLine(), toneHz, 1);
    EXPECT_NEAR(heard.strongestLine(toneHz + 10, toneHz + 100), toneHz + 25, 1);
}

TEST_F(Mixing, TheOutputIsTheSameHoweverTimeIsCut) {
    const auto heardIn = [&](std::initializer_list<int> pieces) {
        SoundVoice voice(-1, 0);
        voice.setPitch(3001);
        play(voice, Tone);
        Recording heard;
        for (const int frames : pieces)
            heard += hear(f32(frames / Recording::rate));
        voice.stop();
        return heard += hear(f32(512 / Recording::rate));
    };
    EXPECT_EQ(heardIn({5120}), heardIn({1, 254, 2, 1000, 3863}));
}

TEST_F(Mixing, VoicesMoveOnAlikeWhetherAnybodyListensOrNot) {
    const auto placeAfterASecond = [&] {
        SoundVoice voice(-1, 0);
        play(voice, Tone);
        SoundClient::flush();
        platform::kernel::sleep(32'000);
        voice.setPitch(3001);
        SoundClient::flush();
        platform::kernel::sleep(992'000);
        return platform::testing::voice(voice.id).place;
    };
    const f64 unheard = placeAfterASecond();
    platform::testing::soundHeard();
    EXPECT_EQ(placeAfterASecond(), unheard);
    EXPECT_EQ(Recording(platform::testing::soundHeard()).seconds(), 1.024);
}

TEST_F(Mixing, APauseKeepsThePlaceAndEndsWithPlay) {
    SoundVoice voice(-1, 0);
    play(voice, Beep);
    hear(0.02f);
    voice.pause();
    hear(0.02f);
    EXPECT_EQ(hear(1).level(), -200);
    voice.resume();
    const Recording rest = hear(0.2f);
    EXPECT_GT(rest.part(0.01, 0.04).level(), -12);
    EXPECT_EQ(rest.last(0.14).level(), -200);

    voice.pause();
    voice.play();
    EXPECT_GT(hear(0.05f).level(), -12);
}

TEST_F(Mixing, OnlyWhatRunsOutIsMarkedAsEnded) {
    SoundVoice beep(-1, 0), loop(-1, 0), paused(-1, 0), withoutSound(-1, 0);
    beep.setLooping(true);  // the marks of a bank's sound decide
    play(beep, Beep);
    play(loop, Tone);
    play(paused, Beep);
    paused.pause();
    withoutSound.play();
    hear(0.05f);
    EXPECT_TRUE(beep.isPlaying());
    hear(0.5f);
    SoundClient::flush();
    EXPECT_FALSE(beep.isPlaying());
    EXPECT_FALSE(withoutSound.isPlaying());
    EXPECT_TRUE(loop.isPlaying());
    EXPECT_TRUE(paused.isPlaying());

    beep.play();
    hear(0.1f);  // its mark is there, and no flush has seen it
    beep.play();
    SoundClient::flush();
    EXPECT_TRUE(beep.isPlaying());
}

TEST_F(Mixing, OneShotsEndAndMakeRoom) {
    for (int shot = 0; shot < 100; shot++) {
        SoundClient::playOneShot(sound(Tone), 16384, -1, 4095, 2, 100);
        const Recording heard = hear(0.064f);
        ASSERT_GT(heard.level(Recording::Right), -22);
        ASSERT_EQ(heard.level(Recording::Left), -200);
        ASSERT_EQ(heard.last(0.02).level(), -200);
    }
}

TEST_F(Mixing, ManyVoicesStayBelowFullScaleAndAllocateNothing) {
    std::vector<std::unique_ptr<SoundVoice>> voices;
    for (int i = 0; i < 160; i++)
        play(*voices.emplace_back(std::make_unique<SoundVoice>(-1, 5)), Tone);
    SoundClient::flush();
    const u64 before = platform::hostAllocations;
    const f32 peak = Recording(platform::testing::mixSeconds(0.2f)).peak();
    EXPECT_EQ(platform::hostAllocations, before);
    EXPECT_GT(peak, 0.99f);
    EXPECT_LT(peak * 32767, 32766);
    EXPECT_TRUE(platform::testing::voice(voices.back()->id).playing);
}

TEST_F(Mixing, OnlyTheRacesBusesReverberate) {
    const auto tail = [&](int mode, int bus) {
        SoundClient::setEffectMode(mode);
        SoundClient::playOneShot(sound(Beep), 32768, -1, 0, bus, 100);
        return hear(4).part(0.15, 0.3).level();
    };
    SoundClient::setEffectDepth(12288);
    EXPECT_EQ(tail(5, 4), -200);
    EXPECT_EQ(tail(0, 5), -200);
    EXPECT_GT(tail(5, 7), -50);
    EXPECT_LT(hear(0.1f).level(), -120);
}

}  // namespace
}  // namespace corvanta
