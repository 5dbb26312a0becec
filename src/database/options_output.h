#pragma once

#include <optional>

#include "platform/types.h"

namespace corvanta {

// Where the player's options take effect: the mixer, the texts and the display. The frontend connects them;
// this base class does nothing.
class OptionsOutput {
public:
    // Levels of the mixer's groups from 0 to 1, in the order of their numbers.
    struct GroupVolumes {
        f32 sfx = 0, commentaryTv = 0, commentaryPit = 0, music = 0, frontendMusic = 0;
    };
    struct Position {
        i32 x = 0, y = 0;
    };

    virtual ~OptionsOutput() = default;

    virtual void setMasterVolume(f32) {}
    virtual void setGroupVolumes(const GroupVolumes&) {}  // all of them at once
    virtual void setLanguage(i32) {}
    virtual Position picturePosition() { return {}; }
    virtual void setPicturePosition(Position) {}

    // Where the picture stood when it was first asked for, before any options moved it.
    Position basePosition() { return base ? *base : base.emplace(picturePosition()); }

    static OptionsOutput& current();
    static void setCurrent(OptionsOutput& output);  // it must outlive all options

private:
    std::optional<Position> base;
};

}  // namespace corvanta
