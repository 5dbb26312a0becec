#include "sample/gen/sound/effect_synth.h"

#include <algorithm>
#include <stdexcept>

#include "platform/sound/sample.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/sound/notes.h"

namespace corvanta::samplegen {
namespace {

// What a recipe works with: a silent clip of the sound's rate and length, and the words of its column "with".
struct Order {
    f32 number(size_t index) const { return std::stof(with.at(index)); }

    const Clip form;
    const std::vector<std::string> with;
    Dice dice;
};

Clip::Wave ringing(f32 hz, f32 decay, f32 gain) {
    return [=](f32 time) { return gain * sineOfTurns(hz * time) * decayed(time, decay); };
}

// A drum-like blow whose pitch starts an octave up.
Clip::Wave thud(f32 hz, f32 decay, f32 gain) {
    return [=](f32 time) {
        const f32 sag = decay / 3;
        return gain * sineOfTurns(hz * (time + sag * (1 - decayed(time, sag)))) * decayed(time, decay);
    };
}

Clip burst(Order& order, f32 lowHz, f32 highHz, f32 decay) {
    return order.form.noise(order.dice, lowHz, highHz).shaped([=](f32 time) { return decayed(time, decay); });
}

struct Ticks {
    f32 perSecond, lowHz, highHz;
    f32 periods;  // that each rings for
};

// Small things that strike at random, most of them softly. With an RMS of 1.
Clip ticks(Order& order, const Ticks& kind) {
    Dice& dice = order.dice;
    Clip clip = order.form;
    for (int i = 0; i < int(kind.perSecond * clip.seconds()); i++) {
        const f32 start = dice.between(0, clip.seconds());
        const f32 hz = kind.lowHz * std::pow(kind.highHz / kind.lowHz, dice.between(0, 1));
        const f32 strength = dice.between(0.35f, 1), decay = kind.periods / hz;
        clip.add(start, 6 * decay, ringing(hz, decay, strength * strength));
    }
    return clip.withRms(1);
}

// One person's vowel: breath and voice through two formants that move.
void addVoice(Clip& crowd, Dice& dice, f32 start, f32 length, f32 excitement) {
    const f32 height = dice.between(110, 260) * (1 + 0.7f * excitement), bend = dice.between(-0.25f, 0.15f);
    const f32 first = dice.between(380, 720) + 180 * excitement, second = dice.between(950, 2000);
    const f32 opening = dice.between(-0.3f, 0.3f), gain = dice.between(0.3f, 1);
    SoundFilter low(SoundFilter::BandPass, first, 5, crowd.rate),
        high(SoundFilter::BandPass, second, 7, crowd.rate);
    f32 phase = 0;
    int count = 0;
    crowd.add(start, length, [&](f32 time) {
        const f32 done = time / length, arch = 4 * done * (1 - done);
        if (count++ % 64 == 0) {
            low.tune(first * (1 + opening * done));
            high.tune(second * (1 - opening * done));
        }
        phase += height * (1 + bend * done + 0.12f * arch) / crowd.rate;
        phase -= std::floor(phase);
        const f32 source = 2.5f * (phase - 0.5f) + 0.5f * dice.around(1);
        return gain * arch * (low(source) + (0.7f + 0.6f * excitement) * high(source));
    });
}

// with: voices at once, excitement from 0 to 1
Clip crowd(Order& order) {
    constexpr f32 shortest = 0.18f, longest = 0.6f;
    const f32 excitement = order.number(1), stretch = 1 + excitement;
    Clip voices = order.form;
    const int count = int(order.number(0) * voices.seconds() / ((shortest + longest) / 2 * stretch));
    for (int i = 0; i < count; i++) {
        const f32 length = order.dice.between(shortest, longest) * stretch;
        addVoice(voices, order.dice, voices.seconds() * f32(i) / f32(count), length, excitement);
    }
    const Clip clapping = ticks(order, {500, 900, 2400, 1.2f}) * (0.15f + 0.3f * excitement);
    return (voices.withRms(1) + clapping + order.form.noise(order.dice, 70, 300) * 0.3f)
        .lowPassed(0.36f * voices.rate);
}

Clip cheer(Order& order) {
    const f32 length = order.form.seconds();
    return crowd(order).shaped([=](f32 time) {
        return smoothStep(0, 0.3f * length, time) * (1 - smoothStep(0.4f * length, length, time));
    });
}

// with: voices, excitement
Clip shout(Order& order) {
    Clip voices = order.form;
    for (int i = 0; i < int(order.number(0)); i++) {
        const f32 start = order.dice.between(0, 0.25f) * voices.seconds();
        addVoice(voices, order.dice, start, 0.72f * voices.seconds(), order.number(1));
    }
    return voices.lowPassed(0.36f * voices.rate);
}

Clip clunk(Order& order) {
    Clip blow = burst(order, 700, 3200, 0.006f) * 0.5f;
    blow.add(0, 0.2f, thud(180, 0.035f, 1));
    blow.add(0.001f, 0.1f, ringing(467, 0.016f, 0.45f));
    blow.add(0.022f, 0.1f, ringing(1130, 0.009f, 0.3f));  // the dog ring goes home
    return blow.saturated(0.35f);
}

// with: the band's ends
Clip pop(Order& order) {
    Clip bang =
        burst(order, order.number(0), order.number(1), 0.02f) + burst(order, 1500, 7000, 0.004f) * 0.5f;
    bang.add(0, 0.1f, thud(120, 0.025f, 1.4f));
    return bang.saturated(0.7f);
}

Clip load(Order& order) {
    const f32 beat = order.form.fitted(31);
    const Clip brown = order.form.noise(order.dice, 45, 170) + order.form.noise(order.dice, 150, 700) * 0.35f;
    return brown.shaped([=](f32 time) { return 1 + 0.7f * sineOfTurns(beat * time); });
}

// with: the band's ends, the height of a whistle in it
Clip air(Order& order) {
    const Clip band = order.form.noise(order.dice, order.number(0), order.number(1));
    const Clip whistle =
        order.form.noise(order.dice, 100, 6000).bandPassed(order.number(2), 6).withRms(0.45f);
    return (band + whistle * (order.form.wander(order.dice, 5) * 0.3f + 1)).lowPassed(0.33f * band.rate);
}

// Two saws a little apart, whose pitch is unsteady, through a narrow band. with: the judder's rate, or 0
Clip squeal(Order& order) {
    const Clip& form = order.form;
    Clip saws = form;
    for (const f32 hz : {form.fitted(620), form.fitted(647)}) {
        const Clip unsteady =
            form.wander(order.dice, 9) * (0.022f * hz / 9 / 6) + form.wander(order.dice, 70) * 0.05f;
        for (size_t i = 0; i < saws.samples.size(); i++)
            for (int n = 1; n <= 7; n++)
                saws.samples[i] += sineOfTurns(n * (hz * f64(i) / form.rate + unsteady.samples[i])) / f32(n);
    }
    const Clip voiced = (saws.bandPassed(1260, 2.2f) + saws * 0.2f).withRms(1);
    const Clip sound =
        voiced * (form.wander(order.dice, 18) * 0.2f + 1) + form.noise(order.dice, 500, 3500) * 0.3f;
    if (form.loops)
        return sound;
    return sound.shaped([&](f32 time) {
        return smoothStep(0, 0.03f, time) * (1 - smoothStep(0.2f, form.seconds(), time)) *
               (1 + 0.8f * sineOfTurns(order.number(0) * time));
    });
}

// with: clicks a second, their band's ends, the share of rumble
Clip gravel(Order& order) {
    const Clip stones = ticks(order, {order.number(0), order.number(1), order.number(2), 1.6f});
    const Clip rumble =
        order.form.noise(order.dice, 40, 220) * (order.form.wander(order.dice, 14) * 0.3f + 1);
    return (stones + rumble * order.number(3)).saturated(0.35f);
}

Clip kerb(Order& order) {
    Clip ribs = order.form;
    const f32 rate = ribs.fitted(25);
    for (int rib = 0; rib < int(std::round(rate * ribs.seconds())); rib++) {
        const f32 strength = order.dice.between(0.8f, 1);
        ribs.add(rib / rate, 0.1f, thud(order.dice.between(72, 80), 0.016f, 0.6f * strength));
        ribs.add(rib / rate, 0.06f, ringing(order.dice.between(300, 340), 0.009f, 0.8f * strength));
        ribs.add(rib / rate, 0.02f, ringing(order.dice.between(700, 820), 0.004f, 0.6f));
    }
    return ribs.highPassed(30) + order.form.noise(order.dice, 90, 900) * 0.035f;
}

// Firings that come ever more slowly, and a rattle as it stops.
Clip stall(Order& order) {
    Clip pulses = order.form;
    const f32 length = pulses.seconds();
    for (f32 time = 0; time < 0.85f * length; time += 1 / (9 + 380 * decayed(time, 0.24f))) {
        const f32 strength = order.dice.between(0.6f, 1) * (1 - 0.8f * time / length);
        pulses.add(time, 0.06f, thud(140, 0.009f, strength));
        pulses.add(time, 0.02f, ringing(520, 0.003f, 0.9f * strength));
        pulses.add(time, 0.01f, ringing(1250, 0.0012f, 0.6f * strength));
    }
    const Clip rattle = ticks(order, {70, 900, 3800, 5}).shaped([=](f32 time) {
        return smoothStep(0.2f, 0.6f, time / length) * (1 - smoothStep(0.6f, 1, time / length));
    });
    return pulses.highPassed(60) + rattle * 0.035f;
}

Clip spray(Order& order) {
    const Clip hiss =
        order.form.noise(order.dice, 1900, 7500) * (order.form.wander(order.dice, 30) * 0.12f + 1);
    return (hiss + order.form.noise(order.dice, 300, 1500) * 0.3f + ticks(order, {900, 2500, 8000, 2}) * 0.4f)
        .lowPassed(8500);
}

// Six partials that are not in tune, a thud, and a tail of noise and pieces.
// with: the lowest partial, its decay, the thud's share, pieces a second
Clip struck(Order& order) {
    const f32 hz = order.number(0), decay = order.number(1), length = order.form.seconds();
    Clip blow = burst(order, 400, 6500, decay / 5) * 0.5f + burst(order, 90, 1400, 0.9f * decay) * 0.3f;
    for (const f32 ratio : {1.0f, 1.59f, 2.31f, 3.12f, 4.47f, 6.21f})
        blow.add(0, length, ringing(hz * ratio, decay / std::sqrt(ratio), order.dice.between(0.2f, 0.45f)));
    blow.add(0, length, thud(65, 0.7f * decay, order.number(2)));
    const Clip pieces = ticks(order, {order.number(3), 1100, 6000, 9});
    return (blow + pieces.shaped([=](f32 time) { return 0.3f * decayed(time, length / 3.5f); }))
        .saturated(0.6f);
}

// with: the time between the notes, their decay, the notes
Clip plucks(Order& order) {
    Clip notes = order.form;
    for (size_t i = 2; i < order.with.size(); i++)
        notes.add(f32(i - 2) * order.number(0), notes.seconds(),
                  pluckedString(noteHz(order.with[i]), order.number(1), 0.5f, notes.rate));
    return notes.withPeak(1) + burst(order, 1500, 4500, 0.002f) * 0.1f;
}

const std::map<std::string, Clip (*)(Order&)> effectRecipes = {
    {"air", air},     {"cheer", cheer}, {"clunk", clunk},   {"crowd", crowd},   {"gravel", gravel},
    {"kerb", kerb},   {"load", load},   {"plucks", plucks}, {"pop", pop},       {"shout", shout},
    {"spray", spray}, {"stall", stall}, {"squeal", squeal}, {"struck", struck},
};

// The clip from silence, and back to at least a whole block of it.
Clip withQuietEnds(const Clip& clip) {
    const f32 end = clip.seconds() - (platform::sound::SampleBlock::samples + 1) / clip.rate;
    return clip.highPassed(20).shaped(
        [=](f32 time) { return smoothStep(0, 0.0006f, time) * (1 - smoothStep(0.8f * end, end, time)); });
}

}  // namespace

Clip effectClip(const Row& effect, u32 seed) {
    constexpr size_t block = platform::sound::SampleBlock::samples;
    const auto recipe = effectRecipes.find(effect["recipe"]);
    if (recipe == effectRecipes.end())
        throw std::runtime_error("tables/sounds.txt: there is no recipe " + effect["recipe"]);

    const bool loops = effect.has("loop rms");
    const size_t samples = size_t(effect.number("rate") * effect.number("seconds")) / block * block;
    Order order{{f32(effect.number("rate")), loops, std::vector<f32>(samples)},
                effect.has("with") ? effect.words("with") : std::vector<std::string>(),
                Dice(seed)};
    const Clip clip = recipe->second(order);
    return loops ? clip.withRms(fromDecibels(effect.number("loop rms")))
                 : withQuietEnds(clip).withPeak(fromDecibels(effect.number("peak")));
}

}  // namespace corvanta::samplegen
