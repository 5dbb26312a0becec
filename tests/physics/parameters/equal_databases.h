#pragma once

#include "physics/parameters/dynamics_database.h"

namespace corvanta {

// Every look-up, for all teams and tracks that are loaded.
void ExpectEqual(const DynamicsDatabase& a, const DynamicsDatabase& b);

}  // namespace corvanta
