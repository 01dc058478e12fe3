#include "Synth.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

constexpr int blockSize = 32;    // number of samples between two changes of the frequency
constexpr float tail = 0.7f;     // seconds until the reverb is silent

// A sine wave. A point moves around a circle, which is faster than calculating the sine of each sample.
class Oscillator {
public:
    // Sets the angle by which the point moves with each sample.
    void SetFrequency(float hertz) {
        const double angle = 2 * std::numbers::pi * hertz / sampleRate;
        turnX = std::cos(angle), turnY = std::sin(angle);
        const double length = std::hypot(x, y);   // rounding errors slowly move the point away from the circle
        x /= length, y /= length;
    }

    // Turns the point (x, y) by the angle of one sample. Its height is the sine wave.
    float Next() {
        const double before = x;
        x = x * turnX - y * turnY;
        y = before * turnY + y * turnX;
        return static_cast<float>(y);
    }

private:
    double x = 1, y = 0, turnX = 1, turnY = 0;
};

// White noise with two band-pass filters. It is as loud as a tone, whatever its width is.
class NoiseBand {
public:
    NoiseBand(float octaves, unsigned seed) : random(seed), damping(std::exp2(octaves / 2) - std::exp2(-octaves / 2)) {}

    // Calculates the coefficients of the filter. A narrow band contains less of the noise, so its gain is higher.
    void SetFrequency(float hertz) {
        const float g = std::tan(std::numbers::pi_v<float> * hertz / sampleRate);
        a1 = 1 / (1 + g * (g + damping));
        a2 = g * a1;
        gain = std::sqrt(sampleRate / (hertz * damping));
    }

    float Next() {
        const float noise = static_cast<float>(random()) / static_cast<float>(random.max()) * 2 - 1;
        return gain * Filter(Filter(noise, first), second);
    }

private:
    struct State {
        float band = 0, low = 0;
    };

    // A state-variable filter that only lets the band pass. Frequencies in its middle keep their volume.
    float Filter(float in, State& state) const {
        const float high = in - state.low;
        const float band = a1 * state.band + a2 * high;
        const float low = state.low + a2 / a1 * band;
        state.band = 2 * band - state.band;
        state.low = 2 * low - state.low;
        return damping * band;
    }

    std::minstd_rand random;
    float damping, a1 = 0, a2 = 0, gain = 0;
    State first, second;
};

float ToHertz(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }

// The loudness of a partial during a note.
class Envelope {
public:
    // A partial either rings out by itself, like a bell, or sounds until the note ends, like an organ. Lower notes ring longer.
    Envelope(const Note& note, const Partial& partial) : attack(note.instrument->attack) {
        decay = partial.seconds * (partial.isFixed ? 1 : std::sqrt(440 / ToHertz(note.pitch)));
        const bool ringsOut = decay > 0;
        hold = ringsOut ? 0 : std::max(note.length, attack);
        end = ringsOut ? attack + decay : hold + note.instrument->release;
    }

    // Returns the volume as a factor. A partial that rings out is 60 dB quieter after `decay` seconds.
    float At(float time) const {
        const float rise = Smooth(time / attack);
        const bool ringsOut = decay > 0;
        if (ringsOut) return rise * std::pow(10.0f, -3 * time / decay) * std::max(1 - time / end, 0.0f);
        return rise * Smooth((end - time) / (end - hold));
    }
    float GetEnd() const { return end; }

private:
    static float Smooth(float share) {
        const float s = std::clamp(share, 0.0f, 1.0f);
        return s * s * (3 - 2 * s);
    }

    float attack, decay, hold, end;
};

// Mixes a tone or a band of noise into the samples. `source` creates its wave. In a loop, what is left at the end continues at the
// beginning.
template <class Source>
void AddPartial(const Note& note, const Partial& partial, Source source, Samples& samples) {
    const Envelope envelope(note, partial);
    const float angle = (note.pan + 1) * std::numbers::pi_v<float> / 4;
    const float level = note.level * partial.level, left = std::cos(angle) * level, right = std::sin(angle) * level;
    std::size_t at = static_cast<std::size_t>(note.start * sampleRate) % samples.size();
    const auto count = static_cast<std::size_t>(envelope.GetEnd() * sampleRate);
    float gain = 0;
    for (std::size_t block = 0; block < count; block += blockSize) {
        const float time = static_cast<float>(block) / sampleRate;
        const float pitch = note.pitch + note.glide * std::min(time / note.length, 1.0f);
        // Samples can only store frequencies below half the sample rate.
        source.SetFrequency(std::min(partial.frequency * (partial.isFixed ? 1 : ToHertz(pitch)), 0.45f * sampleRate));
        const float step = (envelope.At(time + float(blockSize) / sampleRate) - gain) / blockSize;
        for (std::size_t i = 0; i < blockSize; ++i) {
            gain += step;
            const float value = gain * source.Next();
            samples[at][0] += left * value;
            samples[at][1] += right * value;
            if (++at == samples.size()) at = 0;
        }
    }
}

// Reverb with eight echoes that feed each other. Each echo loses high frequencies.
class Room {
public:
    // Takes a frame of the original sound, and returns the frame of the reverb for the same moment.
    Frame Next(const Frame& in) {
        float sum = 0;
        std::array<float, 8> heard;
        for (std::size_t i = 0; i < echoes.size(); ++i) {
            heard[i] = echoes[i].samples[echoes[i].at];
            sum += heard[i];
        }
        Frame out = {0, 0};
        for (std::size_t i = 0; i < echoes.size(); ++i) {
            Echo& echo = echoes[i];
            // The factor 0.6 makes a low-pass filter. Each of the eight echoes loses a quarter of their sum. This mixes them,
            // but keeps their total energy.
            echo.dull += 0.6f * (heard[i] - sum / 4 - echo.dull);
            echo.samples[echo.at] = in[i % 2] + echo.kept * echo.dull;
            echo.at = (echo.at + 1) % echo.samples.size();
            out[i % 2] += (i / 2 % 2 ? -0.5f : 0.5f) * heard[i];
        }
        return out;
    }

private:
    struct Echo {
        explicit Echo(std::size_t length)
            : samples(length), kept(std::pow(10.0f, -3 * static_cast<float>(length) / (tail * sampleRate))) {}

        std::vector<float> samples;   // the last samples; the oldest one is heard next
        float kept;                   // how much of the volume is left after each round
        std::size_t at = 0;
        float dull = 0;               // the sound without its high frequencies
    };
    std::array<Echo, 8> echoes = {Echo(389), Echo(467),  Echo(601),  Echo(719),
                                  Echo(887), Echo(1061), Echo(1277), Echo(1523)};
};

// Returns when the last note has ended, in seconds.
float GetEnd(const Recipe& recipe) {
    float end = 0;
    for (const Note& note : recipe.notes) {
        for (const Partial& partial : note.instrument->partials) {
            end = std::max(end, note.start + Envelope(note, partial).GetEnd());
        }
    }
    return end;
}

}  // namespace

// Mixes all notes, and then adds the reverb.
Samples Play(const Recipe& recipe) {
    const float seconds = recipe.loop > 0 ? recipe.loop : GetEnd(recipe) + tail;
    Samples samples(static_cast<std::size_t>(std::lround(seconds * sampleRate)));
    unsigned seed = 1;
    for (const Note& note : recipe.notes) {
        for (const Partial& partial : note.instrument->partials) {
            if (partial.octaves > 0) {
                AddPartial(note, partial, NoiseBand(partial.octaves, ++seed * 7919), samples);   // each noise is different
            } else {
                AddPartial(note, partial, Oscillator(), samples);
            }
        }
    }

    Room room;
    if (recipe.loop > 0) {
        for (const Frame& frame : samples) room.Next(frame);   // lets the echo of the loop's end continue at its beginning
    }
    for (Frame& frame : samples) {
        const Frame echo = room.Next(frame);
        for (int side = 0; side < 2; ++side) frame[side] += recipe.room * echo[side];
    }
    return samples;
}
