#include "sample/gen/sound/engine_synth.h"

#include <span>

namespace corvanta::samplegen {
namespace {

constexpr f32 engineRate = 48000;
constexpr int loopSamples = 19712, afarLoopSamples = 64064;
constexpr int engineOversampling = 4;  // the soft limit's overtones must not fold back

// The exhaust's pulses: each cylinder has its own height and moment, which is the growl between the
// harmonics.
Clip firings(const Clip& form, const Row& engine, const Row& layer, int cycles, Dice& dice) {
    constexpr f32 heightSpread = 0.15f, momentSpread = 0.06f;
    constexpr f32 attack = 0.00002f;  // s
    const int cylinders = engine.integer("cylinders"), count = cylinders * cycles;
    const f32 growl = f32(engine.number("growl")), banks = f32(engine.number("banks"));
    const f32 decay = f32(layer.number("decay") / 1000), burble = f32(layer.number("burble"));
    const f32 noise = f32(layer.number("noise"));

    struct Cylinder {
        f32 height, moment;
    };
    std::vector<Cylinder> order;
    Dice build(u32(engine.integer("seed")));
    const f32 firstMoment = build.between(0.25f, 0.85f);  // of the time between two, clear of the seam
    for (int i = 0; i < cylinders; i++)
        order.push_back({(1 + growl * heightSpread * build.around(1)) * (i % 2 ? 1 - banks : 1),
                         firstMoment + momentSpread * build.around(1)});

    Clip pulses = form.silence();
    for (int i = 0; i < count; i++) {
        const Cylinder& cylinder = order[size_t(i % cylinders)];
        const f32 height = cylinder.height * (1 + burble * dice.around(1));
        pulses.add((i + f64(cylinder.moment)) / count * f64(form.samples.size()) / form.rate, 7 * decay,
                   [&](f32 time) {
                       return height * (decayed(time, decay) - decayed(time, attack)) *
                              (1 + 2 * noise * dice.around(1));
                   });
    }
    return pulses;
}

struct Pipe {
    f32 hz, quality, gain;
};

Clip throughPipes(const Clip& pulses, std::span<const Pipe> pipes, const Row& engine) {
    const std::vector<f64> shifts = engine.numbers("resonances");
    Clip sound = pulses.silence();
    for (size_t i = 0; i < pipes.size(); i++)
        sound = sound + pulses.bandPassed(pipes[i].hz * f32(1 + shifts.at(i) / 100), pipes[i].quality) *
                            pipes[i].gain;
    return sound;
}

// An engine at 4,000 turns a minute. Each firing has a strength and a moment of its own, and turbulence and
// valve gear are heard between them: even firings would be a hum. Times and frequencies are those that are
// heard.
Clip idling(const Row& engine, EngineSeat seat, int samples, int cycles) {
    constexpr f32 cycleSeconds = 0.03f, decay = 0.0007f, attack = 0.00007f, clack = 0.0002f;
    constexpr f32 strengthSpread = 0.42f, momentSpread = 0.1f, misfires = 0.06f;
    constexpr Pipe pipes[] = {{150, 2, -1.3f}, {560, 2, 2}, {950, 2, 2.4f}, {1650, 2, -3.2f}};
    const int cylinders = engine.integer("cylinders");
    const f32 growl = f32(engine.number("growl")), banks = f32(engine.number("banks"));
    Dice build(u32(engine.integer("seed"))), dice(u32(engine.integer("seed")) + 700);
    const f32 firstMoment = build.between(0.25f, 0.85f);  // as in the other loops
    std::vector<f32> heights;
    for (int i = 0; i < cylinders; i++)
        heights.push_back((1 + 0.13f * growl * build.around(1)) * (i % 2 ? 0.8f - 0.6f * banks : 1));

    const Clip form{f32(samples) / (f32(cycles) * cycleSeconds), true, std::vector<f32>(size_t(samples))};
    Clip pulses = form.silence(), valves = form.silence();
    f32 unburnt = 0;  // what a misfire leaves to the next firing
    for (int i = 0; i < cylinders * cycles; i++) {
        const auto momentOf = [&](f32 share) { return f64(f32(i) + share) / cylinders * f64(cycleSeconds); };
        const bool fires = !dice.chance(misfires);
        const f32 strength =
            heights[size_t(i % cylinders)] * (fires ? 1 + unburnt + strengthSpread * dice.around(1) : 0.15f);
        unburnt = fires ? 0 : 0.5f;
        pulses.add(momentOf(firstMoment + momentSpread * dice.around(1)), 8 * decay, [&](f32 time) {
            return strength * (decayed(time, decay) - decayed(time, attack)) * (1 + 0.8f * dice.around(1));
        });
        const f32 loudness = dice.between(0.1f, 1);
        valves.add(momentOf(dice.between(0, 1)), 8 * clack,
                   [&](f32 time) { return loudness * decayed(time, clack) * dice.around(1); });
    }
    const Clip exhaust = (throughPipes(pulses, pipes, engine) + pulses.highPassed(1200) * -0.5f).withRms(1);
    const Clip rest = valves.highPassed(900).withRms(0.16f) + form.noise(dice, 300, 3000) * 0.08f;
    return (exhaust + rest)
        .saturated(0.6f)
        .lowPassed(seat == EngineSeat::OnBoard ? 2300 : 3800)
        .highPassed(90);
}

}  // namespace

Clip engineLoop(const Row& engine, const Row& layer, EngineSeat seat) {
    constexpr f32 whinePerTurn = 7.25f, turnsPerCycle = 2;
    constexpr f32 idleLevel = -1;  // dB of the note's; it has more treble
    constexpr Pipe pipes[] = {{420, 2, 2.2f}, {1150, 2, -3}, {2300, 3, 1}, {4100, 3, -1.5f}};
    const f32 peakLevel = seat == EngineSeat::Afar ? -3 : -7.5f;  // dB; near ones leave room for a voice
    const int parts = seat == EngineSeat::Afar ? 1 : 2;           // the second is the engine at idle
    const int samples = (seat == EngineSeat::Afar ? afarLoopSamples
                         : engine.has("samples")  ? engine.integer("samples")
                                                  : loopSamples) /
                        parts;
    const Clip form{engineRate * engineOversampling, true,
                    std::vector<f32>(size_t(samples * engineOversampling))};
    Dice dice(u32(engine.integer("seed") * 1000 + layer.number("decay") * 100));

    const int cycles = engine.integer(seat == EngineSeat::Afar ? "afar" : "cycles") / parts;
    const Clip pulses = firings(form, engine, layer, cycles, dice);
    const Clip exhaust =
        (pulses.highPassed(2500) * -f32(engine.number("rasp")) + throughPipes(pulses, pipes, engine))
            .withRms(1);
    const Clip intake = form.noise(dice, 250, 3200) * f32(layer.number("intake"));
    const Clip unrest = form.wander(dice, 12) * 0.08f + 1;
    Clip sound = ((exhaust + intake).saturated(f32(layer.number("drive"))) * unrest).withRms(1);
    if (seat == EngineSeat::OnBoard) {
        const f32 whine = form.fitted(whinePerTurn * turnsPerCycle * f32(cycles) / form.seconds());
        sound =
            sound.lowPassed(2300) + form.wave([&](f32 time) { return 0.16f * sineOfTurns(whine * time); });
    }

    // Linear interpolation mirrors treble, and the mirror image would fall while the revs rise.
    const f32 treble = seat == EngineSeat::Afar ? 7000 : 9000;
    sound = sound.lowPassed(treble).lowPassed(treble).lowPassed(1.3f * treble).highPassed(90);
    Clip loop = sound.decimated(engineOversampling * (seat == EngineSeat::Afar ? 2 : 1))
                    .withPeak(fromDecibels(peakLevel + layer.number("level")));
    if (seat == EngineSeat::Afar)
        return loop;
    const Clip idle = idling(engine, seat, samples * engineOversampling, cycles)
                          .decimated(engineOversampling)
                          .withRms(loop.rms() * fromDecibels(idleLevel));
    loop.samples.insert(loop.samples.end(), idle.samples.begin(), idle.samples.end());
    return loop;
}

}  // namespace corvanta::samplegen
