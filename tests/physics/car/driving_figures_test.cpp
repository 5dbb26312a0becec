#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <functional>
#include <map>

#include "tests/physics/manoeuvres.h"

namespace corvanta {
namespace {

using Measure = std::function<f32(i32 hz)>;

template <class Manoeuvre, class... Details>
Measure of(f32 Manoeuvre::*figure, Details... details) {
    return [=](i32 hz) { return Manoeuvre(hz, details...).*figure; };
}

struct Accepted {
    enum { Within, AtMost, AtLeast, MoreThan } rule;
    f32 tolerance = 0;   // share of the wanted figure
    Measure other = {};  // what must be exceeded
};
Accepted within(f32 percent) { return {Accepted::Within, percent / 100}; }
Accepted moreThan(Measure other) { return {Accepted::MoreThan, 0, other}; }
const Accepted atMost{Accepted::AtMost}, atLeast{Accepted::AtLeast};

struct Figure {
    const char* name;
    const char* unit;
    Accepted accepted;
    f32 wanted;
    Measure measure;
};
void PrintTo(const Figure& figure, std::ostream* out) { *out << figure.name; }

// How the reference car drives. The formulas and figures of the physics were balanced together: after a
// change to one, this table shows what it does to the others.
const Figure figures[] = {
    {"standing: height", "m", within(2), 0.279f, of(&Standing::height)},
    {"standing: travel", "m", within(2), 0.2031f, of(&Standing::travel)},
    {"standing: front load", "N", within(2), 1341, of(&Standing::frontLoad)},
    {"standing: rear load", "N", within(2), 1639, of(&Standing::rearLoad)},
    {"standing: all loads", "N", within(2), 607.5f * 9.81f, of(&Standing::load)},
    {"standing: drift", "m", atMost, 0.001f, of(&Standing::drift)},
    {"standing: speed or yaw rate", "m/s or rad/s", atMost, 0.0001f, of(&Standing::restlessness)},
    {"dropped: time to rest", "s", atMost, 1.5f, of(&Drop::restTime)},
    {"dropped: gain of energy", "of it", atMost, 0.001f, of(&Drop::energyGain)},
    {"parked on a slope: movement", "m", atMost, 0.001f, of(&ParkedOnSlope::movement)},

    {"low wings: to 100 km/h", "s", within(5), 2.56f, of(&Sprint::to100, lowWings)},
    {"low wings: to 200 km/h", "s", within(5), 5.0f, of(&Sprint::to200, lowWings)},
    {"low wings: to 300 km/h", "s", within(5), 9.8f, of(&Sprint::to300, lowWings)},
    {"low wings: top speed", "km/h", within(2), 342, of(&Sprint::topSpeed, lowWings)},
    {"low wings: gear at top speed", "", within(0), 7, of(&Sprint::topGear, lowWings)},
    {"middle wings: to 100 km/h", "s", within(5), 2.52f, of(&Sprint::to100, middleWings)},
    {"middle wings: to 200 km/h", "s", within(5), 4.9f, of(&Sprint::to200, middleWings)},
    {"middle wings: to 300 km/h", "s", within(5), 10.0f, of(&Sprint::to300, middleWings)},
    {"middle wings: top speed", "km/h", within(2), 338, of(&Sprint::topSpeed, middleWings)},
    {"middle wings: gear at top speed", "", within(0), 7, of(&Sprint::topGear, middleWings)},
    {"no traction control: to 100 km/h", "s", moreThan(of(&Sprint::to100, lowWings)), 2.98f,
     of(&Sprint::to100, lowWings, 0)},

    {"braking from 352 km/h: time", "s", within(8), 3.4f, of(&Stop::time, 352 * kmh)},
    {"braking from 352 km/h: distance", "m", within(8), 128, of(&Stop::distance, 352 * kmh)},
    {"braking from 352 km/h: at first", "g", within(8), 6.0f, of(&Stop::atFirst, 352 * kmh)},
    {"braking from 352 km/h: half a second later", "g", within(8), 4.8f,
     of(&Stop::afterHalfASecond, 352 * kmh)},
    {"braking from 300 km/h: distance", "m", within(8), 105, of(&Stop::distance, 300 * kmh)},
    {"braking from 200 km/h: distance", "m", within(8), 61, of(&Stop::distance, 200 * kmh)},
    {"braking from 100 km/h: distance", "m", within(8), 20, of(&Stop::distance, 100 * kmh)},
    {"no anti-lock from 100 km/h: distance", "m", moreThan(of(&Stop::distance, 100 * kmh)), 25,
     of(&Stop::distance, 100 * kmh, 0)},
    {"no anti-lock from 100 km/h: speed of the wheels", "rad/s", atMost, 0,
     of(&Stop::wheelsThen, 100 * kmh, 0)},
    {"no anti-lock from 100 km/h: way aside", "m", atMost, 0.01f, of(&Stop::aside, 100 * kmh, 0)},

    {"low wings: downforce at 80 m/s", "N", within(2), 11330, of(&AirForces::downforce, 80, lowWings)},
    {"middle wings: downforce at 80 m/s", "N", within(2), 11900, of(&AirForces::downforce, 80, middleWings)},
    {"high wings: downforce at 80 m/s", "N", within(2), 12300, of(&AirForces::downforce, 80, highWings)},
    {"low wings: drag at 90 m/s", "N", within(2), 5600, of(&AirForces::drag, 90, lowWings)},
    {"middle wings: drag at 90 m/s", "N", within(2), 5800, of(&AirForces::drag, 90, middleWings)},
    {"high wings: drag at 90 m/s", "N", within(2), 6150, of(&AirForces::drag, 90, highWings)},

    {"low wings: bend at 25 m/s", "g", within(8), 1.95f, of(&SteadyBend::acceleration, 25, lowWings)},
    {"low wings: bend at 50 m/s", "g", within(8), 2.6f, of(&SteadyBend::acceleration, 50, lowWings)},
    {"low wings: bend at 80 m/s", "g", within(8), 3.9f, of(&SteadyBend::acceleration, 80, lowWings)},
    {"middle wings: bend at 25 m/s", "g", within(8), 1.85f, of(&SteadyBend::acceleration, 25, middleWings)},
    {"middle wings: bend at 50 m/s", "g", within(8), 2.6f, of(&SteadyBend::acceleration, 50, middleWings)},
    {"middle wings: bend at 80 m/s", "g", within(8), 3.9f, of(&SteadyBend::acceleration, 80, middleWings)},
    {"high wings: bend at 25 m/s", "g", within(8), 1.98f, of(&SteadyBend::acceleration, 25, highWings)},
    {"high wings: bend at 50 m/s", "g", within(8), 2.7f, of(&SteadyBend::acceleration, 50, highWings)},
    {"high wings: bend at 80 m/s", "g", within(8), 4.1f, of(&SteadyBend::acceleration, 80, highWings)},
    {"high wings hold more than low ones: bend at 80 m/s", "g",
     moreThan(of(&SteadyBend::acceleration, 80, lowWings)), 4.1f,
     of(&SteadyBend::acceleration, 80, highWings)},
    {"front slides first at 25 m/s: by", "of the steering", atLeast, 0.01f,
     of(&SteadyBend::rearAfterFront, 25, middleWings)},
    {"front slides first at 50 m/s: by", "of the steering", atLeast, 0.01f,
     of(&SteadyBend::rearAfterFront, 50, middleWings)},
    {"front slides first at 80 m/s: by", "of the steering", atLeast, 0.01f,
     of(&SteadyBend::rearAfterFront, 80, middleWings)},
    {"swerve at 20 m/s: swing back", "of the yaw rate", atMost, 0.1f, of(&Swerve::backSwing, 20)},
    {"swerve at 50 m/s: swing back", "of the yaw rate", atMost, 0.1f, of(&Swerve::backSwing, 50)},
    {"swerve at 90 m/s: swing back", "of the yaw rate", atMost, 0.1f, of(&Swerve::backSwing, 90)},
    {"swerve at 20 m/s: yaw rate 3 s later", "rad/s", atMost, 0.001f, of(&Swerve::yawRate, 20)},
    {"swerve at 50 m/s: yaw rate 3 s later", "rad/s", atMost, 0.001f, of(&Swerve::yawRate, 50)},
    {"swerve at 90 m/s: yaw rate 3 s later", "rad/s", atMost, 0.001f, of(&Swerve::yawRate, 90)},

    {"wall at 50 m/s and 20 degrees: overlap", "m", atMost, 0.2f, of(&ScrapedWall::overlap)},
    {"wall at 50 m/s and 20 degrees: speed kept", "of it", atLeast, 0.8f, of(&ScrapedWall::speedKept)},
    {"wall at 50 m/s and 20 degrees: upright", "", atLeast, 0.98f, of(&ScrapedWall::upright)},
    {"60 m/s against 50 m/s: change of momentum", "of it", atMost, 0.0001f, of(&Ramming::momentumError)},
    {"60 m/s against 50 m/s: gain of energy", "of it", atMost, 0, of(&Ramming::energyGain)},
    {"60 m/s against 50 m/s: then faster by", "m/s", within(8), 1.5f, of(&Ramming::speedTaken)},

    {"held at full throttle: movement", "m", atMost, 0, of(&HeldCar::movement)},
    {"held at full throttle: engine speed", "rad/s", within(0.01f), 1990, of(&HeldCar::engineSpeed)},
    {"the same run again: difference", "bytes", atMost, 0, of(&Repetition::difference)},

    {"AI braking at 90 m/s", "m/s2", within(8), 52, of(&AIBraking::deceleration, 90)},
    {"AI braking at 50 m/s", "m/s2", within(8), 47, of(&AIBraking::deceleration, 50)},
    {"AI braking at 15 m/s", "m/s2", within(8), 41, of(&AIBraking::deceleration, 15)},
    {"AI in a bend of 12 m: way off the line", "m", atMost, 2, of(&AIBend::aside, 12)},
    {"AI in a bend of 25 m: way off the line", "m", atMost, 2, of(&AIBend::aside, 25)},
    {"AI in a bend of 60 m: way off the line", "m", atMost, 2, of(&AIBend::aside, 60)},
    {"AI in a bend of 120 m: way off the line", "m", atMost, 2, of(&AIBend::aside, 120)},
    {"AI on a straight at 90 m/s: weaving", "m", atMost, 0.1f, of(&AIStraight::aside, 90)},
};

class DrivingFigures : public ::testing::TestWithParam<Figure> {};

TEST_P(DrivingFigures, AreReached) {
    const auto& [name, unit, accepted, wanted, measure] = GetParam();
    std::map<i32, f32> reached;
    for (const i32 hz : {50, 60}) {
        SCOPED_TRACE(hz);
        const f32 figure = reached[hz] = measure(hz);
        constexpr const char* rules[] = {"", "at most ", "at least ", ""};
        std::printf("%s: wanted %s%g %s, reached %g at %d Hz\n", name, rules[accepted.rule], wanted, unit,
                    figure, hz);
        switch (accepted.rule) {
            case Accepted::Within:
                EXPECT_NEAR(figure, wanted, wanted * accepted.tolerance);
                break;
            case Accepted::AtMost:
                EXPECT_LE(figure, wanted);
                break;
            case Accepted::AtLeast:
                EXPECT_GE(figure, wanted);
                break;
            case Accepted::MoreThan:
                EXPECT_GT(figure, accepted.other(hz));
        }
    }
    if (accepted.rule == Accepted::Within) {
        EXPECT_NEAR(reached[50], reached[60], wanted * 0.02f) << "the rates differ";
    }
}

INSTANTIATE_TEST_SUITE_P(Table, DrivingFigures, ::testing::ValuesIn(figures), [](const auto& row) {
    std::string name = row.param.name;
    std::ranges::replace_if(
        name, [](char c) { return !std::isalnum(c); }, '_');
    return name;
});

}  // namespace
}  // namespace corvanta
