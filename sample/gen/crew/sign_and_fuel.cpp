// The men whose work lasts as long as the refuelling. Their animations skip ahead, so they don't breathe.

#include "sample/gen/common/shaping.h"
#include "sample/gen/crew/equipment.h"
#include "sample/gen/crew/worker.h"

namespace corvanta::samplegen::crew {
namespace {

// A cubic Bezier curve.
struct HoseCurve {
    v4f at(f32 t) const {
        const f32 u = 1 - t;
        return p[0] * (u * u * u) + p[1] * (3 * u * u * t) + p[2] * (3 * u * t * t) + p[3] * (t * t * t);
    }
    Matrix frameAt(f32 t) const {  // it runs along z
        constexpr f32 step = 0.01f;
        return placed(at(t), Matrix::FromDirections(unit(at(t + step) - at(t - step)), {0, 1, 0, 0}));
    }

    v4f p[4];
};

HoseCurve hoseFrom(const Matrix& nozzle) {
    const v4f start = v4f{0, 0, 0.03f - nozzleLength, 1} * nozzle,
              outlet = point(fuelRigOutlet) * fuelRigPlace();
    return {{start, start - nozzle.r2 * 0.6f, outlet + fuelRigPlace().r2 * 0.7f, outlet}};
}

}  // namespace

void stageSign(Timeline& timeline, const PoseBook& poses, const PitChoreography& plan) {
    constexpr f32 turnsBeforeHold = 2, liftSeconds = 0.4f;
    const f32 hold = signArriveTime + signSpeed * (plan.holdTime - plan.arriveTime);
    const f32 turn = std::min(hold, plan.signReleaseTime) - turnsBeforeHold, release = plan.signReleaseTime;

    Worker man(poses, 0, "upright", {1.25f, 3.6f + signSetBack, -145});
    man.acting.liveliness = 0;
    man.take("stoop", signArriveTime - 1, signArriveTime).take("upright", release, release + liftSeconds);
    const auto pitched = [&](f32 degrees, f32 height) {
        return man.carrying(placed({0.05f, height, 0.16f}, turned(degrees, 0)));
    };
    const Place pole = moving({{signArriveTime - 1, pitched(-8, 1.08f)},
                               {signArriveTime, pitched(-6, 0.92f)},
                               {release, pitched(-6, 0.92f)},
                               {release + liftSeconds, pitched(-62, 1.12f)}});
    timeline.addTrack(signTrack, signRig(), [=](f32 time) {
        const Matrix held = pole(time);
        const f32 heading = 180 + 180 * smoothStep(turn, turn + 0.5f, time);
        return std::vector{held, placed(v4f{0, 0, signPoleLength, 1} * held, turned(0, heading))};
    });
    Actor& actor = man.enter(timeline, signManTrack);
    actor.reach({Right, 0, always, pole});
    actor.reach({Left, 0, always, carriedBy(pole, placed({0, 0, 0.24f}))});
}

Matrix fuelRigPlace() { return placed({3.3f, 0, -0.3f}, turned(0, -90)); }

// The refuellers take no step: the car may leave as soon as the nozzle is off.
void stageFuel(Timeline& timeline, const PoseBook& poses) {
    constexpr v4f filler{0.26f, 0.58f, -0.36f}, towardsFiller{-0.95f, -0.3f, -0.2f},
        drawnBack{0.42f, 0.2f, 0.04f};
    constexpr f32 on = fuelArriveTime - 0.1f, seconds = 0.4f;
    const Matrix aim = Matrix::FromDirections(unit(towardsFiller), {0, 1, 0, 0});
    const Place connected = fixedAt(placed(filler, aim)), away = fixedAt(placed(filler + drawnBack, aim));
    const Place nozzle = moving(
        {{on, away}, {on + seconds, connected}, {fuelHoldTime, connected}, {fuelHoldTime + seconds, away}});
    timeline.addProp(nozzleTrack, Rig::OfOneBone(), nozzle);
    timeline.addTrack(hoseTrack, hoseRig(), [nozzle, count = hoseRig().bones.size()](f32 time) {
        const HoseCurve hose = hoseFrom(nozzle(time));
        std::vector<Matrix> bones;
        for (size_t i = 0; i < count; i++)
            bones.push_back(turned(90, 0) * hose.frameAt(f32(i) / f32(count - 1)));
        return bones;
    });

    const auto enter = [&](const char* track, Worker::Spot spot) -> Actor& {
        Worker man(poses, 0, "brace", spot);
        man.acting.liveliness = 0;
        man.take("push", on, on + seconds).take("brace", fuelHoldTime, fuelHoldTime + seconds);
        return man.enter(timeline, track);
    };
    Actor& fuelMan = enter(fuelManTrack, {1.36f, 0.16f, -135});
    Actor& hoseMan = enter(hoseManTrack, {2.15f, 0.26f, -140});
    for (const Side side : {Left, Right}) {
        const v4f handle{0.09f, nozzleHandleHeight, nozzleHandles[side == Left]};
        fuelMan.reach({side, 0, always, carriedBy(nozzle, placed(handle, turned(0, -90)))});
        hoseMan.reach({side, 0, always, [nozzle, side](f32 time) {
                           return placed({-0.05f, -0.06f, 0}) *
                                  hoseFrom(nozzle(time)).frameAt(side == Left ? 0.42f : 0.28f);
                       }});
    }
}

}  // namespace corvanta::samplegen::crew
