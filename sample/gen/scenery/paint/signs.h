#pragma once

#include <string>
#include <vector>

#include "sample/gen/common/tables.h"
#include "sample/gen/scenery/paint/canvas.h"

namespace corvanta::samplegen::park {

Colours coloursOf(const Row& row, const char* column);  // none if it is empty

// A part of a texture, from 0 to 1; beyond that it repeats.
struct Patch {
    f32 left = 0, top = 0, right = 1, bottom = 1;

    // The part of a texture that is cut into equal cells, counted row by row. A rim is left out, so that no
    // neighbour shows.
    static Patch cell(int index, int columns, int rows, f32 rim = 0.02f);
    Patch repeated(f32 times) const { return {0, top, times, bottom}; }  // of one as wide as its texture
    Patch mirrored() const { return {right, top, left, bottom}; }
};

// All that bears writing or colours of the tables: five textures, and where each sign lies in them.
class Signs {
public:
    // The colours of spectators and name boards come from the circuit's table [start].
    Signs(Table sponsorTable, const std::string& circuit, const Table& start);

    Picture paintBanners() const;
    Picture paintCircuitName() const;
    Picture paintBoards() const;
    Picture paintTeams() const;
    Picture paintFlags() const;
    const Colours& fanColours() const { return fans; }

    static constexpr f32 bannerShape = 4;  // width by height
    int sponsors() const { return int(sponsorRows.size()); }
    Patch banner(int sponsor) const {
        return Patch::cell(sponsor % sponsors(), 1, rowsOfBanners).repeated(1);
    }

    static Patch board(size_t kind) { return Patch::cell(int(kind), 4, 4); }  // a row of `furniture`
    Patch teamName(size_t team) const { return Patch::cell(int(team), 1, int(teams.size())).repeated(1); }
    Colour teamColour(size_t team, size_t which = 0) const;  // main, second, accent
    Patch flag(size_t country) const { return Patch::cell(int(country % countries.size()), 4, 4); }

    const Table furniture;

private:
    static constexpr int rowsOfBanners = 8;

    const Glyphs glyphs = readGlyphs();

    const Table sponsorRows;
    const std::string nameOfCircuit;
    Table teams, countries;
    Colours fans{rgb(0xC0282E), rgb(0x28508C), rgb(0xE8E6E0), rgb(0xE0BC30)};
    Colours nameBoard{rgb(0x0E2240), rgb(0xF4F4F0), rgb(0xFF7A1A)};
};

}  // namespace corvanta::samplegen::park
