#include "hud/online_status.h"

namespace corvanta {
namespace {

constinit const OnlineStatus* onlineStatus = nullptr;

}  // namespace

const OnlineStatus& OnlineStatus::get() {
    static const OnlineStatus offline;
    return onlineStatus ? *onlineStatus : offline;
}

void OnlineStatus::set(const OnlineStatus* status) { onlineStatus = status; }

}  // namespace corvanta
