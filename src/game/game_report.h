#pragma once

#include "platform/types.h"

namespace corvanta {

class Server;

// What the console says of a game at its end: where it was, its results, its fastest lap and its length.
void PrintGameReport(const Server& mode, f64 simulatedSeconds);

}  // namespace corvanta
