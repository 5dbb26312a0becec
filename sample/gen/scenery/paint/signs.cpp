#include "sample/gen/scenery/paint/signs.h"

#include <stdexcept>

#include "core/text/string.h"
#include "sample/gen/common/car_number.h"
#include "sample/gen/image/flags.h"

namespace corvanta::samplegen::park {
namespace {

constexpr f32 boldPen = 2.2f, sportySlant = 0.18f;

void paintMark(Canvas& canvas, const std::string& mark, Point middle, Colour accent, Colour paper) {
    if (mark == "disc" || mark == "ring") {
        canvas.disc(middle, 19, accent);
        canvas.disc({middle.x + (mark == "disc" ? 8 : 0), middle.y - (mark == "disc" ? 5 : 0)}, 11, paper);
        return;
    }
    for (const f32 step : {-12.0f, 0.0f, 12.0f}) {
        const f32 x = middle.x + step;
        if (mark == "bars") {
            canvas.line({x - 4, middle.y + 14}, {x + 4, middle.y - 14}, 7, accent);
            continue;
        }
        for (const f32 end : {-14.0f, 14.0f})
            canvas.line({x - 5, middle.y + end}, {x + 5, middle.y}, 5.5f, accent);
    }
}

}  // namespace

Colours coloursOf(const Row& row, const char* column) {
    Colours colours;
    if (row.has(column))
        for (const std::string& colour : row.words(column))
            colours.push_back(parseColour(colour));
    return colours;
}

Patch Patch::cell(int index, int columns, int rows, f32 rim) {
    const f32 x = f32(index % columns), y = f32(index / columns);
    return {(x + rim) / f32(columns), (y + rim) / f32(rows), (x + 1 - rim) / f32(columns),
            (y + 1 - rim) / f32(rows)};
}

Signs::Signs(Table sponsorTable, const std::string& circuit, const Table& start)
    : furniture(readTables("tables/furniture.txt").at("furniture")),
      sponsorRows(std::move(sponsorTable)),
      nameOfCircuit(toUpperLatin1(circuit.c_str()).text) {
    if (sponsorRows.empty() || sponsors() > rowsOfBanners)
        throw std::runtime_error("a circuit has 1 to " + std::to_string(rowsOfBanners) + " sponsors");
    const std::map<std::string, Table> world = readTables("tables/world.txt");
    for (const Row& team : world.at("teams"))
        if (team["list"] == "teams2004")
            teams.push_back(team);
    countries = world.at("countries");
    if (start.empty())
        return;
    const Row& row = start.front();
    if (row.has("fans"))
        fans = coloursOf(row, "fans");
    if (row.has("board"))
        nameBoard = coloursOf(row, "board");
    if (nameBoard.size() != 3)
        row.fail("column 'board' needs colours for paper, ink and underline");
}

Colour Signs::teamColour(size_t team, size_t which) const {
    return parseColour(teams.at(team).words("colours").at(which));
}

Picture Signs::paintBanners() const {
    constexpr f32 height = 64;
    Canvas canvas(256, int(height) * rowsOfBanners);
    for (f32 top = 0; const Row& sponsor : sponsorRows) {
        const Colour paper = parseColour(sponsor["paper"]), accent = parseColour(sponsor["accent"]);
        const Lettering name(glyphs, sponsor["name"], boldPen, sportySlant);
        canvas.fill({0, top, 256, height}, paper, shade(paper, 0.9f));
        paintMark(canvas, sponsor["mark"], {36, top + height / 2}, accent, shade(paper, 0.95f));
        canvas.write(name, {62, top + 9, 184, 46}, parseColour(sponsor["ink"]));
        top += height;
    }
    return canvas;
}

Picture Signs::paintCircuitName() const {
    const Colour paper = nameBoard[0], ink = nameBoard[1], underline = nameBoard[2];
    Canvas canvas(256, 64);
    canvas.fill(canvas.whole(), underline);
    canvas.fill(canvas.whole().inset(3), paper, shade(paper, 0.88f));
    canvas.write(Lettering(glyphs, nameOfCircuit, boldPen, sportySlant), {12, 9, 232, 42}, ink);
    canvas.fill({12, 55, 232, 3}, underline);
    return canvas;
}

Picture Signs::paintBoards() const {
    constexpr f32 side = 64;
    Canvas canvas(256, 256);
    for (size_t kind = 0; kind < furniture.size(); kind++) {
        const Row& row = furniture[kind];
        const Area cell{f32(kind % 4) * side, f32(kind / 4) * side, side, side};
        const Colour ink = parseColour(row["ink"]);
        canvas.fill(cell, parseColour(row["paper"]));
        if (row.has("sign"))
            canvas.write(Lettering(glyphs, row["sign"], boldPen),
                         {cell.x + 4, cell.y + 12, side - 8, side - 24}, ink);
        else
            canvas.fill({cell.x, cell.y + side * 0.35f, side, side / 4}, ink);
    }
    return canvas;
}

// A team's board spans both its garages. Seen from the lane, the second driver's is on the left.
Picture Signs::paintTeams() const {
    Canvas canvas(256, 256);
    const f32 height = 256 / f32(teams.size());
    for (size_t team = 0; team < teams.size(); team++) {
        const f32 top = f32(team) * height;
        std::string name = teams[team]["full name"];
        for (char& letter : name)
            letter = char(std::toupper(letter));
        canvas.fill({0, top, 256, height}, teamColour(team));
        canvas.write(Lettering(glyphs, name, boldPen, sportySlant), {36, top + 5, 184, height - 10},
                     teamColour(team, 1));
        for (const int driver : {1, 2}) {
            const Area plate{driver == 1 ? 226.0f : 4.0f, top + 3, 26, height - 6};
            canvas.fill(plate, grey(0.94f));
            canvas.write(Lettering(glyphs, carNumber(int(team), driver), boldPen), plate.inset(2),
                         grey(0.1f));
        }
    }
    return canvas;
}

Picture Signs::paintFlags() const {
    constexpr int width = 32, height = 16;
    Canvas canvas(4 * width, 4 * height);
    for (int i = 0; const Row& country : countries) {
        const Picture flag = drawFlag(country["name"], width, height);
        for (int pixel = 0; pixel < width * height; pixel++)
            canvas.at(i % 4 * width + pixel % width, i / 4 * height + pixel / width) =
                flag.pixels[size_t(pixel)];
        i++;
    }
    return canvas;
}

}  // namespace corvanta::samplegen::park
