#include <cstdio>
#include <cstdlib>

#include "platform/system.h"
#include "tests/support/sound_recording.h"

// measure_sound FILE FROM TO [HZ]: prints what is measured between these seconds of a recording, a line each:
// its whole length, level, peak, mean, and the strongest line within a quarter of a frequency.
int main(int argc, char** argv) {
    const corvanta::Recording whole = corvanta::Recording::fromWav(argc > 1 ? argv[1] : "");
    if (argc < 4 || whole.samples.empty()) {
        std::fprintf(stderr,
                     "measure_sound FILE FROM TO [HZ], with a complete file that the game has recorded\n");
        platform::system::exit(2);
    }
    const corvanta::Recording part = whole.part(std::atof(argv[2]), std::atof(argv[3]));
    std::printf("seconds %.3f\nlevel %.1f\npeak %.0f\nmean %.5f\n", whole.seconds(), part.level(),
                part.peak() * 32768, part.mean());
    if (argc > 4)
        std::printf("line %.1f\n", part.strongestLine(0.75 * std::atof(argv[4]), 1.25 * std::atof(argv[4])));
    platform::system::exit(0);
}
