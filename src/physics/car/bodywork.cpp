#include "physics/car/bodywork.h"

#include <algorithm>
#include <cmath>

#include "core/text/string.h"
#include "physics/car/car_ground.h"
#include "physics/car/suspension.h"
#include "physics/parameters/car_figures.h"

namespace corvanta {
namespace {

constexpr f32 wheelReach = 0.8f;          // m from a wheel's centre; closer hits count for the wheel
constexpr f32 throwUp = 2, throwOut = 1;  // m/s, of a piece that comes off
constexpr f32 clearedAfter = 60;          // s

f32 meanHeight(const CollisionGeometry& part) {
    f32 sum = 0;
    for (const v4f& point : part.points)
        sum += std::abs(point.y);
    return platform::safeDivide(sum, f32(part.points.size()));
}

}  // namespace

Bodywork::Bodywork(StringRef carName, const CarFigures& carFigures, const Suspension& carSuspension,
                   const GroundState& carGround, const RigidBodyState& carBody, CarDynamicsState& published)
    : pieces{LooseBody(String(carName, ".wheel_fl"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_fr"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_rr"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_rl"), 12, LooseWheel),
             LooseBody(String(carName, ".nose"), 8, LoosePart),
             LooseBody(String(carName, ".frontwing"), 10, LoosePart),
             LooseBody(String(carName, ".rearwing"), 10, LoosePart)},
      figures(carFigures),
      suspension(carSuspension),
      ground(carGround),
      body(carBody),
      car(published) {}

void Bodywork::TakeHit(v4f place, f32 speed) {
    bool isSide = true;
    const auto hit = [&](f32 strength, u32 part) {
        isSide = false;
        if (speed > strength)
            hitParts |= part;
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

void Bodywork::BreakHitParts(u32 breakable) {
    const u32 lost = hitParts & breakable & car.parts;
    hitParts = 0;
    if (!lost)
        return;
    Detach(lost);
    car.parts &= ~lost;
}

void Bodywork::Detach(u32 mask) {
    for (int i = 0; i < pieceCount; ++i) {
        const u32 part = 1u << i;
        if (!(mask & part) || !car.Has(part))
            continue;
        const v4f place = PlaceOf(i);
        const v4f outwards = i < wheelCount ? body.Right() * (isLeft(i) ? -throwOut : throwOut)
                                            : body.Forward() * (place.z < 0 ? -throwOut : throwOut);
        RigidBodyState piece = body;
        piece.position += body.ToWorld(place);
        piece.velocity = body.VelocityAt(piece.position) + outwards + v4f{0, throwUp, 0, 0};
        pieces[i].ComeOff(piece, i < wheelCount ? ground.wheelTriangles[i] : car.groundTriangle);
        car.parts &= ~part;
    }
    MeasureFootprint();
}

void Bodywork::Attach(u32 mask) {
    for (int i = 0; i < pieceCount; ++i) {
        if (!(mask & 1u << i))
            continue;
        pieces[i].GoBack();
        car.parts |= 1u << i;
        if (i < wheelCount)
            car.parts |= suspensionOf(i);
    }
    MeasureFootprint();
}

void Bodywork::ClearPieces(f32 dt) {
    for (LooseBody& piece : pieces)
        if (piece.resting && (piece.restTime += dt) >= clearedAfter)
            piece.state.active = piece.resting = 0;
}

void Bodywork::CarryPieces() {
    for (int i = 0; i < pieceCount; ++i)
        if (!pieces[i].piece.loose)
            pieces[i].piece.groundTriangle = i < wheelCount ? ground.wheelTriangles[i] : car.groundTriangle;
}

void Bodywork::UseFigures() {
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

void Bodywork::MeasureFootprint() {
    const WheelSet& shape = *figures.shape;
    footprint = {};
    if (!shape.geometry || shape.geometry->ChassisCol.points.empty())
        return;

    footprint = {0, 0, 0};
    const auto add = [this](f32 side, f32 front, f32 rear) {
        footprint = {std::max(footprint.halfWidth, side), std::max(footprint.front, front),
                     std::min(footprint.rear, rear)};
    };
    constexpr u32 partOfBox[] = {0, FrontWing, RearWing, Nose};
    for (int i = 0; i < 4; ++i)
        if (car.Has(partOfBox[i]))
            add(shape.boxes[i].max.x, shape.boxes[i].max.z, shape.boxes[i].min.z);
    for (int i = 0; i < wheelCount; ++i) {
        const CollisionGeometry* const wheel = pieces[i].part;
        const v4f size = wheel ? wheel->max : v4f(), place = PlaceOf(i);
        if (car.Has(1u << i))
            add(std::abs(place.x) + size.x, place.z + size.z, place.z - size.z);
    }
}

// Where a piece sits on the body, in the body's frame.
v4f Bodywork::PlaceOf(int piece) const {
    if (piece < wheelCount)
        return suspension.WheelCentre(piece);
    const CollisionGeometry* const part = pieces[piece].part;
    return part ? (part->min + part->max) * 0.5f : v4f();
}

}  // namespace corvanta
