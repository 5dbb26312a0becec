#pragma once

#include <type_traits>

#include "physics/parameters/f_string.h"
#include "physics/parameters/parameter_set.h"

namespace corvanta {

// The figures from which a car is put together. Metres, seconds, kilograms, newtons, radians and
// degrees Celsius; engine speeds in rad/s. A record made without a name describes the reference car.
// Saved files hold the bytes of these records: members are never moved.

// Which of the other records make up a team's car.
struct TeamModel {
    static const ParameterSet& Set();
    TeamModel() { Set().SetReference(this); }
    explicit TeamModel(StringRef name) : TeamModel() { Set().Read(this, name); }

    u8 reserved;
    FString Chassis;
    FString Engine;
    FString Tyres;  // the prefix of its tyre compounds' names
};
static_assert(offsetof(TeamModel, Chassis) == 1 && offsetof(TeamModel, Engine) == 17 &&
              offsetof(TeamModel, Tyres) == 33 && sizeof(TeamModel) == 49);

struct ChassisModel {
    static const ParameterSet& Set();
    ChassisModel() { Set().SetReference(this); }
    explicit ChassisModel(StringRef name) : ChassisModel() { Set().Read(this, name); }

    f32 Mass;          // with driver and oil, without fuel
    f32 InertiaPitch;  // kg m2, about the x axis
    f32 InertiaYaw;    // about the y axis
    f32 InertiaRoll;   // about the z axis
    f32 CgHeight;      // of the centre of mass above the ground, standing at the reference ride height
    f32 FrontAxle;     // z from the centre of mass
    f32 RearAxle;
    f32 FrontTrack;  // between the wheels' centres
    f32 RearTrack;
    f32 AxleHeight;  // of the wheels' centres above the ground, standing
    f32 OffsetY;     // from the centre of mass to the origin of the car's meshes
    f32 OffsetZ;
    f32 FuelCapacity;  // litres
    f32 FuelDensity;   // kg per litre
    f32 reserved[2];
};
static_assert(offsetof(ChassisModel, FrontAxle) == 20 && offsetof(ChassisModel, OffsetY) == 40 &&
              offsetof(ChassisModel, reserved) == 56 && sizeof(ChassisModel) == 64);

struct EngineModel {
    static const ParameterSet& Set();
    EngineModel() { Set().SetReference(this); }
    explicit EngineModel(StringRef name) : EngineModel() { Set().Read(this, name); }

    f32 MaxSpeed;  // top of the power band
    f32 RevLimit;  // where the limiter begins to cut
    f32 CutSpeed;  // where it has cut all torque
    f32 IdleSpeed;
    f32 LaunchSpeed;    // held by the slipping clutch at full throttle
    f32 Inertia;        // kg m2
    f32 FrictionBase;   // drag at closed throttle, N m
    f32 FrictionSpeed;  // more of it for each rad/s
    f32 Torque[16];     // at full throttle, N m, from standstill to MaxSpeed in equal steps
    f32 FuelPerMJ;      // litres, at the crank
    f32 IdleFuel;       // litres per second
    f32 HeatTime;       // time constant of the engine's temperature
    f32 HeatLimit;      // temperature above which power falls
    f32 reserved[8];
};
static_assert(offsetof(EngineModel, Torque) == 32 && offsetof(EngineModel, FuelPerMJ) == 96 &&
              offsetof(EngineModel, reserved) == 112 && sizeof(EngineModel) == 144);

struct GearboxModel {
    static const ParameterSet& Set();
    GearboxModel() { Set().SetReference(this); }
    explicit GearboxModel(StringRef name) : GearboxModel() { Set().Read(this, name); }

    i32 GearCount;
    f32 Ratio[7];  // engine turns for one of the wheel, starting with first gear
    f32 Reverse;
    f32 UpTime;  // without drive while changing
    f32 DownTime;
    f32 UpSpeed;  // where automatic gears change, as a share of the engine's MaxSpeed
    f32 DownSpeed;
    f32 DiffLock;    // N m for each rad/s between the rear wheels
    f32 DiffMax;     // N m
    f32 Efficiency;  // share of the engine's torque that reaches the wheels
    f32 reserved[3];
};
static_assert(offsetof(GearboxModel, Ratio) == 4 && offsetof(GearboxModel, Reverse) == 32 &&
              offsetof(GearboxModel, DiffLock) == 52 && offsetof(GearboxModel, reserved) == 64 &&
              sizeof(GearboxModel) == 76);

// Forces are these values times the square of the forward speed.
struct AeroModel {
    static const ParameterSet& Set();
    AeroModel() { Set().SetReference(this); }
    explicit AeroModel(StringRef name) : AeroModel() { Set().Read(this, name); }

    f32 FrontWing;  // settings
    f32 RearWing;
    f32 FrontGain;  // downforce for each unit of setting
    f32 RearGain;
    f32 Floor;       // downforce at the reference ride height
    f32 FloorFront;  // the front axle's share of it
    f32 Drag;        // without the wings
    f32 WingDrag;    // for each unit of wing downforce
    f32 RideGain;    // relative gain of the floor for each metre below the reference height
};
static_assert(offsetof(AeroModel, Floor) == 16 && sizeof(AeroModel) == 36);

struct SuspensionModel {
    static const ParameterSet& Set();
    SuspensionModel() { Set().SetReference(this); }
    explicit SuspensionModel(StringRef name) : SuspensionModel() { Set().Read(this, name); }

    f32 SpringFront, SpringRear;      // N/m for each wheel
    f32 ReboundFront, ReboundRear;    // N s/m, negative
    f32 BumpFront, BumpRear;          // N s/m, negative
    f32 AntiRollFront, AntiRollRear;  // N for each metre between the travels of the two wheels
    f32 RideHeight;
    f32 CamberFront, CamberRear;  // tops inwards
    f32 RideReference;            // ride height at which the car stands at AxleHeight and CgHeight
    f32 TravelMin, TravelMax;     // where the bump stop is touched, and full droop
    f32 BumpStop;                 // N/m below TravelMin
    f32 reserved[21];
};
static_assert(offsetof(SuspensionModel, AntiRollFront) == 24 &&
              offsetof(SuspensionModel, RideReference) == 44 && offsetof(SuspensionModel, BumpStop) == 56 &&
              sizeof(SuspensionModel) == 144);

struct SteeringModel {
    static const ParameterSet& Set();
    SteeringModel() { Set().SetReference(this); }
    explicit SteeringModel(StringRef name) : SteeringModel() { Set().Read(this, name); }

    f32 Lock;
    f32 LockScale;  // largest angle of a front wheel for each unit of Lock
    f32 FadeSpeed;  // at which that angle has halved
    f32 Rate;       // of the steering value, per second
    f32 Ackermann;  // the outer wheel's angle over the inner one's
    f32 reserved[2];
};
static_assert(offsetof(SteeringModel, reserved) == 20 && sizeof(SteeringModel) == 28);

struct TrackModel {
    struct Surface {
        f32 xFriction;  // grip along the wheel
        f32 yFriction;  // grip across it
        f32 drag;       // share of the load
        f32 bumpyness;  // height of the bumps
    };

    static const ParameterSet& Set();
    TrackModel() { Set().SetReference(this); }
    explicit TrackModel(StringRef name) : TrackModel() { Set().Read(this, name); }

    Surface surfaces[4];           // tarmac, kerb, grass, gravel
    f32 racingline_dry_width;      // of the drier strip; without effect on the cars
    f32 wet_grip;                  // grip of a fully wet track, before the tyre's own
    f32 PitLaneSpeedLimit;         // m/s; without effect: a race uses the limit of its Track
    f32 AmbientTemperature;        // while the weather gives none
    f32 TarmacTyreWearRate;        // factor
    f32 FuelPerLap;                // in units of 0.22 litres, before the session's factor
    FString RecommendedBrakeSize;  // "thin", "medium" or "thick"
    f32 reserved[6];
};
static_assert(offsetof(TrackModel, racingline_dry_width) == 64 &&
              offsetof(TrackModel, PitLaneSpeedLimit) == 72 && offsetof(TrackModel, FuelPerLap) == 84 &&
              offsetof(TrackModel, RecommendedBrakeSize) == 88 && sizeof(TrackModel) == 128);

struct BrakeModel {
    static const ParameterSet& Set();
    BrakeModel() { Set().SetReference(this); }
    explicit BrakeModel(StringRef name) : BrakeModel() { Set().Read(this, name); }

    f32 MaxTorque;  // N m, all four wheels together
    f32 ColdTemp;
    f32 WarmTemp;
    f32 ColdTorque;  // share of the torque at ColdTemp and below
    f32 FadeTemp;
    f32 FadeLoss;      // share lost for each degree above FadeTemp
    f32 HeatCapacity;  // J per degree, of one disc
    f32 CoolBase;      // W per degree
    f32 CoolSpeed;     // W per degree, for each m/s
    f32 WearPerMJ;
    f32 WearLoss;  // share of the torque lost at wear 1
    f32 reserved[2];
};
static_assert(offsetof(BrakeModel, HeatCapacity) == 24 && offsetof(BrakeModel, reserved) == 44 &&
              sizeof(BrakeModel) == 52);

struct TyreModel {
    static const ParameterSet& Set();
    TyreModel() { Set().SetReference(this); }
    explicit TyreModel(StringRef name) : TyreModel() { Set().Read(this, name); }

    f32 GripFront, GripRear;  // peak friction at RefLoad
    f32 BrakeGrip;            // factor along the wheel while it is braked
    f32 RefLoad;
    f32 LoadLoss;    // grip lost for each RefLoad above it
    f32 SlipLong;    // slip ratio of the peak
    f32 SlipSide;    // tangent of the slip angle of the peak
    f32 SlideGrip;   // share of the peak that remains in a full slide
    f32 Relaxation;  // length
    f32 LowDamping;  // of the contact patch at low speed, s/m
    f32 Radius;
    f32 WheelInertia;                // kg m2
    f32 Rolling;                     // drag as a share of the load
    f32 Spring;                      // vertical, N/m
    f32 GripDry, GripDamp, GripWet;  // factors at wetness 0, 0.5 and 1
    f32 BestTemp;
    f32 TempLoss;                // grip lost for each square degree off BestTemp
    f32 TempFloor;               // the lowest factor by temperature
    f32 HeatShare;               // of the sliding power that heats the tyre
    f32 HeatCapacity;            // J per degree
    f32 CoolBase, CoolSpeed;     // W per degree, and that for each m/s
    f32 WearPerMJ;               // of sliding
    f32 WearLoss;                // grip lost at wear 1
    f32 CamberSide, CamberLong;  // grip won across and lost along for each radian above 0.035
    f32 reserved[48];
};
static_assert(offsetof(TyreModel, Relaxation) == 32 && offsetof(TyreModel, GripDry) == 56 &&
              offsetof(TyreModel, HeatShare) == 80 && offsetof(TyreModel, CamberSide) == 104 &&
              offsetof(TyreModel, reserved) == 112 && sizeof(TyreModel) == 304);

}  // namespace corvanta
