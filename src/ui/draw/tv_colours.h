#pragma once

namespace corvanta {

inline void LoadTVColours() {}  // of the captions; not read yet

}  // namespace corvanta
