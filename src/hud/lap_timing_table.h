#pragma once

#include <array>

#include "database/user_profile.h"
#include "race/car/car_logic_state.h"
#include "race/track_state.h"
#include "ui/widgets/pen.h"

namespace corvanta {

class SceneContext;

// The timing monitor of practice and qualifying: a row for each car, in running order, with its sectors, lap
// and speed. It belongs to the session in which it was made, and shows nothing once that has ended.
class LapTimingTable {
public:
    // Scripts know the numbers.
    enum Mode : i32 { WatchedCar, AroundOwnCar, AllCars };

    LapTimingTable();

    void refresh();
    void draw();

    i32 mode = AllCars;
    f32 top = 0;  // of the first line; the others are below it

private:
    static constexpr int timeColumns = 4, lapColumn = 3;

    struct Row {
        i32 driver = -1;  // his index in the database; -1 when he is unknown
        std::array<f32, timeColumns> times{-1, -1, -1, -1};  // s; negative: none
        std::array<FEColour, timeColumns> colours{};
    };

    const SceneContext* session() const;  // null when it has ended
    static void showLap(Row& row, const LapTimes& lap);
    static void showRunningCar(Row& row, const CarLogicState& car);
    void drawTable(int first, int count);
    void drawRow(int position, f32 y);
    void drawCell(int column, f32 y, StringRef text, FEColour colour);

    u32 sessionSerial = 0;
    HUDOptions units;
    Pen pen;
    std::array<Row, maxRaceCars> rows;
    int rowCount = 0;
    int watchedRow = -1, ownRow = 0;
};

}  // namespace corvanta
