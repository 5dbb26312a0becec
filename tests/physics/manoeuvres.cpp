#include "tests/physics/manoeuvres.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <numeric>

#include "core/maths/trigonometry.h"
#include "physics/car/car_state_buffer.h"
#include "tests/support/flat_ground.h"
#include "tests/support/line_follower.h"

namespace corvanta {
namespace {

f32 farthest(std::span<const f32> values, f32 wanted) {
    return std::ranges::max(values, {}, [wanted](f32 value) { return std::abs(value - wanted); });
}

f32 horizontal(v4f v) { return std::hypot(v.x, v.z); }

f32 energyOf(const ReferenceCar& car) {
    const RigidBodyState& body = car.state;
    const v4f turn = body.ToBody(body.angularVelocity);
    const v4f spin{turn.x * car.inertia.x, turn.y * car.inertia.y, turn.z * car.inertia.z, 0};
    return car.mass * (gravity * body.position.y + dot(body.velocity, body.velocity) / 2) +
           dot(turn, spin) / 2;
}

// A square of road that rises along x and z.
samplegen::GroundMesh slope(f32 alongX, f32 alongZ) {
    samplegen::GroundMesh ground;
    for (const auto& [x, z] : {std::pair{-50.0f, -50.0f}, {50, -50}, {50, 50}, {-50, 50}})
        ground.vertices.push_back({x, x * alongX + z * alongZ, z, 0});
    ground.add(0, 1, 2, samplegen::Tarmac, 255);
    ground.add(0, 2, 3, samplegen::Tarmac, 255);
    ground.linkNeighbours();
    return ground;
}

// Each section ends where the next one begins, and has its own speed.
std::vector<BendRecord> sectionsOf(const TrackLine& line, const std::vector<std::pair<int, f32>>& starts) {
    std::vector<BendRecord> sections;
    for (size_t i = 0; i < starts.size(); ++i) {
        const int end = i + 1 < starts.size() ? starts[i + 1].first : line.pointCount - 1;
        sections.emplace_back(int(i), line, line, line, starts[i].first, end, false).speeds[3] =
            starts[i].second;
    }
    return sections;
}

}  // namespace

Standing::Standing(i32 hz) {
    DrivenCar drive(hz);
    while (drive.time < 5) {
        drive.Step();
        if (drive.time > 2)
            restlessness = std::max({restlessness, drive.Speed(), std::abs(drive.YawRate())});
    }
    const std::span<const f32> loads = drive.car.telemetry.load;
    height = drive.car.state.position.y;
    travel = farthest(drive.car.telemetry.travel, 0.2031f);
    frontLoad = farthest(loads.first(2), 1341);
    rearLoad = farthest(loads.last(2), 1639);
    load = std::accumulate(loads.begin(), loads.end(), 0.0f);
    drift = horizontal(drive.car.state.position);
}

Drop::Drop(i32 hz) {
    DrivenCar drive(hz);
    drive.car.state.position.y += 0.3f;
    const f32 first = energyOf(drive.car);
    while (drive.time < 3) {
        drive.Step();
        energyGain = std::max(energyGain, energyOf(drive.car) / first - 1);
        if (drive.Speed() >= 0.5f)
            restTime = drive.time;
    }
}

ParkedOnSlope::ParkedOnSlope(i32 hz) {
    const LoadedGround ground(slope(0.05f, 0.1f));
    DrivenCar drive(hz);
    drive.brake = 1;
    drive.Drive(1);
    const v4f settled = drive.car.state.position;
    while (drive.time < 20) {
        drive.Step();
        movement = std::max(movement, length(drive.car.state.position - settled));
    }
}

Sprint::Sprint(i32 hz, Wings wings, f32 tractionControl) {
    DrivenCar drive(hz, wings);
    drive.car.SetTractionLevel(tractionControl);
    drive.throttle = 1;
    while (drive.time < 60) {
        const f32 before = drive.Speed(), step = drive.cars.world.StepTime();
        drive.Step();
        for (const auto& [time, mark] :
             {std::pair{&to100, 100 * kmh}, {&to200, 200 * kmh}, {&to300, 300 * kmh}})
            if (before < mark && drive.Speed() >= mark)
                *time = drive.time - step * (drive.Speed() - mark) / (drive.Speed() - before);
    }
    topSpeed = drive.Speed() / kmh;
    topGear = drive.car.telemetry.gear;
}

Stop::Stop(i32 hz, f32 speed, i32 antiLock) {
    DrivenCar drive(hz, lowWings);
    drive.car.SetAntiLock(antiLock);
    drive.RollAt(speed);
    drive.brake = 1;
    const v4f start = drive.car.state.position, &position = drive.car.state.position;
    f32 before, way;
    do {
        before = drive.Speed();
        way = position.z;
        drive.Step();
        const f32 deceleration = -drive.car.telemetry.motion.z / gravity;
        if (drive.time < 0.2f)
            atFirst = std::max(atFirst, deceleration);
        if (drive.time < 0.51f) {
            afterHalfASecond = deceleration;
            wheelsThen = std::ranges::max(drive.car.telemetry.wheelSpeed);
        }
    } while (drive.Speed() >= 0.5f);

    const f32 moving = (before - 0.5f) / (before - drive.Speed());  // share of the last step
    time = drive.time - (1 - moving) * drive.cars.world.StepTime();
    distance = std::lerp(way, position.z, moving) - start.z;
    aside = std::abs(position.x - start.x);
}

AirForces::AirForces(i32 hz, f32 speed, Wings wings) {
    DrivenCar drive(hz, wings);
    drive.car.state.position.y = 50;
    drive.car.state.velocity = {0, 0, speed, 0};
    drive.car.ForceStage(drive.cars.world.subStepTime);
    drive.car.IntegrateStage(drive.cars.world.subStepTime);
    downforce = -drive.car.totalForce.y - drive.car.mass * gravity;
    drag = -drive.car.totalForce.z;
}

SteadyBend::SteadyBend(i32 hz, f32 speed, Wings wings) {
    DrivenCar drive(hz, wings);
    drive.RollAt(speed);
    const f32(&slip)[4] = drive.car.telemetry.slipAmount;
    f32 frontSlides = 1, rearSlides = 1;
    while (drive.time < 12) {
        drive.steering = drive.time / 12;
        drive.StepAt(speed);
        acceleration = std::max(acceleration, drive.YawRate() * drive.Speed() / gravity);
        if (slip[0] > 0 || slip[1] > 0)
            frontSlides = std::min(frontSlides, drive.steering);
        if (slip[2] > 0 || slip[3] > 0)
            rearSlides = std::min(rearSlides, drive.steering);
    }
    rearAfterFront = rearSlides - frontSlides;
}

Swerve::Swerve(i32 hz, f32 speed) {
    DrivenCar drive(hz);
    drive.RollAt(speed);
    f32 most = 0, least = 0;
    while (drive.time < 4) {
        drive.steering = drive.time < 1 ? 0.25f : 0;
        drive.StepAt(speed);
        most = std::max(most, drive.YawRate());
        least = std::min(least, drive.YawRate());
    }
    backSwing = -least / most;
    yawRate = std::abs(drive.YawRate());
}

HeldCar::HeldCar(i32 hz) {
    DrivenCar drive(hz);
    drive.car.Hold();
    drive.throttle = 1;
    for (int i = 0; i < 100; ++i)
        drive.Step();
    movement = horizontal(drive.car.state.position);
    engineSpeed = drive.car.telemetry.engineSpeed;
}

Repetition::Repetition(i32 hz) {
    using Bytes = std::array<u8, sizeof(CarStateBuffer)>;
    Bytes ends[2];
    for (Bytes& end : ends) {
        DrivenCar drive(hz);
        while (drive.time < 30) {
            drive.throttle = 0.5f + 0.5f * std::sin(drive.time);
            drive.brake = std::max(0.0f, std::sin(drive.time * 0.7f) - 0.8f);
            drive.steering = 0.6f * std::sin(drive.time * 1.7f);
            drive.Step();
        }
        CarStateBuffer state;
        drive.car.SaveState(state);
        end = std::bit_cast<Bytes>(state);
    }
    difference = std::inner_product(ends[0].begin(), ends[0].end(), ends[1].begin(), 0.0f, std::plus(),
                                    std::not_equal_to());
}

AIBraking::AIBraking(i32 hz, f32 speed) {
    DrivenCar drive(hz);
    drive.isAI = true;
    drive.RollAt(speed);
    drive.brake = 1;
    drive.Drive(0.2f);
    const f32 before = drive.Speed();
    drive.Drive(0.1f);
    deceleration = (before - drive.Speed()) / 0.1f;
}

AIBend::AIBend(i32 hz, f32 radius) {
    constexpr std::pair<f32, f32> speeds[] = {{12, 12}, {25, 19}, {60, 32}, {120, 54}};  // by radius
    constexpr int straight = 300, reserve = 20;
    const f32 speed = std::ranges::find(speeds, radius, &std::pair<f32, f32>::first)->second;
    const int bend = int(std::lround(radius * std::numbers::pi_v<f32>)), end = 2 * straight + bend;
    std::vector<v4f> points;
    v4f place;
    for (int i = 0; i <= end; ++i) {
        points.push_back(place);
        const f32 angle =
            std::numbers::pi_v<f32> * std::clamp((f32(i - straight) + 0.5f) / f32(bend), 0.0f, 1.0f);
        place += {std::sin(angle), 0, std::cos(angle), 0};
    }
    const TrackLine line("bend", points);
    const std::vector<BendRecord> sections = sectionsOf(line, {{0, 93}, {straight, speed}});

    DrivenCar drive(hz);
    LineFollower driver(line, LineFollower::Open, sections);
    driver.Place(drive.car);
    for (int i = 0; i < 60 * hz && driver.Way() < f32(end - reserve); ++i) {
        driver.Drive(drive.car);
        drive.cars.Step(1);
        aside = std::max(aside, std::abs(driver.Aside()));
    }
    if (driver.Way() < f32(end - reserve))
        aside = std::numeric_limits<f32>::infinity();
}

AIStraight::AIStraight(i32 hz, f32 speed) {
    std::vector<v4f> points(2000);
    for (int i = 0; i < int(points.size()); ++i)
        points[i].z = f32(i);
    const TrackLine line("straight", points);
    const std::vector<BendRecord> sections = sectionsOf(line, {{0, speed}});

    DrivenCar drive(hz);
    LineFollower driver(line, LineFollower::Open, sections);
    driver.Place(drive.car, 0, 1);
    drive.RollAt(speed);
    for (int i = 0; i < 10 * hz; ++i) {
        driver.Drive(drive.car);
        drive.cars.Step(1);
        if (i >= 9 * hz)
            aside = std::max(aside, std::abs(driver.Aside()));
    }
}

ScrapedWall::ScrapedWall(i32 hz) {
    constexpr f32 wall = 8, speed = 50, angle = 20 * 3.14159265f / 180;
    const FlatGround ground({{-200, -30, wall}, {0, -30, wall}, {200, -30, wall}});
    DrivenCar drive(hz);
    const RigidBodyState& body = drive.car.state;
    drive.car.PlaceAt({-15, 0, -50, 0}, angle);
    drive.RollAt(speed);
    drive.cars.world.subSteps = 1;  // to see all of them
    while (drive.time < 2) {
        if (speedKept == 0)
            drive.StepAt(speed);
        else
            drive.Step();
        for (const f32 z : {2.8f, -2.15f})
            for (const f32 x : {0.9f, -0.9f})
                overlap = std::max(overlap, (body.position + body.ToWorld({x, 0, z, 0})).x - wall);
        upright = std::min(upright, body.Up().y);
        if (drive.car.telemetry.contactKind == WallContact)
            speedKept = body.velocity.z / speed;
    }
}

Ramming::Ramming(i32 hz) {
    CarWorld cars(hz);
    ReferenceCar behind("car00"), ahead("car01");
    behind.state.velocity = {0, 0, 60, 0};
    ahead.PlaceAt({0, 0, 6, 0}, 0);
    ahead.state.velocity = {0, 0, 50, 0};

    const auto momentum = [&] {
        return behind.state.velocity * behind.mass + ahead.state.velocity * ahead.mass;
    };
    const auto energy = [&] { return energyOf(behind) + energyOf(ahead); };
    const f32 h = cars.world.subStepTime;
    for (f32 time = 0; time < 1; time += h) {
        const v4f momentumBefore = momentum();
        const f32 energyBefore = energy();
        behind.TouchCar(ahead);
        momentumError = std::max(momentumError, length(momentum() - momentumBefore) / length(momentumBefore));
        energyGain = std::max(energyGain, energy() / energyBefore - 1);
        if (speedTaken == 0 && behind.telemetry.contactKind == CarContact)
            speedTaken = ahead.state.velocity.z - behind.state.velocity.z;
        for (ReferenceCar* car : {&behind, &ahead})
            car->ForceStage(h);
        for (ReferenceCar* car : {&behind, &ahead})
            car->IntegrateStage(h);
    }
}

}  // namespace corvanta
