#include "Master.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float effectLoudness = -15;   // LUFS, of its loudest tenth of a second
constexpr float musicLoudness = -20;    // of the whole loop
constexpr float highestPeak = 0.89f;
constexpr float silence = 0.0005f;
constexpr std::size_t fade = sampleRate / 50;

struct Filter {
    double b0, b1, b2, a1, a2;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

    double Next(double x) {
        const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1, x1 = x, y2 = y1, y1 = y;
        return y;
    }
};

// The ear's own weights (ITU-R BS.1770, for this rate): heads make high tones louder, and nobody hears the lowest.
constexpr Filter head = {1.53512485958697, -2.69169619938640, 1.19839281085285, -1.69065929318241, 0.73248077421585};
constexpr Filter bottom = {1, -2, 1, -1.99004745483398, 0.99007225036621};

// Of the loudest `window` samples in a row.
float MeasureLoudness(const Samples& samples, std::size_t window) {
    std::vector<double> power(samples.size());
    for (int side = 0; side < 2; ++side) {
        Filter first = head, second = bottom;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const double heard = second.Next(first.Next(samples[i][side]));
            power[i] += heard * heard;
        }
    }
    double sum = 0, highest = 0;
    for (std::size_t i = 0; i < power.size(); ++i) {
        sum += power[i] - (i >= window ? power[i - window] : 0);
        highest = std::max(highest, sum);
    }
    return static_cast<float>(-0.691 + 10 * std::log10(highest / static_cast<double>(window)));
}

float FindPeak(const Samples& samples) {
    float peak = 0;
    for (const Frame& frame : samples) peak = std::max({peak, std::abs(frame[0]), std::abs(frame[1])});
    return peak;
}

void Trim(Samples& samples) {
    const auto isHeard = [](const Frame& frame) { return std::max(std::abs(frame[0]), std::abs(frame[1])) > silence; };
    const auto last = std::find_if(samples.rbegin(), samples.rend(), isHeard).base();
    samples.resize(std::min<std::size_t>(last - samples.begin() + fade, samples.size()));
    for (std::size_t i = 0; i < std::min(fade, samples.size()); ++i) {
        for (float& value : samples[samples.size() - 1 - i]) value *= static_cast<float>(i) / fade;
    }
}

}  // namespace

void Finish(const Recipe& recipe, Samples& samples) {
    const bool loops = recipe.loop > 0;
    const float loudness = MeasureLoudness(samples, loops ? samples.size() : sampleRate / 10);
    const float wanted = (loops ? musicLoudness : effectLoudness) + recipe.level;
    const float gain = std::min(std::pow(10.0f, (wanted - loudness) / 20), highestPeak / FindPeak(samples));
    for (Frame& frame : samples) {
        for (float& value : frame) value *= gain;
    }
    if (!loops) Trim(samples);
}
