#include "physics/car/car_dynamics.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 wheelReach = 0.8f;          // m from its centre, within which a hit meets a wheel
constexpr f32 throwUp = 2, throwOut = 1;  // m/s, of a piece that comes off
constexpr f32 clearedAfter = 60;          // s

f32 meanHeight(const CollisionGeometry& part) {
    f32 sum = 0;
    for (const v4f& point : part.points)
        sum += std::abs(point.y);
    return platform::safeDivide(sum, f32(part.points.size()));
}

}  // namespace

// In the body's frame. Speed in m/s, at which the car has run into something there.
void CarDynamics::TakeHit(v4f place, f32 speed) {
    bool isSide = true;
    const auto hit = [&](f32 strength, u32 part) {
        isSide = false;
        if (speed > strength)
            contacts.hitParts |= part;
    };
    if (place.z > 1.8f) {
        hit(7, FrontWing);
        hit(13, Nose);
    }
    if (place.z < -1.6f)
        hit(9, RearWing);
    for (int i = 0; i < wheelCount; ++i) {
        const v4f way = place - PlaceOf(i);
        if (std::hypot(way.x, way.z) < wheelReach) {
            hit(11, suspensionOf(i));
            hit(17, 1u << i);
        }
    }
    if (isSide)
        hit(10, place.x < 0 ? LeftFloor : RightFloor);
}

void CarDynamics::TakeDamage() {
    u32 lost = contacts.hitParts & partChecks & telemetry.parts;
    contacts.hitParts = 0;
    if (!lost || ghostModel)
        return;
    // Wheels come off only where that may end a race, or where a mode checks parts without the rule.
    if (options.damage && !options.damageRetire)
        lost &= ~Wheels;
    DetachPieces(lost);
    telemetry.parts &= ~lost;
}

void CarDynamics::DetachPieces(u32 mask) {
    for (int i = 0; i < pieceCount; ++i) {
        const u32 part = 1u << i;
        if (!(mask & part) || !Has(part))
            continue;
        const v4f place = PlaceOf(i);
        const v4f outwards = i < wheelCount ? state.Right() * (isLeft(i) ? -throwOut : throwOut)
                                            : state.Forward() * (place.z < 0 ? -throwOut : throwOut);
        RigidBodyState body = state;
        body.position += state.ToWorld(place);
        body.velocity = state.VelocityAt(body.position) + outwards + v4f{0, throwUp, 0, 0};
        pieces[i].ComeOff(body, i < wheelCount ? ground.triangles[i] : telemetry.groundTriangle);
        telemetry.parts &= ~part;
    }
    MeasureFootprint();
}

void CarDynamics::AttachPieces(u32 mask) {
    for (int i = 0; i < pieceCount; ++i) {
        if (!(mask & 1u << i))
            continue;
        pieces[i].GoBack();
        telemetry.parts |= 1u << i;
        if (i < wheelCount)
            telemetry.parts |= suspensionOf(i);
    }
    MeasureFootprint();
}

void CarDynamics::ResetDamageAndTyres() {
    AttachPieces(AllParts);
    telemetry.parts = AllParts;
    RenewTyres();
    RenewBrakes();
}

void CarDynamics::ClearPieces(f32 dt) {
    for (LooseBody& piece : pieces)
        if (piece.resting && (piece.restTime += dt) >= clearedAfter)
            piece.state.active = piece.resting = 0;
}

void CarDynamics::FitPieces() {
    static const CarGeometry unknown;
    const WheelSet& shape = *figures.shape;
    const CarGeometry& geometry = shape.geometry ? *shape.geometry : unknown;
    const CollisionGeometry* const parts[] = {shape.frontWheel,     shape.frontWheel,  shape.rearWheel,
                                              shape.rearWheel,      &geometry.NoseCol, &geometry.FrontWingCol,
                                              &geometry.RearWingCol};
    for (int i = 0; i < pieceCount; ++i) {
        pieces[i].part = parts[i];
        pieces[i].height = i < wheelCount ? 0.33f : meanHeight(*parts[i]);
    }
}

// Where a piece sits on the body, in its frame.
v4f CarDynamics::PlaceOf(int piece) const {
    if (piece < wheelCount)
        return suspension.mounts[piece] - v4f{0, telemetry.travel[piece], 0, 0};
    const CollisionGeometry* const part = pieces[piece].part;
    return part ? (part->min + part->max) * 0.5f : v4f();
}

}  // namespace corvanta
