#include "devices/controller_kind.h"

namespace corvanta {

int controllerKind(StringRef name) {
    if (name == "Korvex 2")
        return 0;
    if (name == "GTForce" || name == "Momo")
        return 1;
    return name.startsWith("DrivingForce") ? 2 : -1;
}

}  // namespace corvanta
