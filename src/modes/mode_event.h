#pragma once

#include "platform/types.h"

namespace corvanta {

// The steps that an event of the pause menu takes. Scripts handle events without steps themselves.
enum EventSteps { PauseFirst = 1, AskMode = 2, ResumeAfter = 4, NotifyScene = 8, EveryStep = 15 };

// What the pause menu sends: an event's number, its name here and in scripts, and its steps.
// clang-format off
#define MODE_EVENTS(event) \
    event(0,  Continue,                "continue",                  EveryStep) \
    event(1,  Restart,                 "restart",                   EveryStep) \
    event(2,  Replay,                  "replay",                    EveryStep) \
    event(3,  Quit,                    "quit",                      PauseFirst | AskMode) \
    event(4,  QuitToFrontend,          "quit_to_frontend",          PauseFirst | AskMode) \
    event(5,  RestartSession,          "restart_session",           AskMode | ResumeAfter | NotifyScene) \
    event(6,  AbandonQualificationLap, "abandon_qualification_lap", EveryStep) \
    event(7,  JumpToGarage,            "jump_to_garage",            EveryStep) \
    event(8,  RestartRace,             "restart_race",              AskMode | ResumeAfter | NotifyScene) \
    event(9,  SaveGame,                "save_game",                 0) \
    event(10, QuitSession,             "quit_session",              AskMode | ResumeAfter) \
    event(11, QuitRace,                "quit_race",                 PauseFirst | AskMode | ResumeAfter) \
    event(12, SkipLap,                 "skip_lap",                  AskMode | ResumeAfter | NotifyScene) \
    event(13, RestartTimeAttack,       "restart_time_attack",       AskMode | ResumeAfter | NotifyScene) \
    event(14, EndTimeAttack,           "end_time_attack",           0) \
    event(15, GhostReplay,             "ghost_replay",              EveryStep) \
    event(16, GhostCarMenu,            "ghost_car_menu",            0) \
    event(17, SetupCar,                "setup_car",                 0) \
    event(18, RestartQualification,    "restart_qualification",     AskMode | ResumeAfter | NotifyScene) \
    event(19, SkipTurn,                "skip_turn",                 EveryStep) \
    event(20, SkipToRace,              "skip_to_race",              EveryStep) \
    event(22, SaveReplay,              "save_replay",               0) \
    event(23, StopReplay,              "stop_replay",               AskMode) \
    event(24, ToggleAutoDirector,      "toggle_auto_director",      0)
// clang-format on

enum class ModeEvent : i32 {
#define EVENT(number, id, name, steps) id = number,
    MODE_EVENTS(EVENT)
#undef EVENT
};

}  // namespace corvanta
