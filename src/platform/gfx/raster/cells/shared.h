#pragma once

// All that the painters of cells share with the rest of the program. It is read before a source asks for
// wider instructions: the linker keeps only one copy of an inline function, and that must run on every
// processor.

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wuninitialized"  // of lanes that are undefined on purpose
#ifndef __clang__
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#endif
#include <immintrin.h>
#pragma GCC diagnostic pop

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <type_traits>
#include <utility>

#include "platform/gfx/raster/painter.h"
#include "platform/gfx/raster/values.h"

// Code between the two macros may use instructions that not every processor has.
#define PRAGMA(text) _Pragma(#text)
#ifdef __clang__
#define BEGIN_INSTRUCTIONS(list) \
    PRAGMA(clang attribute push(__attribute__((target(list))), apply_to = function))
#define END_INSTRUCTIONS PRAGMA(clang attribute pop)
#else
#define BEGIN_INSTRUCTIONS(list) PRAGMA(GCC target(list))
#define END_INSTRUCTIONS
#endif
