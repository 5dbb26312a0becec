#pragma once

#include "sound/speech_player.h"

namespace corvanta {

// What the commentator can say. The speech banks have a phrase for each number.
enum class SpeechEvent : i32 {
    PlaceLost = 0,
    PoorStart = 1,
    MeterLowInACrash = 2,
    MeterEmpty = 3,
    MeterNearlyEmpty = 4,
    MeterLow = 5,
    FastestLap = 6,
    LastLapBehind = 7,
    LastLapAhead = 8,
    FinishedSecond = 9,
    FinishedThird = 10,
    PlaceWonInFront = 11,
    PlaceWon = 12,
    GoodStart = 13,
    FinishedBehind = 16,
    Introduction = 18,
    Won = 21,
    Start = 22,
};

struct SpeechMessage {
    SpeechEvent event;
    i32 driver = 0, team = 0;      // as the speech banks number them
    i32 position = -1, laps = -1;  // -1 when it is about no car
    i32 round = 0;
};
static_assert(sizeof(SpeechMessage) == 24);

// The banks' number of each driver, by his "soundid". Team-mates are neighbours there.
constexpr i32 speechDrivers[] = {10, 11, 0, 1, 12, 13, 16, 17, 4, 5, 19, 18, 6, 7, 8, 9, 15, 14, 2, 3};

// A career's player has the "soundid" of the driver whose seat he took, but not his name. The banks know the
// one that the game suggests. Under any other he is the driver of his team, by its number.
constexpr StringRef playersSpeechName = "Reedham";
constexpr i32 speechDriverOfPlayer = 20, speechDriversByTeam = 21;
constexpr i32 speechNoTeam = std::size(speechDrivers) / 2;  // what would name it is left out

constexpr StringRef speechDirectory = "Audio/A_Com/";
constexpr const char* speechBankNames[] = {"A_GBR", "A_GER", "A_FRA",
                                           "A_ITA", "A_ESP", "A_FIN"};  // by language

// The commentator's voice. Times are his, in seconds.
class CommentarySpeech {
public:
    explicit CommentarySpeech(i32 language);

    void say(const SpeechMessage& message);
    void stop(f32 now);
    void poll(f32 now);
    void setPaused(bool paused) { player.setFlag(paused); }

    bool isSpeaking() const { return speaking; }
    bool hasRested(f32 now) const;  // long enough for the next phrase

private:
    SpeechPlayer player;
    bool speaking = false;
    f32 lastEnd = 0;
};

}  // namespace corvanta
