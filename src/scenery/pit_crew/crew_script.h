#pragma once

#include "platform/types.h"

// The names and times that the pit crew shares with its files. Times are seconds of the animations, which are
// all made for pits on the right.
namespace corvanta {

// The tracks of the crew's two streams.
namespace crew_track {

constexpr const char *car = "Car", *visorMan = "VisorGuy";
constexpr const char *frontJackMan = "FrontJackGuy", *frontJack = "JackFront";
constexpr const char *rearJackMan = "RearJackGuy", *rearJack = "JackRear";

// The tracks of a wheel on the right; the team on the left plays them mirrored.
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

// The names of a figure's textures that its team's textures replace.
namespace crew_texture {

constexpr const char *arms = "HarlowArms", *legs = "HarlowLegs", *torso = "HarlowTorso";
constexpr const char* helmets[] = {"pitcrewKestrel", "pitcrewHarlow", "corsano"};
constexpr const char *jack = "lolly_pit", *sign = "lolly_pit_texture";

}  // namespace crew_texture

struct PitChoreography {
    const char* streamFile;
    f32 arriveTime;       // the stream runs up to here as the car comes in
    f32 holdTime;         // the crew's work is done
    f32 signReleaseTime;  // the sign's animation waits here for the release
    int signAnimation;
};
constexpr PitChoreography fuelChoreography{"Skins\\PitCrew\\FuelTyres.stream", 4.5f, 12, 14.333334f, 0};
constexpr PitChoreography noseChoreography{"Skins\\PitCrew\\NoseFuelTyres.stream", 3.9f, 18.16f, 19.166668f,
                                           1};

constexpr f32 fuelArriveTime = 4.5f, fuelHoldTime = 12;  // the hose is put on, and waits to be pulled away
constexpr f32 signArriveTime = 5, signSpeed = 1.1f;
constexpr f32 signSetBack = 0.6f;  // m that the sign and its man stand behind the place in their files

// The parts of the crew that work in a stop.
struct PitCrewSequence {
    const PitChoreography* choreography = &fuelChoreography;
    bool tyres = false;        // wheel teams and jacks
    bool noseChange = false;   // the nose team
    bool noseRemoved = false;  // the old nose is seen
    bool visor = false, sign = false, fuel = false;
};

}  // namespace corvanta
