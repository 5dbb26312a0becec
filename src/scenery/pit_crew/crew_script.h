#pragma once

#include "platform/types.h"

// What the pit crew and the makers of its files agree on: names and times. Times are seconds of the
// animations; all of them are written for pits on the right.
namespace corvanta {

// The tracks of the crew's two streams.
namespace crew_track {

constexpr const char *car = "Car", *visorMan = "VisorGuy";
constexpr const char *frontJackMan = "FrontJackGuy", *frontJack = "JackFront";
constexpr const char *rearJackMan = "RearJackGuy", *rearJack = "JackRear";

// Those of a wheel on the right; the team on the left plays them mirrored.
struct Wheel {
    const char *offMan, *onMan, *gunMan, *gun, *oldWheel, *newWheel;
};
constexpr Wheel frontWheel{"FrontWheelOffGuy", "FrontWheelOnGuy",  "FrontDrillGuy",
                           "DrillFront",       "FrontWheelRemove", "FrontWheelAttach"};
constexpr Wheel rearWheel{"RearWheelOffGuy", "RearWheelOnGuy",  "RearDrillGuy",
                          "DrillRear",       "RearWheelRemove", "RearWheelAttach"};

constexpr const char *noseOffMan = "noseremoverguy", *noseOnMan = "noseattachguy";
constexpr const char *noseScrewMan = "nosescrewerguy", *oldNose = "NoseRemove", *newNose = "NoseAttach";

}  // namespace crew_track

// Where the animations expect the car's parts.
namespace crew_marker {

constexpr const char *frontAxle = "AxelFrontRight", *rearAxle = "AxelRearRight";
constexpr const char *nose = "NoseAttach", *body = "CarBody";

}  // namespace crew_marker

// The names of a figure's textures, in whose place it wears its team's.
namespace crew_texture {

constexpr const char *arms = "HarlowArms", *legs = "HarlowLegs", *torso = "HarlowTorso";
constexpr const char* helmets[] = {"pitcrewKestrel", "pitcrewHarlow", "corsano"};
constexpr const char *jack = "lolly_pit", *sign = "lolly_pit_texture";

}  // namespace crew_texture

struct PitChoreography {
    const char* streamFile;
    f32 arriveTime;       // the stream runs up to here as the car comes in
    f32 holdTime;         // its work is done
    f32 signReleaseTime;  // the sign's animation waits here for the release
    int signAnimation;
};
constexpr PitChoreography fuelChoreography{"Skins\\PitCrew\\FuelTyres.stream", 4.5f, 12, 14.333334f, 0};
constexpr PitChoreography noseChoreography{"Skins\\PitCrew\\NoseFuelTyres.stream", 3.9f, 18.16f, 19.166668f,
                                           1};

constexpr f32 fuelArriveTime = 4.5f, fuelHoldTime = 12;  // the hose goes on, and waits to be pulled away
constexpr f32 signArriveTime = 5, signSpeed = 1.1f;
constexpr f32 signSetBack = 0.6f;  // m by which sign and man stand behind the place that their files give

// Who takes part in a stop.
struct PitCrewSequence {
    const PitChoreography* choreography = &fuelChoreography;
    bool tyres = false;        // wheel teams and jacks
    bool noseChange = false;   // the nose team
    bool noseRemoved = false;  // the old nose is seen
    bool visor = false, sign = false, fuel = false;
};

}  // namespace corvanta
