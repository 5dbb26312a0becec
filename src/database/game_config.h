#pragma once

#include "database/arcade_season.h"
#include "database/driver.h"
#include "database/game_options.h"
#include "database/team.h"
#include "database/user_profile.h"

namespace corvanta {

struct Track;

// The game that the player is setting up or playing. There is one, inside the scripts' object "game".
class GameConfig {
public:
    struct Entry {
        String driver, team;  // names of their records
    };
    static constexpr int maxPlayers = 4, gridSlots = 20;

    GameConfig();  // its options take effect, and its arcade season is published
    ~GameConfig();
    GameConfig(const GameConfig&) = delete;
    GameConfig& operator=(const GameConfig&) = delete;

    static inline GameConfig* current = nullptr;  // null until a Lua state has opened "game"

    void setTrackIndex(int index);  // also sets the arcade season's round; 0 for an index without a track
    int getTrackIndex() const { return trackIndex; }

    static int getTrackCount();
    static Track* getTrack(int index);  // the first one for an index without a track; null without tracks
    static int getDriverCount() { return g_Drivers.size(); }
    static Driver* findDriver(StringRef name) { return g_Drivers.Find(name.hash()); }
    static Driver* getDriver(int index);  // null out of range
    static int getTeamCount() { return g_Teams.size(); }
    static Team* findTeam(StringRef name) { return g_Teams.Find(name.hash()); }
    static Team* getTeam(int index);  // null out of range

    // Slots of the grid run from 0 to 19.
    void setGridEntry(int slot, StringRef driver, StringRef team) { grid[slot] = {driver, team}; }
    StringRef getGridDriver(int slot) const { return grid[slot].driver; }
    StringRef getGridTeam(int slot) const { return grid[slot].team; }
    int findPlayerGridSlot(int player) const;  // 0 when the player is not on the grid

    void rewardAltIntro();

    // A loaded game waits here, one at a time, for the mode that will continue it. The stream still belongs
    // to this class.
    static void setBufferedGame(const void* data, int size, int gameMode, bool isReplay);
    static Input* getBufferedGameStream();  // null when none is pending
    static void clearBufferedGame();
    static int getBufferedGameMode();
    static bool isBufferedReplay();  // of the last loaded game

    i32 gameMode = 0;      // one of the scripts' constants mode_none to mode_pod_demo
    i32 entrantCount = 1;  // slots of the grid in use
    i32 lapCount = 0;
    i32 playerCount = 1;
    i32 longTurnLength = 0;  // 0 or 1
    i32 loadedGame = 0;      // 1 after a game was loaded

    bool unlockAltIntro = false;
    GameOptions options{true};
    UserProfile profile;
    Entry players[maxPlayers];
    Entry grid[gridSlots];
    ArcadeSeasonInfo arcadeSeason;
    const HString arcadeSeasonKey = StringRef(ArcadeSeasonInfo::name).hash();  // key of the published season

private:
    i32 trackIndex = 0;
};
static_assert(sizeof(GameConfig) < 32 * 1024);

}  // namespace corvanta
