#include "sample/gen/sound/engine_synth.h"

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

Clip throughPipes(const Clip& pulses, const Row& engine) {
    constexpr struct {
        f32 hz, quality, gain;
    } resonances[] = {{420, 2, 2.2f}, {1150, 2, -3}, {2300, 3, 1}, {4100, 3, -1.5f}};
    const std::vector<f64> shifts = engine.numbers("resonances");
    Clip sound = pulses.highPassed(2500) * -f32(engine.number("rasp"));
    for (size_t i = 0; i < std::size(resonances); i++) {
        const auto& [hz, quality, gain] = resonances[i];
        sound = sound + pulses.bandPassed(hz * f32(1 + shifts.at(i) / 100), quality) * gain;
    }
    return sound;
}

}  // namespace

Clip engineLoop(const Row& engine, const Row& layer, EngineSeat seat) {
    constexpr f32 whinePerTurn = 7.25f, turnsPerCycle = 2;
    const f32 peakLevel = seat == EngineSeat::Afar ? -3 : -7.5f;  // dB; near ones leave room for a voice
    const int samples = seat == EngineSeat::Afar ? afarLoopSamples
                        : engine.has("samples")  ? engine.integer("samples")
                                                 : loopSamples;
    const Clip form{engineRate * engineOversampling, true,
                    std::vector<f32>(size_t(samples * engineOversampling))};
    Dice dice(u32(engine.integer("seed") * 1000 + layer.number("decay") * 100));

    const int cycles = engine.integer(seat == EngineSeat::Afar ? "afar" : "cycles");
    const Clip exhaust = throughPipes(firings(form, engine, layer, cycles, dice), engine).withRms(1);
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
    return sound.decimated(engineOversampling * (seat == EngineSeat::Afar ? 2 : 1))
        .withPeak(fromDecibels(peakLevel + layer.number("level")));
}

}  // namespace corvanta::samplegen
