#include "database/game_config.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <new>

#include "core/data_registry.h"
#include "core/streams/memory_streams.h"
#include "database/track.h"

namespace corvanta {
namespace {

struct BufferedGame {
    i32 gameMode = 0;  // 0 when none is pending
    bool isReplay = false;
    std::unique_ptr<Input> stream;
} buffered;

template <class Collection>
auto* recordAt(const Collection& records, int index) {
    return index >= 0 && index < records.size() ? &records[index] : nullptr;
}

}  // namespace

GameConfig::GameConfig() {
    current = this;
    DataRegistry::Publish(arcadeSeasonKey, &arcadeSeason, sizeof arcadeSeason);
}

GameConfig::~GameConfig() {
    DataRegistry::Withdraw(arcadeSeasonKey);
    if (current == this)
        current = nullptr;
}

void GameConfig::setTrackIndex(int index) {
    trackIndex = recordAt(g_Tracks, index) ? index : 0;
    arcadeSeason.round = u32(trackIndex);
}

int GameConfig::getTrackCount() { return g_Tracks.size(); }

Track* GameConfig::getTrack(int index) {
    Track* const track = recordAt(g_Tracks, index);
    return track ? track : recordAt(g_Tracks, 0);
}

Driver* GameConfig::getDriver(int index) { return recordAt(g_Drivers, index); }

Team* GameConfig::getTeam(int index) { return recordAt(g_Teams, index); }

int GameConfig::findPlayerGridSlot(int player) const {
    const Entry& wanted = players[player];
    for (int slot = 0; slot < std::min(entrantCount, gridSlots); ++slot) {
        if (grid[slot].driver == wanted.driver && grid[slot].team == wanted.team)
            return slot;
    }
    return 0;
}

void GameConfig::rewardAltIntro() {
    profile.rewardAltIntro = 1;
    unlockAltIntro = true;
}

void GameConfig::setBufferedGame(const void* data, int size, int gameMode, bool isReplay) {
    if (buffered.gameMode)
        return;
    buffered.stream = nullptr;
    if (size <= 0)
        return;

    std::unique_ptr<char[]> copy(new (std::nothrow) char[size]);
    if (!copy) {
        std::printf("No room for a saved game of %d bytes\n", size);
        return;
    }
    std::memcpy(copy.get(), data, size);
    buffered = {gameMode, isReplay, std::make_unique<InputMem>(std::move(copy), size)};
}

Input* GameConfig::getBufferedGameStream() { return buffered.gameMode ? buffered.stream.get() : nullptr; }

void GameConfig::clearBufferedGame() { buffered = {0, buffered.isReplay, nullptr}; }

int GameConfig::getBufferedGameMode() { return buffered.gameMode; }

bool GameConfig::isBufferedReplay() { return buffered.isReplay; }

}  // namespace corvanta
