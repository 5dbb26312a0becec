#pragma once

namespace corvanta {

// Loads the databases and makes what every race needs; all of it stays to the end of the program. The boot
// script asks for it before its first game. A second call does nothing.
void RunInitTask();

}  // namespace corvanta
