#include "modes/time_attack/ta_session.h"

#include <algorithm>

namespace corvanta {

void SessionRanking::Reset() {
    clients.fill(nobody);
    times.fill(noTime);
}

void SessionRanking::Insert(u32 client, f32 time) {
    Remove(client);
    const auto place = std::ranges::upper_bound(times, time) - times.begin();
    if (place == std::ssize(times))
        return;
    std::shift_right(clients.begin() + place, clients.end(), 1);
    std::shift_right(times.begin() + place, times.end(), 1);
    clients[size_t(place)] = client;
    times[size_t(place)] = time;
}

void SessionRanking::Remove(u32 client) {
    const auto place = std::ranges::find(clients, client) - clients.begin();
    if (place == std::ssize(clients))
        return;
    *std::shift_left(clients.begin() + place, clients.end(), 1) = nobody;
    *std::shift_left(times.begin() + place, times.end(), 1) = noTime;
}

i32 SessionRanking::RankOf(u32 client) const {
    constexpr i32 ranked = 16;
    const i32 place = i32(std::ranges::find(clients, client) - clients.begin());
    return place < ranked ? place + 1 : -1;
}

f32 SessionRanking::TimeOf(u32 client) const {
    const i32 rank = RankOf(client);
    return rank > 0 ? times[size_t(rank - 1)] : noTime;
}

}  // namespace corvanta
