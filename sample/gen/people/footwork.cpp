#include "sample/gen/people/footwork.h"

#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen::people {

namespace {

constexpr f32 longestStep = 0.64f;                     // metres from one foot to the other
constexpr f32 slowestBeat = 0.5f, fastestBeat = 0.2f;  // seconds from one step to the next
constexpr f32 shareInAir = 0.8f;                       // of a beat
constexpr f32 shareAhead = 0.5f;  // of a beat: from landing until the body is above the foot
constexpr f32 pushOffAngle = 42, heelStrikeAngle = 20;  // of a full step
constexpr f32 pushOffSeconds = 0.26f, rollDownSeconds = 0.11f;

// How far a foot is from where it should be; a turn counts by how far it moves the toes.
f32 misplacement(const Matrix& is, const Matrix& wanted) {
    return length(wanted.r3 - is.r3) + standard::toe * length(wanted.r2 - is.r2);
}

}  // namespace

Footwork::Footwork(const Acting& acting, f32 scale, f32 duration) {
    constexpr f32 tolerance = 0.004f, glance = 1.0f / 30;
    // The stance is that of the pose which the figure is going into.
    const auto wanted = [&](Side side, f32 now, f32 then) {
        const Pose::Foot& foot = KeySpan(acting.keys, now).to->pose.feet[side];
        return placed(v4f{signOf(side) * foot.out, 0, foot.ahead} * scale,
                      turned(0, signOf(side) * foot.splay)) *
               acting.groundAt(then);
    };
    Matrix planted[2];
    for (const Side side : {Left, Right})
        planted[side] = first[side] = wanted(side, -1, 0);

    Side next = Right;
    for (f32 time = 0; time < duration;) {
        const f32 speed =
            length(acting.groundAt(time + slowestBeat).r3 - acting.groundAt(time).r3) / slowestBeat;
        const f32 beat = std::clamp(longestStep * scale / std::max(speed, 0.1f), fastestBeat, slowestBeat);
        const f32 land = time + beat * shareInAir;
        const auto target = [&](Side side) { return wanted(side, time, land + beat * shareAhead); };
        const auto isOff = [&](Side side) { return misplacement(planted[side], target(side)) > tolerance; };
        const Side side = isOff(next) ? next : Side(1 - next);
        if (!isOff(side)) {
            time += glance;
            continue;
        }
        steps[side].push_back({time, land, planted[side], target(side)});
        planted[side] = steps[side].back().to;
        next = Side(1 - side);
        time += beat;
    }
}

Footwork::Foot Footwork::at(Side side, f32 time) const {
    Foot foot{first[side]};
    for (const Step& step : steps[side]) {
        const v4f way = step.to.r3 - step.from.r3;
        const f32 stride =
            std::clamp(dot(way, step.to.r2) / (1.6f * longestStep), 0.0f, 1.0f);  // forwards only
        const f32 pushOff = smoothStep(step.lift - pushOffSeconds, step.lift + 0.08f, time) *
                            smoothStep(step.land - 0.05f, step.lift + 0.08f, time);
        const f32 strike = smoothStep((step.lift + step.land) / 2, step.land, time) *
                           smoothStep(step.land + rollDownSeconds, step.land, time);
        foot.heel += stride * (pushOffAngle * pushOff - heelStrikeAngle * strike);

        if (time >= step.land) {
            foot.sole = step.to;
        } else if (time > step.lift) {
            const f32 arc = std::sin(pi * (time - step.lift) / (step.land - step.lift));
            const f32 clearance =
                std::min(0.25f * misplacement(step.from, step.to), 0.04f) + std::abs(way.y) / 2;
            foot.sole = blend(step.from, step.to, smoothStep(step.lift, step.land, time));
            foot.sole.r3.y += clearance * arc;
            foot.unload = arc * arc * clearance / (0.04f + std::abs(way.y) / 2);
        }
    }
    return foot;
}

}  // namespace corvanta::samplegen::people
