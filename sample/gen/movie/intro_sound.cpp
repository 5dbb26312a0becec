#include "sample/gen/movie/intro_sound.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/movie/storyboard.h"
#include "sample/gen/sound/clip.h"
#include "sample/gen/sound/engine_synth.h"
#include "sample/gen/sound/notes.h"

namespace corvanta::samplegen::intro {
namespace {

constexpr f32 sampleRate = 48000;
constexpr f32 beat = 0.4f;  // s; cuts and title fall on it

// The engine's revs, as a share of their top. They climb through a gear in each shot, and drop with a change.
f32 revsAt(f32 time) {
    constexpr f32 changes[] = {-0.4f, closeTime, closeTime + 2 * beat, finalTime, duration + 1};
    const f32* const next = std::ranges::upper_bound(changes, time);
    const f32 since = time - next[-1],
              climbed = std::lerp(0.76f, 0.96f, std::sqrt(since / (*next - next[-1])));
    return std::lerp(0.96f, climbed, smoothStep(0, 0.05f, since));
}

// How much of the car's motion is towards the first camera: from 1 to -1.
f32 approachAt(f32 time) {
    const v4f camera = shotAt(time).from;
    return time < closeTime ? camera.z / length(camera) : 0;
}

Clip engineSound(const Clip& silence) {
    constexpr f32 speedOfSound = 340;
    const auto tables = readTables("tables/sounds.txt");
    const Clip loop =
        engineLoop(tables.at("team engines").front(), tables.at("layers").front(), EngineSeat::Outside)
            .withRms(1);
    f64 place = 0;
    Clip engine = silence;
    for (size_t i = 0; i < engine.samples.size(); i++) {
        const f32 time = f32(i) / sampleRate;
        place += revsAt(time) / (1 - approachAt(time) * carSpeed / speedOfSound);
        const auto at = [&](size_t ahead) {
            return loop.samples[(size_t(place) + ahead) % loop.samples.size()];
        };
        const f32 passing = 7 / (2 + length(shotAt(std::min(time, closeTime - 0.01f)).from));
        const f32 riding = 0.62f - 0.5f * smoothStep(titleTime - 0.5f, titleTime + 0.6f, time);
        engine.samples[i] =
            std::lerp(at(0), at(1), f32(place - std::floor(place))) *
            std::lerp(passing, riding, smoothStep(closeTime - 0.01f, closeTime + 0.01f, time));
    }
    return engine.lowPassed(7000);
}

// A drum and a pulse of bass that rise to the chord on which the menus' music begins.
Clip scoreSound(const Clip& silence, f32 detuning, Dice& dice) {
    Clip score = silence;
    const auto drum = [&](f32 start, f32 level, f32 decay) {
        score.add(start, 6 * decay, [=](f32 t) {
            return level * decayed(t, decay) * sineOfTurns(44 * t + 3 * (1 - decayed(t, 0.035f)));
        });
    };
    const auto pluck = [&](f32 start, const char* note, f32 level, f32 decay) {
        const Clip::Wave string = pluckedString(noteHz(note) * detuning, decay, 0.72f, sampleRate);
        score.add(start, std::min(6 * decay, duration - start), [&](f32 t) { return level * string(t); });
    };
    drum(closeTime, 1.2f, 0.2f);
    for (int i = 0; i < 16; i++) {
        const f32 start = closeTime + f32(i) * beat / 2;
        pluck(start, i < 10 ? "C2" : "D2", 0.4f + 0.03f * f32(i), 0.12f);
        if (i % 2 == 0)
            drum(start, 0.9f, 0.09f);
    }
    drum(titleTime, 1.3f, 0.38f);
    f32 strum = titleTime;
    for (const char* note : {"E2", "B2", "E3", "G3", "B3", "F#4", "B4", "E5"})
        pluck(strum += 0.012f, note, 0.5f, 1.5f);

    const Clip air = silence.noise(dice, 500, 6000).shaped([](f32 t) {
        return 0.3f * decayed(std::abs(t - titleTime), t < titleTime ? 0.22f : 0.3f) +
               0.3f * decayed(std::abs(t - passTime), 0.15f);
    });
    return score + air;
}

// The walls answer a few times, ever duller.
Clip withEchoes(const Clip& dry, f32 delay) {
    Clip sum = dry, echo = dry;
    for (int i = 0; i < 4; i++) {
        std::shift_right(echo.samples.begin(), echo.samples.end(), std::lround(delay * sampleRate));
        echo = echo.lowPassed(2600) * 0.42f;
        sum = sum + echo;
    }
    return sum;
}

}  // namespace

std::vector<i16> soundtrack() {
    constexpr f32 peakLevel = -5.5f;  // dB; the menus' music has -3
    const Clip silence{sampleRate, false, std::vector<f32>(size_t(duration * sampleRate))},
        engine = engineSound(silence) * 1.5f;
    Dice dice(26);
    const auto side = [&](f32 right) {
        const Clip panned = engine.shaped([=](f32 t) {
            return 0.75f + 0.35f * right * approachAt(t) * smoothStep(closeTime, closeTime - 0.1f, t);
        });
        return withEchoes(panned + scoreSound(silence, 1 + 0.002f * right, dice), 0.083f + 0.014f * right)
            .shaped([](f32 t) {
                return smoothStep(0, 0.5f, t) * smoothStep(duration - 0.1f, fadeOutTime - 0.4f, t);
            });
    };
    const Clip sides[] = {side(1), side(-1)};  // the car comes from the left
    const f32 scale = 32767 * fromDecibels(peakLevel) / std::max(sides[0].peak(), sides[1].peak());
    std::vector<i16> samples;
    for (size_t i = 0; i < silence.samples.size(); i++)
        for (const Clip& clip : sides)
            samples.push_back(i16(std::lrint(clip.samples[i] * scale)));
    return samples;
}

}  // namespace corvanta::samplegen::intro
