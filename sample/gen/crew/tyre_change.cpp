// The jacks, the wheel teams and the man who wipes the visor. Times count from the car's arrival.

#include "sample/gen/common/shaping.h"
#include "sample/gen/crew/equipment.h"
#include "sample/gen/crew/worker.h"
#include "sample/gen/people/props.h"

namespace corvanta::samplegen::crew {
namespace {

constexpr v4f frontHub{0.73f, 0.325f, 1.705f}, rearHub{0.71f, 0.325f, -1.395f};
constexpr f32 wheelRadius = 0.33f;

// One end of the car on its jack.
struct Jacking {
    f32 heightAt(f32 seconds) const {
        constexpr f32 lift = 0.07f, drop = 5.3f;
        return lift * smoothStep(rise, rise + 0.35f, seconds) * smoothStep(drop + 0.25f, drop, seconds);
    }

    f32 z;     // of the jack's toe
    f32 rise;  // when it begins
};
constexpr Jacking frontJacking{2.5f, 0.6f}, rearJacking{-1.75f, 1.05f};

Place jackedCar(f32 arrival) {
    return [arrival](f32 time) {
        const f32 front = frontJacking.heightAt(time - arrival), rear = rearJacking.heightAt(time - arrival);
        const f32 slope = (front - rear) / (frontJacking.z - rearJacking.z);
        return placed({0, rear - slope * rearJacking.z, 0}, turned(-slope * 180 / pi, 0));
    };
}

constexpr f32 jackAxleAhead = 1.05f, jackReach = jackAxleAhead + jackToe;  // of its man

void stageJack(Timeline& timeline, const Worker& man, const char* manTrack, const char* jackTrack,
               Jacking jacking, f32 arrival) {
    const Place jack = [=, axle = man.carrying(placed({0, jackWheelRadius, jackAxleAhead}))](f32 time) {
        return turned(-std::asin(jacking.heightAt(time - arrival) / jackToe) * 180 / pi, 0) * axle(time);
    };
    timeline.addProp(jackTrack, Rig::OfOneBone(), jack);
    Actor& actor = man.enter(timeline, manTrack);
    for (const Side side : {Left, Right})
        actor.reach(
            {side, 0, always, carriedBy(jack, acrossGrip(side, jackHandle + v4f{0.17f * signOf(side)}))});
}

void stageJacks(Timeline& timeline, const PoseBook& poses, f32 arrival) {
    const f32 frontZ = frontJacking.z + jackReach, rearZ = rearJacking.z - jackReach;
    Worker front(poses, arrival, "ready", {0, frontZ + 0.45f, 180});
    front.go({0, frontZ, 180}, 0.1f, 0.6f).take("stoop", 0.5f, 0.95f);
    front.go({0.3f, frontZ + 0.9f, 195}, 5.6f, 6.25f).go({2, frontZ + 1.3f, 235}, 6.25f, 7.3f);
    stageJack(timeline, front, crew_track::frontJackMan, crew_track::frontJack, frontJacking, arrival);

    Worker rear(poses, arrival, "ready", {1.45f, rearZ - 1.2f, 0});
    rear.go({0.3f, rearZ - 0.7f, 0}, -0.05f, 0.6f).go({0, rearZ, 0}, 0.6f, 1.05f).take("stoop", 1, 1.4f);
    rear.go({0.2f, rearZ - 0.9f, 0}, 5.7f, 6.7f);
    stageJack(timeline, rear, crew_track::rearJackMan, crew_track::rearJack, rearJacking, arrival);
}

// Three men at a wheel on the right. The old wheel leaves towards the car's nearer end, and the new one comes
// from its middle.
class WheelTeam {
public:
    WheelTeam(Timeline& stage, const PoseBook& book, f32 arrivalTime, v4f wheel,
              const crew_track::Wheel& names)
        : timeline(stage),
          poses(book),
          arrival(arrivalTime),
          hub(wheel),
          end(wheel.z > 0 ? 1 : -1),
          tracks(names),
          seated(carriedBy(jackedCar(arrival), placed(hub))),
          clear(carriedBy(seated, placed({0.36f, 0, 0}))) {}

    void stageGun() const {
        constexpr f32 nut = 0.12f;  // from the wheel's middle
        Worker man(poses, arrival, "squat", spot(0.94f, 0, 0));
        man.take("low", 0.1f, 0.5f).take("squat", 1.05f, 1.4f).go(spot(1.42f, 0, 0), 1.25f, 1.75f);
        man.go(spot(0.94f, 0, 0), 3.3f, 3.85f).take("low", 3.7f, 4.1f).take("signal", 4.85f, 5.25f);
        man.go(spot(1.4f, 0, 0), 5.9f, 6.6f).take("ready", 5.9f, 6.5f);

        const Place held = man.carrying(placed({0.1f, 0.68f, 0.3f}, turned(-125, -10)));
        const Place onNut =
            carriedBy(seated, placed({nut - wheelGunSocket.y, -wheelGunSocket.z, 0}, turned(-90, -90)));
        const Place gun = keyed({{0.1f, held},
                                 {0.5f, onNut},
                                 {1.05f, onNut},
                                 {1.4f, held},
                                 {3.7f, held},
                                 {4.1f, onNut},
                                 {4.7f, onNut},
                                 {5.05f, held}});
        timeline.addProp(tracks.gun, Rig::OfOneBone(), gun);
        Actor& actor = man.enter(timeline, tracks.gunMan);
        actor.reach({Right, 0, always, gun});
        actor.reach({Left, 0, arrival + 4.85f, carriedBy(gun, wheelGunSecondGrip())});
    }

    void stageOldWheel() const {
        constexpr f32 ahead = 0.58f;  // of the man
        Worker man(poses, arrival, "ready", spot(0.95f, 0.8f, -35));
        man.go(spot(0.4f, 0.93f, -90), 0.05f, 0.75f).take("low", 0.5f, 1).take("stoop", 1.75f, 2.3f);
        man.go(spot(0.7f, 1.12f, -90), 1.6f, 2.4f).go(spot(1.5f, 1.2f, -90), 2.4f, 3.4f);
        man.take("squat", 3.4f, 3.9f).take("upright", 4.5f, 5.3f);

        const Matrix upright = turned(0, -spot(0, 0, -90).heading);
        const Place carried = man.carrying(placed({0, 0.56f, ahead}, upright));
        const Place down = fixedAt(placed({0, wheelRadius, ahead}, upright) * man.groundAt(always));
        const Place wheel =
            keyed({{1.45f, seated}, {1.8f, clear}, {2.3f, carried}, {3.4f, carried}, {3.9f, down}});
        timeline.addProp(tracks.oldWheel, Rig::OfOneBone(), wheel);
        Actor& actor = man.enter(timeline, tracks.offMan);
        for (const Side side : {Left, Right}) {
            const Matrix grip =
                placed({-end * signOf(side) * 0.17f, 0.2f, end * 0.22f}, turned(-end * 45, 0) * upright);
            actor.reach({side, arrival + 1, arrival + 4.3f, carriedBy(wheel, grip)});
        }
    }

    void stageNewWheel() const {
        Worker man(poses, arrival, "squat", spot(1.3f, -0.72f, 0));
        man.take("stoop", 1.5f, 2).go(spot(0.66f, -0.52f, 38), 2, 3).take("low", 2.35f, 2.9f);
        man.take("ready", 3.3f, 3.8f).go(spot(1.35f, -0.7f, 10), 3.35f, 4.2f).take("upright", 5.3f, 6.1f);

        const auto before = [&](f32 height) {
            return fixedAt(placed({hub.x + 0.76f, height, hub.z - end * 0.64f}));
        };
        const Place wheel = keyed({{1.5f, before(wheelRadius)},
                                   {2, before(0.55f)},
                                   {2.1f, before(0.55f)},
                                   {2.85f, clear},
                                   {3.2f, seated}});
        timeline.addProp(tracks.newWheel, Rig::OfOneBone(), wheel);
        Actor& actor = man.enter(timeline, tracks.onMan);
        const Side leading = end > 0 ? Right : Left;
        actor.reach({leading, 0, arrival + 3.25f,
                     carriedBy(wheel, placed({0.15f, 0.32f, end * 0.1f}, turned(0, 0)))});
        actor.reach({Side(1 - leading), 0, arrival + 3.25f,
                     carriedBy(wheel, placed({0.15f, 0.2f, -end * 0.27f}, turned(-90, 0)))});
    }

private:
    // From the hub: outwards, and towards the car's end. With a turn of 0 the man faces the car's side.
    Worker::Spot spot(f32 out, f32 along, f32 turn) const {
        return {hub.x + out, hub.z + end * along, end * turn - 90};
    }

    Place keyed(std::vector<PlaceKey> keys) const {
        for (PlaceKey& key : keys)
            key.time += arrival;
        return moving(std::move(keys));
    }

    Timeline& timeline;
    const PoseBook& poses;
    const f32 arrival;
    const v4f hub;
    const f32 end;  // 1 in front, -1 behind
    const crew_track::Wheel& tracks;
    const Place seated, clear;  // the wheel on its axle, and just off it
};

void stageVisor(Timeline& timeline, const PoseBook& poses, f32 arrival) {
    const Worker::Spot waiting{-1.8f, 0.05f, 110};
    Worker man(poses, arrival, "ready", waiting);
    man.go({-0.95f, 0.28f, 90}, 0.4f, 1.3f)
        .take("lean", 1.1f, 1.7f)
        .take("upright", 3.6f, 4.3f)
        .go(waiting, 3.9f, 5);
    const Place cloth = [](f32 time) { return placed({-0.17f + 0.05f * std::sin(time * 14), 0.84f, 0.2f}); };
    man.enter(timeline, crew_track::visorMan).reach({Right, arrival + 1.8f, arrival + 3.5f, cloth});
}

}  // namespace

Rig markerRig() {
    Rig rig = Rig::OfOneBone();
    rig.markers = {{crew_marker::frontAxle, "root", frontHub},
                   {crew_marker::rearAxle, "root", rearHub},
                   {crew_marker::nose, "root", {0, 0.3f, 1.3f}},
                   {crew_marker::body, "root", {}}};
    return rig;
}

void stageTyres(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan) {
    timeline.addProp(crew_track::car, Rig::OfOneBone(), jackedCar(plan.arriveTime));
    stageJacks(timeline, poses, plan.arriveTime);
    stageVisor(timeline, poses, plan.arriveTime);
    for (const WheelTeam& team :
         {WheelTeam(timeline, poses, plan.arriveTime, frontHub, crew_track::frontWheel),
          WheelTeam(timeline, poses, plan.arriveTime, rearHub, crew_track::rearWheel)}) {
        team.stageGun();
        team.stageOldWheel();
        team.stageNewWheel();
    }
}

// The nose is changed once the car is down again and the front jack has gone.
void stageNose(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan) {
    constexpr v4f noseMiddle{0, 0.36f, 2};
    constexpr f32 workZ = 3.05f, ahead = workZ - noseMiddle.z;
    const f32 arrival = plan.arriveTime;
    const Place seated = carriedBy(jackedCar(arrival), placed(noseMiddle));
    const auto held = [](f32 height) { return placed({0, height, ahead}, turned(0, 180)); };
    const auto takeHold = [](Actor& actor, const Place& nose, f32 from, f32 until) {
        for (const Side side : {Left, Right})
            actor.reach({side, from, until,
                         carriedBy(nose, placed({-0.12f * signOf(side), -0.1f, 0.64f}, turned(0, 180)))});
    };

    Worker off(poses, arrival, "ready", {-2.6f, 4.3f, 130});
    off.go({0, workZ, 180}, 6, 7.5f).take("low", 7.2f, 7.7f).go({0, workZ + 0.6f, 180}, 8.1f, 8.8f);
    off.take("stoop", 8.5f, 9).go({-2.4f, 4.2f, 200}, 8.8f, 10.3f).go({-3.4f, 2.4f, 180}, 10.3f, 11.9f);
    off.take("low", 11.9f, 12.5f).take("upright", 13, 13.8f);
    const Place offLow = off.carrying(held(noseMiddle.y)), offHigh = off.carrying(held(0.85f));
    const Place oldNose = moving({{arrival + 7.7f, seated},
                                  {arrival + 8.1f, offLow},
                                  {arrival + 8.5f, offLow},
                                  {arrival + 9, offHigh},
                                  {arrival + 11.9f, offHigh},
                                  {arrival + 12.5f, offLow}});
    timeline.addProp(crew_track::oldNose, Rig::OfOneBone(), oldNose);
    takeHold(off.enter(timeline, crew_track::noseOffMan), oldNose, arrival + 7.8f, arrival + 12.8f);

    Worker on(poses, arrival, "low", {1.5f, 7.9f, 180});
    on.take("stoop", 7.2f, 7.8f).go({0, 6.2f, 180}, 7.7f, 9.2f).go({0, workZ + 0.45f, 180}, 9.2f, 10.9f);
    on.take("low", 10.4f, 11).go({0, workZ, 180}, 10.9f, 11.6f).take("upright", 12, 12.6f);
    on.go({0.2f, 4.2f, 180}, 12.2f, 13.1f).go({1.3f, 6.2f, 200}, 13.1f, 14.3f);
    const Place onLow = on.carrying(held(noseMiddle.y)), onHigh = on.carrying(held(0.85f));
    const Place newNose = moving({{arrival + 7.2f, onLow},
                                  {arrival + 7.8f, onHigh},
                                  {arrival + 10.4f, onHigh},
                                  {arrival + 11, onLow},
                                  {arrival + 11.6f, onLow},
                                  {arrival + 11.7f, seated}});
    timeline.addProp(crew_track::newNose, Rig::OfOneBone(), newNose);
    takeHold(on.enter(timeline, crew_track::noseOnMan), newNose, 0, arrival + 11.9f);

    const Worker::Spot waiting{-2.8f, 0.45f, 90};
    Worker screws(poses, arrival, "ready", waiting);
    screws.go({-0.76f, 0.92f, 60}, 5.4f, 6.8f).take("lean", 6.6f, 7.1f).take("ready", 8, 8.6f);
    screws.take("lean", 11.1f, 11.6f).take("upright", 12.7f, 13.2f).go({-1.9f, 0.55f, 80}, 12.9f, 14);
    const Place key = [](f32 time) {
        return placed({-0.17f, 0.66f, 1.24f}, turned(0, 40 * std::sin(time * 16)));
    };
    Actor& screwMan = screws.enter(timeline, crew_track::noseScrewMan);
    screwMan.reach({Right, arrival + 7.1f, arrival + 7.9f, key});
    screwMan.reach({Right, arrival + 11.7f, arrival + 12.6f, key});
}

}  // namespace corvanta::samplegen::crew
