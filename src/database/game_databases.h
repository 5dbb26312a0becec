#pragma once

namespace corvanta {

// Fills the collections of teams, tracks, drivers and countries, once.
void LoadGameDatabases();

}  // namespace corvanta
