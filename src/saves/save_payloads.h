#pragma once

#include <string>

#include "saves/save_layouts.h"

// Converts between the running game and the bytes of a record. On the main thread only.
namespace corvanta {

enum class SaveOutcome {
    Succeeded,
    Failed,     // the card's trouble, or nothing to save
    NotFound,   // no such save, or a slot that was never written
    Corrupted,  // a wrong stamp, size or content
};

// Which record is meant.
struct SaveSubject {
    SaveKind kind = SaveKind::None;
    i32 mode = 0;  // kind of game
    i32 slot = 0;  // from 1; 0 for none
    String name;   // as the player sees it
};

// A slot's record, a profile's record, or the whole file of a replay or a ghost. Fails when the game has
// nothing of this kind to save, or when it doesn't fit. What loading would refuse counts as corrupted.
SaveOutcome packPayload(const SaveSubject& subject, Stamp stamp, StringRef profileName, std::string& bytes);

// Checks the whole record first: a refused one changes nothing.
SaveOutcome applyPayload(const SaveSubject& subject, std::string_view bytes);

}  // namespace corvanta
