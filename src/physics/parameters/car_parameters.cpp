#include "physics/parameters/car_parameters.h"

// A member whose element bears its name.
#define MEMBER(name) #name, offsetof(Record, name)

namespace corvanta {
namespace {

constexpr f32 aboveZero = Parameter::aboveZero;

}  // namespace

const ParameterSet& TeamModel::Set() {
    using Record = TeamModel;
    static constexpr Parameter parameters[] = {
        Parameter::Text(MEMBER(Engine), ""),
        Parameter::Text(MEMBER(Chassis), ""),
        Parameter::Text(MEMBER(Tyres), ""),
    };
    static constexpr ParameterSet set = {"teammodel", "Dynamics/Teams/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& ChassisModel::Set() {
    using Record = ChassisModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(Mass), 585, aboveZero},
        {MEMBER(InertiaPitch), 640, aboveZero},
        {MEMBER(InertiaYaw), 680, aboveZero},
        {MEMBER(InertiaRoll), 75, aboveZero},
        {MEMBER(CgHeight), 0.28},
        {MEMBER(FrontAxle), 1.705},
        {MEMBER(RearAxle), -1.395},
        {MEMBER(FrontTrack), 1.46, aboveZero},
        {MEMBER(RearTrack), 1.42, aboveZero},
        {MEMBER(AxleHeight), 0.325},
        {MEMBER(OffsetY), -0.28},
        {MEMBER(OffsetZ), 0},
        {MEMBER(FuelCapacity), 95},
        {MEMBER(FuelDensity), 0.75},
    };
    static constexpr ParameterSet set = {"chassis", "Dynamics/Chassis/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& EngineModel::Set() {
    using Record = EngineModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(MaxSpeed), 1958, aboveZero},
        {MEMBER(RevLimit), 1958},
        {MEMBER(CutSpeed), 1990},
        {MEMBER(IdleSpeed), 420},
        {MEMBER(LaunchSpeed), 1250},
        {MEMBER(Inertia), 0.035, aboveZero},
        {MEMBER(FrictionBase), 18},
        {MEMBER(FrictionSpeed), 0.012},
        {"Torque0", offsetof(Record, Torque[0]), 150},
        {"Torque1", offsetof(Record, Torque[1]), 190},
        {"Torque2", offsetof(Record, Torque[2]), 225},
        {"Torque3", offsetof(Record, Torque[3]), 250},
        {"Torque4", offsetof(Record, Torque[4]), 272},
        {"Torque5", offsetof(Record, Torque[5]), 290},
        {"Torque6", offsetof(Record, Torque[6]), 304},
        {"Torque7", offsetof(Record, Torque[7]), 316},
        {"Torque8", offsetof(Record, Torque[8]), 327},
        {"Torque9", offsetof(Record, Torque[9]), 337},
        {"Torque10", offsetof(Record, Torque[10]), 346},
        {"Torque11", offsetof(Record, Torque[11]), 353},
        {"Torque12", offsetof(Record, Torque[12]), 358},
        {"Torque13", offsetof(Record, Torque[13]), 359},
        {"Torque14", offsetof(Record, Torque[14]), 352},
        {"Torque15", offsetof(Record, Torque[15]), 335},
        {MEMBER(FuelPerMJ), 0.10},
        {MEMBER(IdleFuel), 0.0005},
        {MEMBER(HeatTime), 40, aboveZero},
        {MEMBER(HeatLimit), 125},
    };
    static constexpr ParameterSet set = {"engine", "Dynamics/Engine/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& GearboxModel::Set() {
    using Record = GearboxModel;
    static constexpr Parameter parameters[] = {
        Parameter::Count(MEMBER(GearCount), 7, 1, 7),
        {"Ratio1", offsetof(Record, Ratio[0]), 19.6, 6.0, 21.5},
        {"Ratio2", offsetof(Record, Ratio[1]), 16.6, 6.0, 21.5},
        {"Ratio3", offsetof(Record, Ratio[2]), 14.0, 6.0, 21.5},
        {"Ratio4", offsetof(Record, Ratio[3]), 11.4, 6.0, 21.5},
        {"Ratio5", offsetof(Record, Ratio[4]), 9.6, 6.0, 21.5},
        {"Ratio6", offsetof(Record, Ratio[5]), 7.5, 6.0, 21.5},
        {"Ratio7", offsetof(Record, Ratio[6]), 6.5, 6.0, 21.5},
        {MEMBER(Reverse), 20.0},
        {MEMBER(UpTime), 0.05},
        {MEMBER(DownTime), 0.07},
        {MEMBER(UpSpeed), 0.985},
        {MEMBER(DownSpeed), 0.86},
        {MEMBER(DiffLock), 120},
        {MEMBER(DiffMax), 600},
        {MEMBER(Efficiency), 0.95},
    };
    static constexpr ParameterSet set = {"gears", "Dynamics/Gears/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& AeroModel::Set() {
    using Record = AeroModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(FrontWing), 0.011, 0.008, 0.014},
        {MEMBER(RearWing), 0.005, 0.001, 0.009},
        {MEMBER(FrontGain), 62},
        {MEMBER(RearGain), 80},
        {MEMBER(Floor), 0.78},
        {MEMBER(FloorFront), 0.08},
        {MEMBER(Drag), 0.52},
        {MEMBER(WingDrag), 0.18},
        {MEMBER(RideGain), 4.0},
    };
    static constexpr ParameterSet set = {"aero", "Dynamics/Aerodynamics/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& SuspensionModel::Set() {
    using Record = SuspensionModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(SpringFront), 150000, aboveZero},
        {MEMBER(SpringRear), 130000, aboveZero},
        {MEMBER(ReboundFront), -9500, -10000, -9000},
        {MEMBER(ReboundRear), -9500, -10000, -9000},
        {MEMBER(BumpFront), -7000, -8000, -6000},
        {MEMBER(BumpRear), -7000, -8000, -6000},
        {MEMBER(AntiRollFront), 60000, 30000, 100000},
        {MEMBER(AntiRollRear), 180000, 125000, 250000},
        {MEMBER(RideHeight), 0.08, 0.059, 0.1},
        {MEMBER(CamberFront), 0.035, 0.02, 0.05},
        {MEMBER(CamberRear), 0.035, 0.02, 0.05},
        {MEMBER(RideReference), 0.08},
        {MEMBER(TravelMin), 0.13},
        {MEMBER(TravelMax), 0.25},
        {MEMBER(BumpStop), 400000},
    };
    static constexpr ParameterSet set = {"suspension", "Dynamics/Suspension/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& SteeringModel::Set() {
    using Record = SteeringModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(Lock), 1.75, 1.4, 1.99},    {MEMBER(LockScale), 0.2},
        {MEMBER(FadeSpeed), 50, aboveZero}, {MEMBER(Rate), 10},
        {MEMBER(Ackermann), 0.77},
    };
    static constexpr ParameterSet set = {"steering", "Dynamics/Steering/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& TrackModel::Set() {
    using Record = TrackModel;
    static constexpr Parameter parameters[] = {
        {"tarmac_xFriction", offsetof(Record, surfaces[0].xFriction), 1.0},
        {"tarmac_yFriction", offsetof(Record, surfaces[0].yFriction), 1.0},
        {"tarmac_drag", offsetof(Record, surfaces[0].drag), 0.0},
        {"tarmac_bumpyness", offsetof(Record, surfaces[0].bumpyness), 0.0},
        {"kerb_xFriction", offsetof(Record, surfaces[1].xFriction), 0.95},
        {"kerb_yFriction", offsetof(Record, surfaces[1].yFriction), 0.95},
        {"kerb_drag", offsetof(Record, surfaces[1].drag), 0.0},
        {"kerb_bumpyness", offsetof(Record, surfaces[1].bumpyness), 0.004},
        {"grass_xFriction", offsetof(Record, surfaces[2].xFriction), 0.50},
        {"grass_yFriction", offsetof(Record, surfaces[2].yFriction), 0.45},
        {"grass_drag", offsetof(Record, surfaces[2].drag), 0.05},
        {"grass_bumpyness", offsetof(Record, surfaces[2].bumpyness), 0.010},
        {"gravel_xFriction", offsetof(Record, surfaces[3].xFriction), 0.55},
        {"gravel_yFriction", offsetof(Record, surfaces[3].yFriction), 0.45},
        {"gravel_drag", offsetof(Record, surfaces[3].drag), 0.22},
        {"gravel_bumpyness", offsetof(Record, surfaces[3].bumpyness), 0.012},
        {MEMBER(racingline_dry_width), 4.0},
        {MEMBER(wet_grip), 0.85},
        {MEMBER(PitLaneSpeedLimit), 22.22},
        {MEMBER(AmbientTemperature), 25},
        {MEMBER(TarmacTyreWearRate), 1.0},
        {MEMBER(FuelPerLap), 16.0},
        Parameter::Text(MEMBER(RecommendedBrakeSize), "medium"),
    };
    static constexpr ParameterSet set = {"trackmodel", "Dynamics/Track/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& BrakeModel::Set() {
    using Record = BrakeModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(MaxTorque), 11000},
        {MEMBER(ColdTemp), 100},
        {MEMBER(WarmTemp), 300},
        {MEMBER(ColdGrip), 0.75},
        {MEMBER(FadeTemp), 950},
        {MEMBER(FadeLoss), 0.0008},
        {MEMBER(HeatCapacity), 1900, aboveZero},
        {MEMBER(CoolBase), 20},
        {MEMBER(CoolSpeed), 1.7},
        {MEMBER(WearPerMJ), 0.0006},
        {MEMBER(WearLoss), 0.25},
    };
    static constexpr ParameterSet set = {"brakes", "Dynamics/Brakes/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& TyreModel::Set() {
    using Record = TyreModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(GripFront), 1.75},
        {MEMBER(GripRear), 1.85},
        {MEMBER(BrakeGrip), 1.0},
        {MEMBER(RefLoad), 1500, aboveZero},
        {MEMBER(LoadLoss), 0.075},
        {MEMBER(SlipLong), 0.10, aboveZero},
        {MEMBER(SlipSide), 0.105, aboveZero},
        {MEMBER(SlideGrip), 0.78},
        {MEMBER(Relaxation), 0.30, aboveZero},
        {MEMBER(LowDamping), 0.10},
        {MEMBER(Radius), 0.33, aboveZero},
        {MEMBER(WheelInertia), 1.2, aboveZero},
        {MEMBER(Rolling), 0.015},
        {MEMBER(Spring), 250000, aboveZero},
        {MEMBER(GripDry), 1.0},
        {MEMBER(GripDamp), 0.80},
        {MEMBER(GripWet), 0.55},
        {MEMBER(BestTemp), 95},
        {MEMBER(TempLoss), 0.000045},
        {MEMBER(TempFloor), 0.85},
        {MEMBER(HeatShare), 0.5},
        {MEMBER(HeatCapacity), 9000, aboveZero},
        {MEMBER(CoolBase), 40},
        {MEMBER(CoolSpeed), 2.0},
        {MEMBER(WearPerMJ), 0.035},
        {MEMBER(WearLoss), 0.12},
        {MEMBER(CamberSide), 0.8},
        {MEMBER(CamberLong), 0.6},
    };
    static constexpr ParameterSet set = {"tyremodel", "Dynamics/Tyres/", sizeof(Record), parameters};
    return set;
}

}  // namespace corvanta
