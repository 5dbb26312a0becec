#pragma once

#include "core/maths/vector.h"

namespace corvanta {

// Wheels are numbered round the car: front left, front right, rear right, rear left.
constexpr int wheelCount = 4;
constexpr bool isFront(int wheel) { return wheel < 2; }
constexpr bool isLeft(int wheel) { return wheel == 0 || wheel == 3; }

// Bits of CarDynamicsState::slipFlags and contactBits.
constexpr u32 slidingBit(int wheel) { return 0x100u << wheel; }  // slides or is locked
constexpr u32 spinningBit(int wheel) { return 0x10u << wheel; }
constexpr u32 groundedBits(int wheel) { return 0x101u << wheel; }

// What a car has run into.
enum ContactKind : i32 { NoContact = 0, WallContact = 1, CarContact = 2, LooseWheel = 6, LoosePart = 7 };

// A car's telemetry, published under the car's name plus ".dynamics". The car keeps these values here and
// nowhere else. Temperatures are in degrees Celsius, levels and wear from 0 to 1; a group of four is in the
// wheels' order.
struct CarDynamicsState {
    enum Flags : u32 {
        LowFuel = 0x1,
        OutOfFuel = 0x2,
        Held = 0x4,
        ChangingGear = 0x8,
        Automatic = 0x10,      // the AI drives, as the controls say
        BrakeReleased = 0x20,  // since the car stopped
        GearUpPressed = 0x40,
        GearDownPressed = 0x80,
        Standing = 0x400,  // for at least a second
    };

    bool Is(Flags flag) const { return flags & flag; }
    bool IsDrivenByAI() const { return Is(Automatic); }
    void Set(Flags flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
    bool Has(u32 carParts) const { return (parts & carParts) == carParts; }  // all of them

    v4f motion;  // acceleration along the body's axes, m/s2, 0 at rest; the mean of the last game step
    v4f angularVelocity;           // about the body's axes, rad/s
    v4f groundNormal{0, 1, 0, 0};  // under the body
    f32 load[4] = {};              // N
    v4f bodyOffset;                // added to where parts and wheels are attached
    f32 tyreSlip[4] = {};          // 0.1 or more is a skid
    f32 tyreDirt[4] = {};
    f32 tyreGrass[4] = {};
    f32 tyreBlister[4] = {};
    f32 brakeTemperature[4] = {};
    f32 tyreTemperature[4] = {};
    f32 slipAmount[4] = {};    // percent beyond the best grip; audible from 25
    f32 groundHeight[4] = {};  // without the surface's bumps
    f32 wheelAngle[4] = {};    // -pi to pi
    f32 wheelSpeed[4] = {};    // rad/s
    f32 travel[4] = {};        // of the suspension: a larger one puts the wheel lower; see restTravel
    f32 camber[4] = {};
    i32 surface[4] = {};  // of the ground under each wheel, 0 for none
    f32 tyreWear[4] = {};
    f32 brakeWear[4] = {};
    v4f reservedA[4];  // 0; saved states keep something here

    f32 speed = 0;     // m/s
    f32 steering = 0;  // of the wheels, -1 left to 1 right; follows the controls
    f32 brake = 0;
    f32 throttle = 0;     // less the brake: -1 to 1
    f32 engineLoad = 0;   // 0 to 1
    f32 slide = 0;        // sideways share of the speed
    f32 engineSpeed = 0;  // rad/s
    f32 brakeBias = 0;    // the front wheels' share
    f32 tractionControl = 0;
    f32 rollingSpeed = 0;       // of all four wheels together, m/s
    f32 collisionStrength = 0;  // N s, of the step's hardest contact, as is impactSpeed
    f32 impactSpeed = 0;        // m/s
    f32 engineTemperature = 0;
    f32 fuel = 0;              // litres
    f32 floorImpactSpeed = 0;  // m/s, of the floor on the ground
    ContactKind contactKind = NoContact;
    i32 contactFlag = 0;      // 1 when the floor has hit the ground in this step
    u32 slipFlags = 0;        // slidingBit and spinningBit of each wheel
    u32 contactBits = 0;      // groundedBits of each wheel that touches the ground
    i32 groundTriangle = -1;  // under the body
    f32 fuelCapacity = 0;     // litres
    f32 maxEngineSpeed = 0;   // rad/s
    f32 revLimit = 0;         // rad/s
    u32 failures = 0;
    u32 parts = 0;  // CarParts that are on the car and whole
    u32 flags = 0;
    f32 steerLeft = 0, steerRight = 0;  // angles of the front wheels
    i8 water = -1;                      // 0 to 127 on a wet track; -1 on a dry one or in the air
    i8 compound = 0;                    // 0 dry, 1 intermediate, 2 wet
    i8 gear = 0;                        // -1 reverse, 0 neutral
    i8 softness = 0;                    // 0 hard, 1 soft
    f32 distance = 0;                   // driven, m
    u32 reservedB[2] = {};
};
static_assert(offsetof(CarDynamicsState, bodyOffset) == 64 &&
              offsetof(CarDynamicsState, brakeTemperature) == 144 &&
              offsetof(CarDynamicsState, wheelAngle) == 208 && offsetof(CarDynamicsState, travel) == 240 &&
              offsetof(CarDynamicsState, reservedA) == 320 && offsetof(CarDynamicsState, speed) == 384 &&
              offsetof(CarDynamicsState, engineSpeed) == 408 &&
              offsetof(CarDynamicsState, engineTemperature) == 432 &&
              offsetof(CarDynamicsState, groundTriangle) == 460 &&
              offsetof(CarDynamicsState, revLimit) == 472 && offsetof(CarDynamicsState, steerLeft) == 488 &&
              offsetof(CarDynamicsState, compound) == 497 && offsetof(CarDynamicsState, distance) == 500 &&
              sizeof(CarDynamicsState) == 512);

// Travel of the suspension at which the wheels sit where the car's model has them.
constexpr f32 restTravel = 0.20308f;

// The parts that a car can lose. The first seven come off whole and lie on the track.
enum CarParts : u32 {
    Wheels = 0x00f,  // bit i for wheel i
    Nose = 0x010,
    FrontWing = 0x020,
    RearWing = 0x040,
    Suspensions = 0x780,  // bit 7 + i for wheel i
    LeftFloor = 0x0800,
    RightFloor = 0x1000,
    AllParts = 0x1fff,
};
constexpr int pieceCount = 7;
constexpr u32 suspensionOf(int wheel) { return 0x80u << wheel; }

// The state of a part that comes off whole, published under the piece's name.
struct PieceState {
    i32 groundTriangle = -1;  // under the piece
    u32 loose = 0;            // once it has come off
};
static_assert(sizeof(PieceState) == 8);

}  // namespace corvanta
