#include "game/foundation/commands/Ease.h"

#include <cmath>
#include <numbers>

#include "game/foundation/commands/ArgumentChecks.h"

namespace CommandLibrary {
namespace {

constexpr double pi = std::numbers::pi;

CommandEase InOut(const CommandEase& inEase) { return Ease::InOutEase(inEase, Ease::OutEase(inEase)); }

// Moves like a ball that falls and bounces three times. `t` is the time from 0 to 1. Returns how far the ball is below its start: 0
// at the start, and 1 on the ground. The first fall takes one part of the time, and the bounces take 1, 0.5 and 0.25 parts. So the
// whole time has 2.75 parts.
double Bounce(double t) {
    constexpr double parts = 2.75;
    struct Arc {
        double end;      // when the ball reaches the ground
        double middle;   // when the ball is at its highest point
        double top;      // how far this point is below the start
    };
    static constexpr Arc arcs[] = {
        {.end = 1 / parts, .middle = 0, .top = 0},   // the first fall
        {.end = 2 / parts, .middle = 1.5 / parts, .top = 0.75},
        {.end = 2.5 / parts, .middle = 2.25 / parts, .top = 0.9375},
        {.end = 1e300, .middle = 2.625 / parts, .top = 0.984375},   // also used if `t` is above 1
    };
    const Arc* arc = arcs;
    while (t >= arc->end) ++arc;
    const double timeFromTop = t - arc->middle;
    constexpr double gravity = parts * parts;   // lets the first fall, from 0 to 1, take one part of the time
    return timeFromTop * (timeFromTop * gravity) + arc->top;
}

template <class Round>
CommandEase Step(int numSteps, Round round) {
    if (numSteps < 1) ThrowArgumentOutOfRange("numSteps", numSteps, "numStep must be > 0");
    return [numSteps, round](double t) { return round(numSteps * t) / numSteps; };
}

}  // namespace

CommandEase Ease::Linear() {
    static const CommandEase ease = [](double t) { return t; };
    return ease;
}
CommandEase Ease::Smooth() { return InHermite(0, 0); }

CommandEase Ease::InPolynomial(double power) {
    return [power](double t) { return std::pow(t, power); };
}
CommandEase Ease::OutPolynomial(double power) { return OutEase(InPolynomial(power)); }
CommandEase Ease::InOutPolynomial(double power) { return InOut(InPolynomial(power)); }
CommandEase Ease::InQuad() { return InPolynomial(2); }
CommandEase Ease::OutQuad() { return OutPolynomial(2); }
CommandEase Ease::InOutQuad() { return InOutPolynomial(2); }
CommandEase Ease::InCubic() { return InPolynomial(3); }
CommandEase Ease::OutCubic() { return OutPolynomial(3); }
CommandEase Ease::InOutCubic() { return InOutPolynomial(3); }
CommandEase Ease::InQuart() { return InPolynomial(4); }
CommandEase Ease::OutQuart() { return OutPolynomial(4); }
CommandEase Ease::InOutQuart() { return InOutPolynomial(4); }
CommandEase Ease::InQuint() { return InPolynomial(5); }
CommandEase Ease::OutQuint() { return OutPolynomial(5); }
CommandEase Ease::InOutQuint() { return InOutPolynomial(5); }

CommandEase Ease::InSin() {
    static const CommandEase ease = [](double t) { return 1 - std::cos(t * pi * 0.5); };
    return ease;
}
CommandEase Ease::OutSin() { return OutEase(InSin()); }
CommandEase Ease::InOutSin() { return InOut(InSin()); }

CommandEase Ease::InCirc() {
    static const CommandEase ease = [](double t) { return 1 - std::sqrt(1 - t * t); };
    return ease;
}
CommandEase Ease::OutCirc() { return OutEase(InCirc()); }
CommandEase Ease::InOutCirc() { return InOut(InCirc()); }

CommandEase Ease::InExpo() {
    static const CommandEase ease = [](double t) { return t == 1 ? 1 : std::exp2(10 * (t - 1)); };
    return ease;
}
CommandEase Ease::OutExpo() { return OutEase(InExpo()); }
CommandEase Ease::InOutExpo() { return InOut(InExpo()); }

CommandEase Ease::InBack(double amplitude) {
    return [amplitude](double t) { return t * t * t - std::sin(pi * t) * (amplitude * t); };
}
CommandEase Ease::OutBack(double amplitude) { return OutEase(InBack(amplitude)); }
CommandEase Ease::InOutBack(double amplitude) { return InOut(InBack(2 * amplitude)); }

// Swings around the start value, further each time, until it reaches the end value. `period` is the duration of a swing, as a part
// of the whole time. An `amplitude` above 1 makes the swings higher.
CommandEase Ease::Elastic(double amplitude, double period) {
    const double height = std::max(amplitude, 1.0);   // with less, the swings wouldn't reach the end value
    // Moves the swings in time, so that the last one reaches the end value, which is 1, exactly when the time is over.
    const double shift = amplitude < 1 ? period * 0.25 : period / (2 * pi) * std::asin(1 / amplitude);
    return [height, shift, period](double t) {
        if (t == 0 || t == 1) return t;   // the formula is only almost right here
        return std::exp2(10 * (t - 1)) * height * std::sin((t - 1 - shift) * (-2 * pi) / period);
    };
}
CommandEase Ease::InElastic() { return Elastic(1, 0.3); }
CommandEase Ease::OutElastic() { return OutEase(InElastic()); }
CommandEase Ease::InOutElastic() { return InOut(InElastic()); }

CommandEase Ease::InBounce() {
    static const CommandEase ease = [](double t) { return 1 - Bounce(1 - t); };
    return ease;
}
CommandEase Ease::OutBounce() { return OutEase(InBounce()); }
CommandEase Ease::InOutBounce() { return InOut(InBounce()); }

// A cubic curve from 0 to 1. The tangents are its slopes at the start and at the end.
CommandEase Ease::InHermite(double startTangent, double endTangent) {
    return [startTangent, endTangent](double t) {
        const double t2 = t * t, t3 = t2 * t;
        return (t3 - 2 * t2 + t) * startTangent + (3 * t2 - 2 * t3) + (t3 - t2) * endTangent;
    };
}
CommandEase Ease::OutHermite(double startTangent, double endTangent) {
    return OutEase(InHermite(startTangent, endTangent));
}
CommandEase Ease::InOutHermite(double startTangent, double endTangent) { return InHermite(startTangent, endTangent); }

CommandEase Ease::RoundStep(int numSteps) {
    return Step(numSteps, [](double x) { return std::nearbyint(x); });
}
CommandEase Ease::CeilStep(int numSteps) {
    return Step(numSteps, [](double x) { return std::ceil(x); });
}
CommandEase Ease::FloorStep(int numSteps) {
    return Step(numSteps, [](double x) { return std::floor(x); });
}

CommandEase Ease::OutEase(CommandEase inEase) {
    return [inEase = std::move(inEase)](double t) { return 1 - inEase(1 - t); };
}

// Uses one ease for the first half of the time, and another for the second half.
CommandEase Ease::InOutEase(CommandEase inEase, CommandEase outEase) {
    return [inEase = std::move(inEase), outEase = std::move(outEase)](double t) {
        return t < 0.5 ? inEase(2 * t) * 0.5 : outEase(2 * (t - 0.5)) * 0.5 + 0.5;
    };
}

// Returns the average of several eases.
CommandEase Ease::AverageComposite(std::vector<CommandEase> eases) {
    return [eases = std::move(eases)](double t) {
        double sum = 0;
        for (const CommandEase& ease : eases) sum += ease(t);
        return sum / static_cast<double>(eases.size());
    };
}

// Runs several eases one after another, each for the same part of the time and of the way.
CommandEase Ease::SequentialComposite(std::vector<CommandEase> eases) {
    return [eases = std::move(eases)](double t) -> double {
        const int count = static_cast<int>(eases.size());
        const int index = static_cast<int>(count * t);   // of the ease that is running at `t`
        if (index >= count) return 1;
        if (index < 0) return 0;
        const double timeInEase = count * t - index;   // from 0 to 1
        return (index + eases[index](timeInEase)) / count;
    };
}

// Applies several eases one after another. Each one gets the result of the previous one.
CommandEase Ease::ChainComposite(std::vector<CommandEase> eases) {
    return [eases = std::move(eases)](double t) {
        for (const CommandEase& ease : eases) t = ease(t);
        return t;
    };
}

// Runs three eases one after another. Their weights determine how the time and the way are divided among them.
CommandEase Ease::WeightedComposite(double weightOne, CommandEase easeOne, double weightTwo, CommandEase easeTwo,
                                    double weightThree, CommandEase easeThree) {
    struct Part { double weight; CommandEase ease; };
    const double totalWeight = weightOne + weightTwo + weightThree;
    const std::vector<Part> parts = {{weightOne, easeOne}, {weightTwo, easeTwo}, {weightThree, easeThree}};
    return [totalWeight, parts](double t) -> double {
        double begin = 0;
        for (const auto& [weight, ease] : parts) {
            const double timeInPart = totalWeight * t - begin;
            if (timeInPart < weight) return (begin + ease(timeInPart / weight) * weight) / totalWeight;
            begin += weight;
        }
        return 1;
    };
}

}  // namespace CommandLibrary
