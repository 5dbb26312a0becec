#include "hud/lap_timing_table.h"

#include <algorithm>

#include "cars/car_model.h"
#include "database/game_config.h"
#include "database/track.h"
#include "hud/hud_element.h"
#include "ui/draw/time_texts.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

namespace timingColours {
constexpr FEColour runningSector{127, 127, 0, 127}, ownBest{0, 127, 0, 127}, fastest{74, 26, 74, 127};
constexpr FEColour plain{255, 255, 255, 255},
    playerInPits{40, 88, 255, 255};  // pure blue is hard to see on a dark ground
}  // namespace timingColours

enum TimingColumn { PlaceColumn, NumberColumn, DriverColumn, FirstTimeColumn, SpeedColumn = 7 };

constexpr struct {
    f32 x;
    const char* title;  // the speed's title is for km/h
} timingColumns[] = {{32, "POS"},      {60, "CAR"},      {90, "DRIVER"}, {192, "SECT. 1"},
                     {252, "SECT. 2"}, {312, "SECT. 3"}, {372, "LAP"},   {436, "KM/H"}};

// There is no number 13.
int startNumberOf(int driverIndex) { return driverIndex + (driverIndex < 12 ? 1 : 2); }

}  // namespace

LapTimingTable::LapTimingTable() {
    pen.setFont("Frontend/Fonts/HelveticaNeue13-17Pt.font");
    if (GameConfig::current)
        units = GameConfig::current->profile.hud;
    if (const SceneContext* const scene = SceneContext::current) {
        sessionSerial = scene->serial;
        rowCount = std::min(int(scene->cars.size()), maxRaceCars);
    }
}

const SceneContext* LapTimingTable::session() const {
    const SceneContext* const scene = SceneContext::current;
    return scene && scene->serial == sessionSerial ? scene : nullptr;
}

void LapTimingTable::refresh() {
    const SceneContext* const scene = session();
    if (!scene)
        return;
    const SceneView* const view = scene->views.empty() ? nullptr : &scene->GetView(0);
    watchedRow = -1;
    for (const CarModel* car : scene->cars) {
        const CarLogicState& state = *car->logic;
        const int position = state.runningPosition;
        if (position < 0 || position >= rowCount)
            continue;
        Row& row =
            rows[position] = {.driver = car->driver ? g_Drivers.GetIndex(car->driver->name.hash()) : -1};
        if (state.zone == Zone::Track && state.sessionPhase < SessionPhase::InLap) {
            showRunningCar(row, state);
        } else {
            showLap(row, state.bestLap);
            row.colours.fill(car->playerIndex >= 0 ? timingColours::playerInPits : timingColours::plain);
        }
        if (view && car == view->followedCar)
            watchedRow = position;
        if (view && car == view->ownCar)
            ownRow = position;
    }
}

void LapTimingTable::showLap(Row& row, const LapTimes& lap) {
    if (lap.IsValid())
        row.times = {lap.sectors[0], lap.sectors[1], lap.sectors[2], lap.lap};
}

// Shows the car's last lap, overwritten sector by sector with the present one.
void LapTimingTable::showRunningCar(Row& row, const CarLogicState& car) {
    const int sector = std::clamp(car.splitIndex, 0, lapColumn - 1);
    showLap(row, car.lastValidLap);
    for (int done = 0; done < sector; ++done)
        if (!car.currentLap.discounted && car.currentLap.sectors[done] > 0)
            row.times[done] = car.currentLap.sectors[done];

    row.colours.fill(neutralColour);
    row.colours[sector] = timingColours::runningSector;
    if (car.laps < 2)
        return;
    if (car.runningPosition == 0)
        row.colours[lapColumn] = timingColours::fastest;
    else if (car.lastValidLap.IsValid() && car.bestLap.IsValid() && car.lastValidLap.lap <= car.bestLap.lap)
        row.colours[lapColumn] = timingColours::ownBest;
}

void LapTimingTable::draw() {
    constexpr int nearRows = 5;
    if (!session())
        return;
    if (mode == WatchedCar && watchedRow >= 0)
        drawRow(watchedRow, top);
    else if (mode == AroundOwnCar)
        drawTable(std::max(std::min(ownRow - nearRows / 2, rowCount - nearRows), 0), nearRows);
    else if (mode == AllCars)
        drawTable(0, rowCount);
}

void LapTimingTable::drawTable(int first, int count) {
    constexpr f32 belowTitles = 2;
    for (int column = PlaceColumn; column <= SpeedColumn; ++column) {
        const char* const title =
            column == SpeedColumn && units.InMiles() ? "MPH" : timingColumns[column].title;
        drawCell(column, top, LocalisedHUDText(title), timingColours::plain);
    }
    f32 y = top - belowTitles;
    for (int row = first; row < std::min(first + count, rowCount); ++row)
        drawRow(row, y -= pen.height());
}

void LapTimingTable::drawRow(int position, f32 y) {
    const Row& row = rows[position];
    drawCell(PlaceColumn, y, ShortText("%d", position + 1), timingColours::plain);
    if (row.driver >= 0) {
        drawCell(NumberColumn, y, ShortText("%d", startNumberOf(row.driver)), timingColours::plain);
        drawCell(DriverColumn, y, g_Drivers[row.driver].initname, timingColours::plain);
    }
    for (int sector = 0; sector < lapColumn; ++sector) {
        const f32 time = row.times[sector];
        drawCell(FirstTimeColumn + sector, y, time > 0 ? formatSeconds(time) : ShortText("--.---"),
                 row.colours[sector]);
    }
    const f32 lap = row.times[lapColumn], metres = session()->track->lapLengthKm * 1000;
    const FEColour colour = row.colours[lapColumn];
    drawCell(FirstTimeColumn + lapColumn, y, lap > 0 ? formatTimeShort(lap) : ShortText("-:--.---"), colour);
    drawCell(SpeedColumn, y,
             lap > 0 ? ShortText("%.1f", metres / lap * units.SpeedFactor()) : ShortText("---.-"), colour);
}

void LapTimingTable::drawCell(int column, f32 y, StringRef text, FEColour colour) {
    pen.position = {timingColumns[column].x, y};
    pen.colours = CornerColours(colour);
    pen.draw(text);
}

}  // namespace corvanta
