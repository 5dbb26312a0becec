#pragma once

#include <gtest/gtest.h>

#include "tests/support/heard_cars.h"
#include "tests/support/sound_commands.h"

namespace corvanta {

class AudioTest : public ::testing::Test {
protected:
    // The sound driver's ids: the manager's own voices come first, then those of the first car.
    enum VoiceId {
        FirstSwell = 1,
        SecondSwell,
        Cheer,
        SwooshA,
        SwooshB,
        Engine,
        Wind,
        Clunk,
        FirstPop,
        Brakes = FirstPop + 4,
        Surface,
        Stones,
        Hiss,
        Drops,
        FirstImpact,
        SecondImpact,
        LoadLayer,
        RivalLow,
        RivalHigh,
        RivalBase,
        RivalClunk,
        RivalPop,
    };

    static void SetUpTestSuite() { HeardCars::StartEngine(); }

    SentCommands sentIn(int frames) {
        SentCommands();
        race.Frames(frames);
        return {};
    }
    static i32 idOf(int effect) { return g_AudioManager->getSound(effect)->id; }

    HeardCars race{{{0, 0, 1e4f, 1}}};
    HeardCar& player = race.AddPlayer();
};

}  // namespace corvanta
