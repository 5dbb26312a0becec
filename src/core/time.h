#pragma once

namespace corvanta {

unsigned int Now();  // milliseconds since the start; wraps after 2^32
float Seconds();     // since the start

extern int g_scanLineRate;  // lines per second of the display

}  // namespace corvanta
