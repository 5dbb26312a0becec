#include "sample/gen/sound/notes.h"

#include <complex>
#include <stdexcept>

namespace corvanta::samplegen {

f32 noteHz(const std::string& name) {
    const size_t step = std::string_view("C.D.EF.G.A.B").find(name.empty() ? '?' : name[0]);
    const int sign = name.size() != 3 ? 0 : name[1] == '#' ? 1 : name[1] == 'b' ? -1 : 0;
    if (step == name.npos || name.size() != (sign ? 3u : 2u) || !std::isdigit(name.back()))
        throw std::runtime_error(name + " is no note");
    const int fromA4 = (name.back() - '4') * 12 + int(step) + sign - 9;
    return 440 * std::exp2(f32(fromA4) / 12);
}

// Each overtone is a phasor that turns and shrinks with every call: it is asked for sample by sample.
Clip::Wave pluckedString(f32 hz, f32 decay, f32 brightness, f32 rate) {
    constexpr f32 attack = 0.002f;  // s
    struct Overtone {
        std::complex<f64> phasor, step;
    };
    std::vector<Overtone> overtones;
    for (int n = 1; n <= 14 && f32(n) * hz < 0.4f * rate; n++)
        overtones.push_back({std::pow(brightness, n - 1) / std::sqrt(n),
                             std::polar(std::exp(-(0.55 + 0.45 * n) / (decay * rate)),
                                        2 * std::numbers::pi * n * hz / rate)});
    return [overtones](f32 time) mutable {
        f64 sum = 0;
        for (Overtone& overtone : overtones)
            sum += (overtone.phasor *= overtone.step).imag();
        return f32(sum) * std::min(time / attack, 1.0f);
    };
}

}  // namespace corvanta::samplegen
