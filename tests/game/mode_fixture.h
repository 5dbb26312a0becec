#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "database/game_config.h"
#include "game/current_game.h"
#include "modes/results_block.h"
#include "tests/support/console.h"
#include "tests/support/published.h"
#include "tests/support/sample_game.h"
#include "tests/support/saved_bytes.h"

namespace corvanta {

// Games of the sample disc, played step by step without pictures.
class ModeFixture : public testing::Test {
protected:
    ModeFixture() { sample_game::Start(); }
    ~ModeFixture() override { DestroyCurrentGame(); }

    static Server& Mode() { return *Server::current; }
    static RaceWorld& World() { return Mode().World(); }
    static PlayerDriver& Player() { return *Mode().DriverAt(0); }
    static CarLogic& PlayersCar() { return *Player().ControlledCar(); }
    static ResultsBlock Results() { return published<ResultsBlock>("results"); }
    static bool Shows(StringRef state) { return Player().states.GetTopKey() == state.hash(); }

    // A game in which the AI has the player's car, and all cars are past the line.
    static void Race(GameKind kind) {
        sample_game::Create(kind);
        Player().HandCarToAI();
        ASSERT_GE(Until([] { return World().cars.back()->state.laps == 0; }, 30), 0);
    }

    // Plays until `holds` is true. Returns how many seconds that took; -1 when it isn't true in time.
    static f32 Until(const std::function<bool()>& holds, int seconds) {
        int steps = 0;
        for (; steps < seconds * 50 && !holds(); ++steps)
            sample_game::Steps(1);
        return holds() ? f32(steps) / 50 : -1;
    }
    // As Until, while the AI drives for the player whenever he is given control.
    static f32 Driving(const std::function<bool()>& holds, int seconds) {
        return Until([&] { return Player().HandCarToAI(), holds(); }, seconds);
    }
    static f32 UntilShown(StringRef state, int seconds = 60) {
        return Until([=] { return Shows(state); }, seconds);
    }
    static f32 UntilState(ModeState state) {
        return Until([=] { return Mode().State() == state; }, 60);
    }
    static void Answer() {
        MessageQueue::Sender("").Post(Player().states.GetTopKey(), 1);
        sample_game::Steps(1);
    }

    // Puts all cars in a row before the end of their last lap, the player's in this place, counted from 1.
    static void LineUpForTheFlag(int playersPlace) {
        std::vector<CarLogic*> row = World().cars;
        std::erase(row, &PlayersCar());
        row.insert(row.begin() + playersPlace - 1, &PlayersCar());
        int point = World().trackData.finishPoint;
        for (CarLogic* car : row) {
            car->GotoLastLap();
            car->PlaceOnLine(World().racingLine.Wrap(point -= 25));
        }
    }
    static void DriveToTheFlag(int playersPlace) {
        LineUpForTheFlag(playersPlace);
        ASSERT_GE(Until([] { return PlayersCar().HasFinished(); }, 40), 0);
    }

    static void Send(ModeEvent event) {  // as the pause menu does
        Mode().Pause();
        Mode().HandleEvent(event);
        Mode().Resume();
    }
    static std::string Menu() {  // the numbers of its entries
        std::string entries;
        for (int event = -1; event < 30; ++event)
            entries += Mode().OptionEnabled(ModeEvent(event)) ? std::to_string(event) + " " : "";
        return entries;
    }
    static std::string SavedReplay() {
        return savedBytes([](Output& stream) { EXPECT_TRUE(Mode().SaveReplay(stream)); });
    }
    static bool OpenReplay(GameKind kind, const std::string& saved) {
        DestroyCurrentGame();
        GameConfig::setBufferedGame(saved.data(), int(saved.size()), int(kind), true);
        EXPECT_EQ(sample_game::Script("j4exec.load_replay(" + std::to_string(int(kind)) + ")"), "");
        return HasCurrentGame();
    }

    // Whether a call leaves no game, and says why in one line. The track prints one of its own as it is
    // loaded.
    static bool Refuses(const std::function<void()>& open) {
        const std::string said = printed(open);
        return !HasCurrentGame() && std::ranges::count(said, '\n') == 1 + said.starts_with("Looks like");
    }

    // The places of all cars after each of the next `steps` steps.
    static std::vector<f32> Places(int steps) {
        std::vector<f32> places;
        for (; steps > 0; --steps) {
            sample_game::Steps(1);
            for (const CarLogic* car : World().cars)
                places.insert(places.end(), {car->Position().x, car->Position().z});
        }
        return places;
    }
};

}  // namespace corvanta
