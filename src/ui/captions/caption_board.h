#pragma once

#include "core/text/string_ref.h"

namespace corvanta {

// Captions that are shown together, until they are done.
class CaptionBoard {
public:
    explicit CaptionBoard(HString boardId) : id(boardId) {}
    virtual ~CaptionBoard() = default;

    virtual void Enter() = 0;  // from the beginning
    virtual void Exit() = 0;
    virtual void Update() = 0;
    virtual void Draw(f32 clock, f32 scale) = 0;  // between Begin2D and End2D

    bool IsDone() const { return done; }

    const HString id;

protected:
    bool done = false;
};

}  // namespace corvanta
