#include "Master.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string_view>

namespace {

// How loud different kinds of sounds are.
struct Kind {
    std::string_view name;
    float loudness;   // LUFS
    float seconds;    // the loudness is measured in the loudest part with this length; 0 to measure the whole sound
};
constexpr Kind kinds[] = {
    {"", -15, 0.1f},
    {"tap", -16, 0.1f},       // plays very often
    {"swarm", -25, 0.1f},     // up to ten of them play at the same time
    {"fanfare", -17, 1},      // plays above the music. A shorter part would only contain the last bell.
    {"loop", -20, 0},
};
constexpr float maxPeak = 0.89f;
constexpr float silence = 0.0005f;               // quieter samples can't be heard
constexpr std::size_t fade = sampleRate / 50;   // number of samples at the end of a sound that fade out

// A second-order filter with its usual coefficients, and the last two inputs and outputs.
struct Filter {
    double b0, b1, b2, a1, a2;
    double x1 = 0, x2 = 0, y1 = 0, y2 = 0;

    double Next(double x) {
        const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
        x2 = x1, x1 = x, y2 = y1, y1 = y;
        return y;
    }
};

// Filters that weight frequencies like the human ear. They are defined in ITU-R BS.1770, and only right for this sample
// rate.
constexpr Filter head = {1.53512485958697, -2.69169619938640, 1.19839281085285, -1.69065929318241, 0.73248077421585};
constexpr Filter bottom = {1, -2, 1, -1.99004745483398, 0.99007225036621};

// Returns how loud the loudest part of `window` samples sounds to people, in LUFS. The filters and the formula
// are those of ITU-R BS.1770.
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

// Lowers the volume for a few milliseconds around each peak, instead of the whole sound.
void Limit(Samples& samples) {
    constexpr std::size_t length = sampleRate / 200;
    std::vector<float> gains;
    for (std::size_t begin = 0; begin < samples.size(); begin += length) {
        const Samples part(samples.begin() + begin, samples.begin() + std::min(begin + length, samples.size()));
        gains.push_back(std::min(1.0f, maxPeak / std::max(FindPeak(part), silence)));
    }
    const auto getGain = [&gains](std::size_t border) {   // at the border between two parts
        return std::min(gains[border > 0 ? border - 1 : 0], gains[std::min(border, gains.size() - 1)]);
    };
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const float share = static_cast<float>(i % length) / length;
        const float gain = std::lerp(getGain(i / length), getGain(i / length + 1), share);
        for (float& value : samples[i]) value *= gain;
    }
}

// Moves the beginning of a loop to its quietest place, so that players don't notice the start.
void StartAtQuietestPoint(Samples& loop) {
    constexpr std::size_t step = sampleRate / 500;
    const auto measure = [&loop](std::size_t at) {
        float sum = 0;
        for (std::size_t i = at; i < at + step; ++i) sum += std::abs(loop[i][0]) + std::abs(loop[i][1]);
        return sum;
    };
    std::size_t best = 0;
    for (std::size_t at = step; at + step <= loop.size(); at += step) {
        if (measure(at) < measure(best)) best = at;
    }
    std::rotate(loop.begin(), loop.begin() + static_cast<std::ptrdiff_t>(best), loop.end());
}

// Removes the silence at the end, and fades the last samples out.
void Trim(Samples& samples) {
    const auto isHeard = [](const Frame& frame) { return std::max(std::abs(frame[0]), std::abs(frame[1])) > silence; };
    const auto last = std::find_if(samples.rbegin(), samples.rend(), isHeard).base();
    samples.resize(std::min<std::size_t>(last - samples.begin() + fade, samples.size()));
    for (std::size_t i = 0; i < std::min(fade, samples.size()); ++i) {
        for (float& value : samples[samples.size() - 1 - i]) value *= static_cast<float>(i) / fade;
    }
}

}  // namespace

// Gives the sound the loudness of its kind, and removes the silence at its end. Loops keep their length.
void Finish(const Recipe& recipe, Samples& samples) {
    const bool loops = recipe.loop > 0;
    const auto kind = std::ranges::find(kinds, loops ? "loop" : recipe.kind, &Kind::name);
    if (kind == std::end(kinds)) throw std::runtime_error(recipe.name + ": unknown kind of sound: " + recipe.kind);
    const auto window = static_cast<std::size_t>(kind->seconds * sampleRate);   // 0 to measure the whole sound
    const float loudness = MeasureLoudness(samples, window > 0 ? window : samples.size());
    const float gain = std::pow(10.0f, (kind->loudness + recipe.level - loudness) / 20);
    for (Frame& frame : samples) {
        for (float& value : frame) value *= gain;
    }
    Limit(samples);
    const bool isMusic = recipe.name.starts_with("music/");   // must start on its first beat, and is faded in
    if (!loops) {
        Trim(samples);
    } else if (!isMusic) {
        StartAtQuietestPoint(samples);
    }
}
