#pragma once

#include "sound/speech_player.h"

namespace corvanta {

// The commentator's remarks. The speech banks have a phrase for each number.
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
    i32 position = -1, laps = -1;  // -1 when the message isn't about a car
    i32 round = 0;
};
static_assert(sizeof(SpeechMessage) == 24);

// Each driver's number in the speech banks, by his "soundid". Team-mates have neighbouring numbers.
constexpr i32 speechDrivers[] = {10, 11, 0, 1, 12, 13, 16, 17, 4, 5, 19, 18, 6, 7, 8, 9, 15, 14, 2, 3};

// In a career the player has the "soundid" of the driver whose seat he took, but his own name. The banks know
// the surname that the game suggests; a player with any other is called the driver of his team.
constexpr StringRef playersSpeechName = "Reedham";
constexpr i32 speechDriverOfPlayer = 20, speechDriversByTeam = 21;
constexpr i32 speechNoTeam = std::size(speechDrivers) / 2;  // leaves out the words that name the team

constexpr StringRef speechDirectory = "Audio/A_Com/";
constexpr const char* speechBankNames[] = {"A_GBR", "A_GER", "A_FRA",
                                           "A_ITA", "A_ESP", "A_FIN"};  // by language

// The commentator's voice. Times are seconds on the commentator's clock.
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
