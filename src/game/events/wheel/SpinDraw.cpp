#include "game/events/wheel/SpinDraw.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex {

using Extension::GenericEnumerableExtensions;
using Zuzivaz::Helper::Random;

namespace {

constexpr int triesForRespin = 50;

// The range of random numbers for which a certain wedge wins, in percent.
struct RewardPossibility {
    double from = 0, to = 0;
    bool Contains(double value) const { return from < value && value < to; }
};

double ReadPossibility(std::string text) {
    std::erase(text, '%');
    double percent = 0;
    std::from_chars(text.data(), text.data() + text.size(), percent);
    return percent;
}

std::vector<RewardPossibility> GetPossibilities(const std::vector<std::optional<SpinDraw::Reward>>& wedges) {
    std::vector<RewardPossibility> possibilities;
    double sum = 0;
    for (const auto& reward : wedges) {
        const double from = sum;
        if (reward) sum += ReadPossibility(reward->possibility);
        possibilities.push_back({from, sum});
    }
    return possibilities;
}

int Find(const std::vector<RewardPossibility>& possibilities, double value) {
    const auto found = std::ranges::find_if(possibilities, [&](auto& each) { return each.Contains(value); });
    return found == possibilities.end() ? -1 : static_cast<int>(found - possibilities.begin());
}

}  // namespace

SpinDraw::SpinDraw(const LuckyWheel& wheel, int seed) {
    LayOut(wheel, seed);
    if (std::ranges::any_of(wedges, [](auto& reward) { return reward.has_value(); })) Draw(seed);
}

void SpinDraw::LayOut(const LuckyWheel& wheel, int seed) {
    wedges.resize(std::max(wheel.wedgeAmount, 0));
    std::vector<Reward> unplaced;
    for (const Reward& reward : wheel.rewards) {
        if (reward.position < 0) {
            unplaced.push_back(reward);
        } else if (reward.position < std::ssize(wedges) && !wedges[reward.position]) {
            wedges[reward.position] = reward;
        }
    }
    std::vector<int> empty;
    for (int i = 0; i < std::ssize(wedges); ++i) {
        if (!wedges[i]) empty.push_back(i);
    }
    GenericEnumerableExtensions::Shuffle(empty, seed);
    for (std::size_t i = 0; i < std::min(empty.size(), unplaced.size()); ++i) wedges[empty[i]] = unplaced[i];
}

void SpinDraw::Draw(int seed) {
    const auto possibilities = GetPossibilities(wedges);
    for (auto& reward : wedges) {
        const auto prize = reward ? GetConfiguration().GetBundleById(reward->bundleId) : std::nullopt;
        if (!prize) reward.reset();   // the bundle doesn't exist; the next wedge wins instead
        prizes.push_back(prize.value_or(Bundle()));
    }
    const auto jackpot =
        std::ranges::find_if(wedges, [](auto& reward) { return reward && reward->wedgeType == LuckyWheel::WedgeType::White; });
    if (jackpot != wedges.end()) jackpotIndex = static_cast<int>(jackpot - wedges.begin());

    Random random(seed);
    value = random.NextDouble() * 100;
    // If the random number isn't in the range of any wedge, the first wedge wins.
    winIndex = FindFilled(std::max(Find(possibilities, value), 0));
    // Draw again until a different wedge wins: that is the prize of the second spin. There is no second spin after the jackpot.
    double again = 0;
    for (int i = 0; i < triesForRespin && winIndex != jackpotIndex && respinIndex < 0; ++i) {
        again = random.NextDouble() * 100;
        const int found = Find(possibilities, again);
        if (found >= 0 && FindFilled(found) != winIndex) respinIndex = FindFilled(found);
    }

    const auto describe = [&](int i) {
        return fmt::format("[{}]{}: {}-{}\n", i, wedges[i] ? wedges[i]->bundleId : "", possibilities[i].from, possibilities[i].to);
    };
    for (int i = 0; i < std::ssize(wedges); ++i) {
        if (i == winIndex) record += fmt::format("(WinProb:{}) -> ", static_cast<int>(value));
        record += describe(i);
    }
    if (respinIndex >= 0) record += fmt::format("(RespinProb:{}) -> {}", static_cast<int>(again), describe(respinIndex));
}

int SpinDraw::FindFilled(int index) const {
    const int count = static_cast<int>(wedges.size());
    for (int i = 0; i < count; ++i) {
        if (wedges[(index + i) % count]) return (index + i) % count;
    }
    return 0;
}

}  // namespace Corvex
