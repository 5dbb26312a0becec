// RaceWeekend: its saved games and replays.
//
// Both begin with the opening, their kind and the frame rate. A game goes on with SavedHead, the standings of
// a championship, both tables and the strategy, and ends with the player's set-up when it was saved under the
// main screen, else with the running session. A replay goes on with the session's number and the recording.

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "modes/weekend/race_weekend.h"

namespace corvanta {
namespace {

enum class SavedKind : u32 { Game, Replay };

constexpr int savedSessionSize = 219136;  // bytes: the components, and zeros

struct SavedHead {
    Session session;
    OverlayMode overlayMode;
    u32 isChampionship, isCareer;
    u32 practiceCount;
};
static_assert(sizeof(SavedHead) == 20);

struct SavedTable {
    QualifyingTable table;
    HString key;  // of the published block; not read
};
static_assert(sizeof(SavedTable) == 328);

bool isSession(Session session) { return session > Session::None && session <= Session::Race; }

bool isTableOf(const RaceWorld& world, const QualifyingTable& table) {
    return table.count <= world.cars.size() && std::ranges::all_of(table.Entries(), [&](const auto& entry) {
               return entry.kind <= QualifyingEntry::Timed && world.HasDriver(entry.driver) &&
                      std::isfinite(entry.time);
           });
}

bool refuseWeekend() {
    std::printf("The saved weekend is cut short or damaged\n");
    return false;
}

// Notices a write that fell short, which the stream's status may not show.
class CheckedOutput final : public Output {
public:
    explicit CheckedOutput(Output& target) : stream(target) {}

    int write(const void* data, int count) override {
        const int done = stream.write(data, count);
        failure |= done != count || stream.status() != 0;
        return done;
    }
    String describe() const override { return stream.describe(); }

    template <class... Values>
    void put(const Values&... values) {
        (write(&values, sizeof values), ...);
    }
    void putZeros(int count) {
        static constexpr u8 zeros[1024] = {};
        for (; count > 0; count -= int(sizeof zeros))
            write(zeros, std::min(count, int(sizeof zeros)));
    }

private:
    Output& stream;
};

}  // namespace

struct RaceWeekend::Saved {
    SavedHead head;
    Championship standings;
    SavedTable tables[Qualifying::roundCount];
    PitStrategy strategy;
    DriverSetup setup;
};

RaceWeekend::RaceWeekend(Input& saved, Championship* standings)
    : GarageMode("RaceWeekend", saved), championship(standings) {
    constexpr f32 untilPause = 0.05f;  // s, enough for the race to be drawn
    if (!HasPlayers(1))
        return;
    SetUp();
    const auto kind = ValueReader(saved).get<SavedKind>();
    if (kind == SavedKind::Replay) {
        ShowSavedReplay(saved);
        return;
    }

    GarageMode::Start();
    if (!(kind == SavedKind::Game ? LoadGame(saved) : refuseWeekend())) {
        Refuse();
        return;
    }
    Reseed();
    if (progress.overlayMode == OverlayMode::None)
        Player().SchedulePause(untilPause);
}

bool RaceWeekend::CanSaveGame() const {
    return !isCareer && progress.session == Session::Race && HasReplay() && !IsRaceOver() &&
           !PlayersCar().IsInPitSequence() && !PlayersCar().IsOut();
}

bool RaceWeekend::SaveGame(Output& stream) {
    const int stateSize = int(ComponentRegistry::instance().GetSaveSize());
    const bool savesSession = progress.overlayMode != OverlayMode::MainScreen;
    if (savesSession && stateSize > savedSessionSize) {
        std::printf("The race takes %d bytes and can't be saved\n", stateSize);
        return false;
    }

    CheckedOutput out(stream);
    WriteOpening(out);
    out.put(SavedKind::Game, u32(options.framerate),
            SavedHead{progress.session, progress.overlayMode, isChampionship, isCareer,
                      world->weekend.practiceCount});
    if (isChampionship)
        championship->WriteImage(out);
    out.put(SavedTable{qualifying.FirstRound(), StringRef("qualresultsA").hash()},
            SavedTable{qualifying.SecondRound(), StringRef("qualresultsB").hash()}, strategy);
    if (savesSession) {
        SaveRace(out);
        out.putZeros(savedSessionSize - stateSize);
    } else {
        DriverSetup setup;
        Player().GetSetup(setup);
        out.put(setup);
    }
    return out.status() == 0;
}

// Reads all but a running session, of which it only checks that it is there.
bool RaceWeekend::Read(Input& stream, Saved& saved) const {
    ValueReader values(stream);
    values.get<u32>();  // the frame rate, which the options have too
    const SavedHead& head = saved.head = values.get<SavedHead>();
    if (values.damaged || !isSession(head.session) || u32(head.overlayMode) >= u32(OverlayMode::TestDrive) ||
        head.isChampionship > 1 || head.isCareer > 1)
        return refuseWeekend();
    if (head.isChampionship && !saved.standings.ReadImage(stream))
        return false;

    values.read(saved.tables, sizeof saved.tables);
    saved.strategy = values.get<PitStrategy>();
    if (head.overlayMode == OverlayMode::MainScreen)
        saved.setup = values.get<DriverSetup>();
    else
        values.damaged |= stream.remaining() < savedSessionSize;
    const auto fits = [&](const SavedTable& stored) { return isTableOf(*world, stored.table); };
    if (values.damaged || !std::ranges::all_of(saved.tables, fits) ||
        u32(saved.strategy.stopCount) > PitStrategy::maxStops)
        return refuseWeekend();
    return true;
}

// The standings are touched last, when nothing can fail any more.
bool RaceWeekend::LoadGame(Input& stream) {
    const auto saved = std::make_unique<Saved>();
    if (!Read(stream, *saved))
        return false;
    const SavedHead& head = saved->head;
    isChampionship = false;
    strategy = saved->strategy;
    world->weekend.practiceCount = head.practiceCount;

    if (head.overlayMode == OverlayMode::MainScreen) {
        Enter(head.session);
        qualifying.TakeTables(saved->tables[0].table, saved->tables[1].table);
        Player().ApplySetup(saved->setup);
        ShowMainScreen();
    } else if (!ResumeSession(stream, *saved)) {
        return false;
    }
    progress.qualificationDone = head.session >= Session::Qualifying;
    isCareer = head.isCareer;
    isChampionship = head.isChampionship && championship;
    if (isChampionship)
        *championship = saved->standings;
    return true;
}

// The session is begun first, from the saved grid, so that a restart has a beginning to go back to.
bool RaceWeekend::ResumeSession(Input& stream, const Saved& saved) {
    const QualifyingTable &first = saved.tables[0].table, &second = saved.tables[1].table;
    qualifying.TakeTables(first, second);
    progress.roundsComplete = Qualifying::roundCount;  // so that a grid that was made up stays, too
    BeginSession(saved.head.session);
    qualifying.TakeTables(first, second);
    if (!LoadRace(stream))
        return false;

    world->RefreshCarAids(CarFilter::All);
    if (session)
        session->GoOn();
    if (!IsPlayerInGarage()) {
        ShowDriving();
        Player().TakeControl();
    }
    Player().PublishSetup();
    return true;
}

bool RaceWeekend::SaveReplay(Output& stream) {
    CheckedOutput out(stream);
    WriteOpening(out);
    out.put(SavedKind::Replay, u32(options.framerate), progress.session);
    replay->Save(out);
    return out.status() == 0;
}

bool RaceWeekend::LoadReplay(Input& stream) {
    ValueReader values(stream);
    values.get<u32>();  // the frame rate
    const auto number = values.get<Session>();
    if (!isSession(number))
        return refuseWeekend();
    if (!replay->Load(stream))
        return false;
    Enter(number);
    progress.overlayMode = OverlayMode::None;
    isChampionship = false;
    return true;
}

}  // namespace corvanta
