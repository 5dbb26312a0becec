#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"
#include "database/geometry/sod_mesh.h"
#include "physics/car/machine.h"

namespace corvanta {

// How hard two bodies have met; 0 when they didn't.
struct Impact {
    f32 impulse = 0;  // N s
    f32 speed = 0;    // m/s, at which they approached
};

namespace {

constexpr f32 slack = 0.01f;        // m of an overlap that are tolerated
constexpr f32 partingShare = 0.3f;  // of the rest, removed in each sub-step
constexpr f32 fastestTurn = 8;      // rad/s, after a contact
constexpr f32 farthestOut = 5;      // m beyond the walls

constexpr f32 carHeight = 1.5f;                      // m between cars that can touch
constexpr f32 pieceHeight = 1.2f, pieceSize = 0.3f;  // m

struct Material {
    f32 bounce, friction;
};
constexpr Material wall{0.1f, 0.3f}, bodywork{0.15f, 0.25f};

v4f level(v4f v) { return {v.x, 0, v.z, 0}; }

// A car's outline from above: a rectangle on the horizontal plane.
struct Outline {
    Outline(const RigidBodyState& body, const Footprint& footprint)
        : ahead(platform::safeNormalise(level(body.Forward()))),
          right{ahead.z, 0, -ahead.x, 0},
          centre(level(body.position) + ahead * ((footprint.front + footprint.rear) / 2)),
          halfWidth(footprint.halfWidth),
          halfLength((footprint.front - footprint.rear) / 2) {}

    // In the order of the wheels.
    v4f Corner(int i) const {
        return centre + right * (isLeft(i) ? -halfWidth : halfWidth) +
               ahead * (isFront(i) ? halfLength : -halfLength);
    }
    bool Holds(v4f point, f32 margin) const {
        const v4f way = point - centre;
        return std::abs(dot(way, right)) <= halfWidth + margin &&
               std::abs(dot(way, ahead)) <= halfLength + margin;
    }
    // The shortest way for the outline off a wall whose end it holds, but not through the rest of the wall.
    v4f WayOff(const SodWallEnd& end) const {
        const auto wayOff = [&](v4f axis, f32 half) {
            const v4f off = dot(end.wall, axis) > 0 ? -axis : axis;
            return off * (half + dot(end.place - centre, off));
        };
        const v4f aside = wayOff(right, halfWidth), along = wayOff(ahead, halfLength);
        return length(aside) < length(along) ? aside : along;
    }
    f32 Reach(v4f axis) const {  // from the centre
        return halfWidth * std::abs(dot(right, axis)) + halfLength * std::abs(dot(ahead, axis));
    }

    v4f ahead, right, centre;
    f32 halfWidth, halfLength;
};

// The middle of those corners of either outline that are inside the other.
v4f touchingPoint(const Outline& a, const Outline& b) {
    v4f sum;
    int count = 0;
    const auto add = [&](v4f corner, const Outline& other) {
        if (other.Holds(corner, slack)) {
            sum += corner;
            ++count;
        }
    };
    for (int i = 0; i < 4; ++i) {
        add(a.Corner(i), b);
        add(b.Corner(i), a);
    }
    return count ? sum * (1 / f32(count)) : (a.centre + b.centre) * 0.5f;
}

// A body that a contact pushes at the height of its centre of mass, so that it turns but never rolls over.
class Pushed {
public:
    Pushed(RigidBodyState& body, v4f point, f32 byMass, f32 byInertia)
        : state(body), arm(level(point - body.position)), perMass(byMass), perInertia(byInertia) {}

    v4f Velocity() const { return state.velocity + cross({0, state.angularVelocity.y, 0, 0}, arm); }
    f32 Give(v4f direction) const {  // change of speed for each unit of impulse
        const f32 turn = cross(arm, direction).y;
        return perMass + turn * turn * perInertia;
    }
    void Push(v4f impulse) const {
        f32& turning = state.angularVelocity.y;
        state.velocity += impulse * perMass;
        turning = std::clamp(turning + cross(arm, impulse).y * perInertia, -fastestTurn, fastestTurn);
    }

private:
    RigidBodyState& state;
    const v4f arm;
    const f32 perMass, perInertia;  // 0 for a body that can't be moved
};

// Pushes the second body off the first, with friction.
Impact collide(const Pushed& first, const Pushed& second, v4f normal, Material material) {
    const v4f velocity = second.Velocity() - first.Velocity();
    const f32 speed = -dot(velocity, normal);
    if (!(speed > 0))
        return {};
    const auto give = [&](v4f direction) { return first.Give(direction) + second.Give(direction); };
    const f32 push = (1 + material.bounce) * speed / give(normal);
    const v4f sliding = velocity + normal * speed, along = platform::safeNormalise(sliding);
    const f32 drag = std::min(material.friction * push, length(sliding) / give(along));
    const v4f impulse = normal * push - along * drag;
    first.Push(-impulse);
    second.Push(impulse);
    return {push, speed};
}

// True if this corner of the car is off the mesh.
bool findBorder(v4f corner, v4f body, i32 bodysTriangle, i32& triangle, SodEdgeContact& border) {
    f32 height;
    const auto isOffMesh = [&](i32 start) {
        triangle = start;
        return start >= 0 && g_SodMesh->FindGround(corner, height, triangle, border);
    };
    if (!isOffMesh(triangle < 0 ? bodysTriangle : triangle))  // the corner may have lost its triangle
        return false;
    // A corner that comes back round a wall's end finds the far side, which would pull the car into the wall.
    if (dotXZ(body - corner, border.normal) < border.distance && !isOffMesh(bodysTriangle))
        return false;

    // The border counts as an endless line. The next search starts from the ground beside the corner, so that
    // the car follows the wall.
    SodEdgeContact unused;
    g_SodMesh->FindGround(corner + border.normal * (border.distance + slack), height, triangle, unused);
    return true;
}

}  // namespace

void CarDynamics::TouchWalls(f32 h) {
    wallRun.timeLeft = std::max(wallRun.timeLeft - h, 0.0f);
    if (IsHeld() || !hasGroundMesh())
        return;
    const Outline outline(state, machine->bodywork.footprint);
    v4f point, normal;
    f32 sum = 0, deepest = 0, shallowest = platform::largest;
    const auto touch = [&](v4f place, v4f off, f32 depth) {
        point += place * depth;
        normal += off * depth;
        sum += depth;
        deepest = std::max(deepest, depth);
    };
    for (int i = 0; i < 4; ++i) {
        const v4f corner = outline.Corner(i);
        SodEdgeContact border;
        if (!findBorder(corner, state.position, telemetry.groundTriangle,
                        machine->ground.state.cornerTriangles[i], border)) {
            shallowest = 0;
            continue;
        }
        touch(corner, level(border.normal), border.distance);
        shallowest = std::min(shallowest, border.distance);
    }
    // The end of a wall may come between the corners.
    for (const SodWallEnd& end : g_SodMesh->WallEnds())
        if (outline.Holds(end.place, 0) && std::abs(end.place.y - state.position.y) < carHeight) {
            const v4f way = outline.WayOff(end);
            touch(level(end.place), platform::safeNormalise(way), length(way));
        }
    if (sum == 0)
        return;
    if (shallowest > farthestOut)
        return ReturnToTrack();

    point *= 1 / sum;
    normal = platform::safeNormalise(normal);
    RigidBodyState still;
    const v4f before = level(state.velocity);
    const Impact impact =
        collide({still, point, 0, 0}, {state, point, 1 / mass, 1 / inertia.y}, normal, wall);
    Meet(WallContact, point, impact);
    if (impact.impulse > 0)
        FollowWall(normal, platform::safeNormalise(before));
    lostInKnocks += length(before) - length(level(state.velocity));
    state.position += normal * (partingShare * std::max(deepest - slack, 0.0f));
}

// A wall could guide a car round a bend at twice the speed that the tyres allow. So a curved wall brakes a
// car that it has pushed round by more than a glancing blow would. A straight wall never does, however hard
// the hit.
void CarDynamics::FollowWall(v4f normal, v4f course) {
    constexpr f32 longestGap = 1;                 // s between two touches
    constexpr f32 straight = 0.1f;                // rad
    constexpr f32 freePush = 10, leastSpeed = 3;  // m/s
    constexpr f32 friction = 5, hardest = 3;      // braking for each m/s of push: in all, and in one touch
    v4f way{normal.z, 0, -normal.x, 0};
    if (dot(way, state.velocity) < 0)
        way = -way;
    const f32 speed = dot(way, state.velocity);
    if (speed <= leastSpeed)
        return;
    const f32 heading = atan2f(way.x, way.z);
    const auto turnFrom = [=](f32 before) { return std::remainder(heading - before, 2 * pi); };
    const f32 given = turnFrom(atan2f(course.x, course.z));  // by this touch
    const bool isFirst = wallRun.timeLeft == 0;
    const f32 turn = isFirst ? given : turnFrom(wallRun.heading);
    if (isFirst)
        wallRun = {};
    wallRun.timeLeft = longestGap;
    wallRun.heading = heading;
    // How far the car has turned on its tyres since the last touch doesn't count as push.
    wallRun.push += speed * std::copysign(std::min(std::abs(turn), std::abs(given)), turn);
    if (isFirst)
        return;
    wallRun.bend += turn;
    const f32 further = std::abs(wallRun.push) - freePush;
    if (further <= 0 || std::abs(wallRun.bend) < straight)
        return;
    const f32 braking = std::min({friction * further, hardest * speed * std::abs(given), speed - leastSpeed});
    state.velocity -= way * braking;
    wallRun.push -= std::copysign(braking / friction, wallRun.push);
}

void CarDynamics::ReturnToTrack() {
    if (telemetry.groundTriangle < 0)
        return;
    v4f middle;
    for (const u16 vertex : g_SodMesh->Triangles()[telemetry.groundTriangle].vertex)
        middle += g_SodMesh->Vertices()[vertex] * (1 / 3.0f);
    PlaceOn(telemetry.groundTriangle, middle, Heading());
}

void CarDynamics::TouchCar(CarDynamics& other) {
    if (!IsNear(other) || std::abs(other.state.position.y - state.position.y) >= carHeight)
        return;
    if (ghost || other.ghost || !state.solid || !other.state.solid || (IsHeld() && other.IsHeld()))
        return;

    const Outline own(state, machine->bodywork.footprint),
        others(other.state, other.machine->bodywork.footprint);
    v4f normal;
    f32 overlap = platform::largest;
    for (const v4f axis : {own.right, own.ahead, others.right, others.ahead}) {
        const f32 distance = dot(others.centre - own.centre, axis);
        const f32 shared = own.Reach(axis) + others.Reach(axis) - std::abs(distance);
        if (shared <= 0)
            return;
        if (shared < overlap) {
            overlap = shared;
            normal = distance < 0 ? -axis : axis;
        }
    }

    const v4f point = touchingPoint(own, others);
    const auto pushed = [point](CarDynamics& car) {
        return Pushed(car.state, point, car.IsHeld() ? 0 : 1 / car.mass,
                      car.IsHeld() ? 0 : 1 / car.inertia.y);
    };
    const f32 before = length(level(state.velocity)), othersBefore = length(level(other.state.velocity));
    const Impact impact = collide(pushed(*this), pushed(other), normal, bodywork);
    Meet(CarContact, point, impact);
    other.Meet(CarContact, point, impact);
    lostInKnocks += before - length(level(state.velocity));
    other.lostInKnocks += othersBefore - length(level(other.state.velocity));

    const f32 parting = partingShare * std::max(overlap - slack, 0.0f);
    const f32 ownShare = IsHeld() ? 0 : other.IsHeld() ? 1 : 0.5f;
    state.position -= normal * (parting * ownShare);
    other.state.position += normal * (parting * (1 - ownShare));
}

void CarDynamics::TouchPiece(LooseBody& piece) {
    const v4f way = piece.state.position - state.position;
    if (std::abs(way.y + machine->figures.chassis.CgHeight) >= pieceHeight)
        return;
    const auto& pieces = machine->bodywork.pieces;
    const bool isOwn = &piece >= pieces.begin() && &piece < pieces.end();
    if (ghost || !state.solid || !piece.state.solid || (isOwn && piece.restTime < 0))
        return;
    if (!Outline(state, machine->bodywork.footprint).Holds(piece.state.position, pieceSize))
        return;
    const v4f velocity = state.VelocityAt(piece.state.position) - piece.state.velocity;
    if (dot(level(way), velocity) <= 0)
        return;
    const v4f momentum = piece.KnockAway(velocity, state.Right());
    state.velocity -= momentum * (1 / mass);
    Note(piece.kind, {length(momentum), length(velocity)});
}

void CarDynamics::Meet(ContactKind kind, v4f point, Impact impact) {
    Note(kind, impact);
    machine->bodywork.TakeHit(state.ToBody(level(point - state.position)), impact.speed);
}

// The hardest contact of a game step is published.
void CarDynamics::Note(ContactKind kind, Impact impact) {
    if (impact.impulse <= telemetry.collisionStrength)
        return;
    telemetry.collisionStrength = impact.impulse;
    telemetry.impactSpeed = impact.speed;
    telemetry.contactKind = kind;
}

}  // namespace corvanta
