#include "physics/parameters/car_parameters.h"

// A member and its element in the data file, which has the same name.
#define MEMBER(name) #name, offsetof(Record, name)

namespace corvanta {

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
        Parameter::Positive(MEMBER(Mass), 585, 100, 5000),
        Parameter::Positive(MEMBER(InertiaPitch), 640, 100, 10000),
        Parameter::Positive(MEMBER(InertiaYaw), 680, 100, 10000),
        Parameter::Positive(MEMBER(InertiaRoll), 75, 20, 5000),
        {MEMBER(CgHeight), 0.28, 0.05, 2},
        {MEMBER(FrontAxle), 1.705, 0.5, 5},
        {MEMBER(RearAxle), -1.395, -5, -0.5},
        Parameter::Positive(MEMBER(FrontTrack), 1.46, 0.5, 4),
        Parameter::Positive(MEMBER(RearTrack), 1.42, 0.5, 4),
        {MEMBER(AxleHeight), 0.325, 0.05, 1},
        {MEMBER(OffsetY), -0.28, -10, 10},
        {MEMBER(OffsetZ), 0, -10, 10},
        {MEMBER(FuelCapacity), 95, 0, 1000},
        {MEMBER(FuelDensity), 0.75, 0, 2},
    };
    static constexpr ParameterSet set = {"chassis", "Dynamics/Chassis/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& EngineModel::Set() {
    using Record = EngineModel;
    static constexpr Parameter parameters[] = {
        Parameter::Positive(MEMBER(MaxSpeed), 1958, 100, 5000),
        {MEMBER(RevLimit), 1958, 100, 5000},
        {MEMBER(CutSpeed), 1990, 100, 5000},
        {MEMBER(IdleSpeed), 420, 0, 2000},
        {MEMBER(LaunchSpeed), 1250, 0, 5000},
        Parameter::Positive(MEMBER(Inertia), 0.035, 0.001, 10),
        {MEMBER(FrictionBase), 18, 0, 1000},
        {MEMBER(FrictionSpeed), 0.012, 0, 1},
        {"Torque0", offsetof(Record, Torque[0]), 150, 0, 5000},
        {"Torque1", offsetof(Record, Torque[1]), 190, 0, 5000},
        {"Torque2", offsetof(Record, Torque[2]), 225, 0, 5000},
        {"Torque3", offsetof(Record, Torque[3]), 250, 0, 5000},
        {"Torque4", offsetof(Record, Torque[4]), 272, 0, 5000},
        {"Torque5", offsetof(Record, Torque[5]), 290, 0, 5000},
        {"Torque6", offsetof(Record, Torque[6]), 304, 0, 5000},
        {"Torque7", offsetof(Record, Torque[7]), 316, 0, 5000},
        {"Torque8", offsetof(Record, Torque[8]), 327, 0, 5000},
        {"Torque9", offsetof(Record, Torque[9]), 337, 0, 5000},
        {"Torque10", offsetof(Record, Torque[10]), 346, 0, 5000},
        {"Torque11", offsetof(Record, Torque[11]), 353, 0, 5000},
        {"Torque12", offsetof(Record, Torque[12]), 358, 0, 5000},
        {"Torque13", offsetof(Record, Torque[13]), 359, 0, 5000},
        {"Torque14", offsetof(Record, Torque[14]), 352, 0, 5000},
        {"Torque15", offsetof(Record, Torque[15]), 335, 0, 5000},
        {MEMBER(FuelPerMJ), 0.10, 0, 100},
        {MEMBER(IdleFuel), 0.0005, 0, 10},
        Parameter::Positive(MEMBER(HeatTime), 40, 0.1, 10000),
        {MEMBER(HeatLimit), 125, 0, 1000},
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
        {MEMBER(Reverse), 20.0, 0, 50},
        {MEMBER(UpTime), 0.05, 0, 1},
        {MEMBER(DownTime), 0.07, 0, 1},
        {MEMBER(UpSpeed), 0.985, 0, 2},
        {MEMBER(DownSpeed), 0.86, 0, 2},
        {MEMBER(DiffLock), 120, 0, 1000},
        {MEMBER(DiffMax), 600, 0, 10000},
        {MEMBER(Efficiency), 0.95, 0, 1},
    };
    static constexpr ParameterSet set = {"gears", "Dynamics/Gears/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& AeroModel::Set() {
    using Record = AeroModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(FrontWing), 0.011, 0.008, 0.014},
        {MEMBER(RearWing), 0.005, 0.001, 0.009},
        {MEMBER(FrontGain), 62, 0, 1000},
        {MEMBER(RearGain), 80, 0, 1000},
        {MEMBER(Floor), 0.78, 0, 20},
        {MEMBER(FloorFront), 0.08, 0, 1},
        {MEMBER(Drag), 0.52, 0, 20},
        {MEMBER(WingDrag), 0.18, 0, 5},
        {MEMBER(RideGain), 4.0, 0, 100},
    };
    static constexpr ParameterSet set = {"aero", "Dynamics/Aerodynamics/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& SuspensionModel::Set() {
    using Record = SuspensionModel;
    static constexpr Parameter parameters[] = {
        Parameter::Positive(MEMBER(SpringFront), 150000, 10000, 2000000),
        Parameter::Positive(MEMBER(SpringRear), 130000, 10000, 2000000),
        {MEMBER(ReboundFront), -9500, -10000, -9000},
        {MEMBER(ReboundRear), -9500, -10000, -9000},
        {MEMBER(BumpFront), -7000, -8000, -6000},
        {MEMBER(BumpRear), -7000, -8000, -6000},
        {MEMBER(AntiRollFront), 60000, 30000, 100000},
        {MEMBER(AntiRollRear), 180000, 125000, 250000},
        {MEMBER(RideHeight), 0.08, 0.059, 0.1},
        {MEMBER(CamberFront), 0.035, 0.02, 0.05},
        {MEMBER(CamberRear), 0.035, 0.02, 0.05},
        {MEMBER(RideReference), 0.08, 0, 0.5},
        {MEMBER(TravelMin), 0.13, 0, 0.5},
        {MEMBER(TravelMax), 0.25, 0, 1},
        {MEMBER(BumpStop), 400000, 0, 5000000},
    };
    static constexpr ParameterSet set = {"suspension", "Dynamics/Suspension/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& SteeringModel::Set() {
    using Record = SteeringModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(Lock), 1.75, 1.4, 1.99},
        {MEMBER(LockScale), 0.2, 0, 0.75},
        Parameter::Positive(MEMBER(FadeSpeed), 50, 1, 1000),
        {MEMBER(Rate), 10, 0, 1000},
        {MEMBER(Ackermann), 0.77, 0, 1},
    };
    static constexpr ParameterSet set = {"steering", "Dynamics/Steering/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& TrackModel::Set() {
    using Record = TrackModel;
    static constexpr Parameter parameters[] = {
        {"tarmac_xFriction", offsetof(Record, surfaces[0].xFriction), 1.0, 0, 5},
        {"tarmac_yFriction", offsetof(Record, surfaces[0].yFriction), 1.0, 0, 5},
        {"tarmac_drag", offsetof(Record, surfaces[0].drag), 0.0, 0, 2},
        {"tarmac_bumpyness", offsetof(Record, surfaces[0].bumpyness), 0.0, 0, 0.1},
        {"kerb_xFriction", offsetof(Record, surfaces[1].xFriction), 0.95, 0, 5},
        {"kerb_yFriction", offsetof(Record, surfaces[1].yFriction), 0.95, 0, 5},
        {"kerb_drag", offsetof(Record, surfaces[1].drag), 0.0, 0, 2},
        {"kerb_bumpyness", offsetof(Record, surfaces[1].bumpyness), 0.004, 0, 0.1},
        {"grass_xFriction", offsetof(Record, surfaces[2].xFriction), 0.50, 0, 5},
        {"grass_yFriction", offsetof(Record, surfaces[2].yFriction), 0.45, 0, 5},
        {"grass_drag", offsetof(Record, surfaces[2].drag), 0.05, 0, 2},
        {"grass_bumpyness", offsetof(Record, surfaces[2].bumpyness), 0.010, 0, 0.1},
        {"gravel_xFriction", offsetof(Record, surfaces[3].xFriction), 0.55, 0, 5},
        {"gravel_yFriction", offsetof(Record, surfaces[3].yFriction), 0.45, 0, 5},
        {"gravel_drag", offsetof(Record, surfaces[3].drag), 0.22, 0, 2},
        {"gravel_bumpyness", offsetof(Record, surfaces[3].bumpyness), 0.012, 0, 0.1},
        {MEMBER(racingline_dry_width), 4.0, 0, 100},
        {MEMBER(wet_grip), 0.85, 0, 2},
        {MEMBER(PitLaneSpeedLimit), 22.22, 1, 150},
        {MEMBER(AmbientTemperature), 25, -50, 100},
        {MEMBER(TarmacTyreWearRate), 1.0, 0, 1000},
        {MEMBER(FuelPerLap), 16.0, 0, 1000},
        Parameter::Text(MEMBER(RecommendedBrakeSize), "medium"),
    };
    static constexpr ParameterSet set = {"trackmodel", "Dynamics/Track/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& BrakeModel::Set() {
    using Record = BrakeModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(MaxTorque), 11000, 0, 100000},
        {MEMBER(ColdTemp), 100, -100, 2000},
        {MEMBER(WarmTemp), 300, -100, 2000},
        {MEMBER(ColdTorque), 0.75, 0, 2},
        {MEMBER(FadeTemp), 950, 0, 5000},
        {MEMBER(FadeLoss), 0.0008, 0, 1},
        Parameter::Positive(MEMBER(HeatCapacity), 1900, 500, 1000000),
        {MEMBER(CoolBase), 20, 0, 1000},
        {MEMBER(CoolSpeed), 1.7, 0, 50},
        {MEMBER(WearPerMJ), 0.0006, 0, 100},
        {MEMBER(WearLoss), 0.25, 0, 1},
    };
    static constexpr ParameterSet set = {"brakes", "Dynamics/Brakes/", sizeof(Record), parameters};
    return set;
}

const ParameterSet& TyreModel::Set() {
    using Record = TyreModel;
    static constexpr Parameter parameters[] = {
        {MEMBER(GripFront), 1.75, 0, 10},
        {MEMBER(GripRear), 1.85, 0, 10},
        {MEMBER(BrakeGrip), 1.0, 0, 10},
        Parameter::Positive(MEMBER(RefLoad), 1500, 100, 50000),
        {MEMBER(LoadLoss), 0.075, 0, 1},
        Parameter::Positive(MEMBER(SlipLong), 0.10, 0.01, 1),
        Parameter::Positive(MEMBER(SlipSide), 0.105, 0.01, 1),
        {MEMBER(SlideGrip), 0.78, 0, 1},
        Parameter::Positive(MEMBER(Relaxation), 0.30, 0.01, 5),
        {MEMBER(LowDamping), 0.10, 0, 1},
        Parameter::Positive(MEMBER(Radius), 0.33, 0.1, 1),
        Parameter::Positive(MEMBER(WheelInertia), 1.2, 0.1, 100),
        {MEMBER(Rolling), 0.015, 0, 1},
        Parameter::Positive(MEMBER(Spring), 250000, 10000, 2000000),
        {MEMBER(GripDry), 1.0, 0, 5},
        {MEMBER(GripDamp), 0.80, 0, 5},
        {MEMBER(GripWet), 0.55, 0, 5},
        {MEMBER(BestTemp), 95, 0, 300},
        {MEMBER(TempLoss), 0.000045, 0, 1},
        {MEMBER(TempFloor), 0.85, 0, 1},
        {MEMBER(HeatShare), 0.5, 0, 1},
        Parameter::Positive(MEMBER(HeatCapacity), 9000, 500, 1000000),
        {MEMBER(CoolBase), 40, 0, 1000},
        {MEMBER(CoolSpeed), 2.0, 0, 50},
        {MEMBER(WearPerMJ), 0.035, 0, 100},
        {MEMBER(WearLoss), 0.12, 0, 1},
        {MEMBER(CamberSide), 0.8, -10, 10},
        {MEMBER(CamberLong), 0.6, -10, 10},
    };
    static constexpr ParameterSet set = {"tyremodel", "Dynamics/Tyres/", sizeof(Record), parameters};
    return set;
}

}  // namespace corvanta
