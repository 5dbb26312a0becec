#pragma once

namespace corvanta {

void DestroyCurrentGame();  // its session and its mode; nothing without a game

}  // namespace corvanta
