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
struct WinRange {
    double from = 0, to = 0;
    bool Contains(double value) const { return from < value && value < to; }
};

// Reads a chance from the configuration, such as "12.5%".
double ReadPercent(std::string text) {
    std::erase(text, '%');
    double percent = 0;
    std::from_chars(text.data(), text.data() + text.size(), percent);
    return percent;
}

// Returns a range for each wedge. The higher the chance of a prize, the larger its range. Wedges without a prize have an empty one.
std::vector<WinRange> GetWinRanges(const std::vector<std::optional<SpinDraw::Reward>>& wedges) {
    std::vector<WinRange> ranges;
    double sum = 0;
    for (const auto& reward : wedges) {
        const double from = sum;
        if (reward) sum += ReadPercent(reward->possibility);
        ranges.push_back({from, sum});
    }
    return ranges;
}

// Returns the index of the wedge that wins with this random number, or -1.
int FindWedge(const std::vector<WinRange>& ranges, double value) {
    const auto found = std::ranges::find_if(ranges, [&](auto& each) { return each.Contains(value); });
    return found == ranges.end() ? -1 : static_cast<int>(found - ranges.begin());
}

// Returns the index of the wedge with the jackpot, or 0 if the wheel has no jackpot.
int FindJackpot(const std::vector<std::optional<SpinDraw::Reward>>& wedges) {
    for (int i = 0; i < std::ssize(wedges); ++i) {
        const bool isJackpot = wedges[i] && wedges[i]->wedgeType == LuckyWheel::WedgeType::White;
        if (isJackpot) return i;
    }
    return 0;
}

// Explains to analytics why a certain wedge of the wheel wins. The text has a line for each wedge, with its prize and the random
// numbers for which it wins. The winning wedge is marked with the number that was drawn. The player may be able to spin a second
// time. In that case, the last line shows the wedge that wins then, and the number that was drawn for it (`respinNumber`).
std::string DescribeForAnalytics(const SpinDraw& draw, const std::vector<WinRange>& ranges, double respinNumber) {
    const auto describe = [&](int i) {
        const std::string id = draw.wedges[i] ? draw.wedges[i]->bundleId : "";
        return fmt::format("[{}]{}: {}-{}\n", i, id, ranges[i].from, ranges[i].to);
    };
    std::string text;
    for (int i = 0; i < std::ssize(draw.wedges); ++i) {
        if (i == draw.winIndex) text += fmt::format("(WinProb:{}) -> ", static_cast<int>(draw.randomNumber));
        text += describe(i);
    }
    if (draw.respinIndex >= 0) {
        text += fmt::format("(RespinProb:{}) -> {}", static_cast<int>(respinNumber), describe(draw.respinIndex));
    }
    return text;
}

}  // namespace

SpinDraw::SpinDraw(const LuckyWheel& wheel, int seed) {
    LayOut(wheel, seed);
    if (std::ranges::any_of(wedges, [](auto& reward) { return reward.has_value(); })) Draw(seed);
}

// Distributes the prizes over the wedges. Some prizes have a fixed position, the others get random wedges. If two prizes
// have the same position, only the first one is used.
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

// Decides at which wedge the wheel will stop. Players can sometimes spin a second time, so this also decides where the wheel will
// stop then. The same seed always has the same results.
void SpinDraw::Draw(int seed) {
    const auto ranges = GetWinRanges(wedges);   // the random numbers for which each wedge wins, between 0 and 100
    // Empties wedges whose prize doesn't exist. They keep their range, so that the ranges still add up to 100.
    FindPrizes();
    jackpotIndex = FindJackpot(wedges);

    Random random(seed);
    randomNumber = random.NextDouble() * 100;
    const int drawnWedge = std::max(FindWedge(ranges, randomNumber), 0);   // the first wedge if no wedge has this number
    winIndex = FindNextWedgeWithPrize(drawnWedge);                         // the next wedge if the drawn one is empty

    double secondNumber = 0;
    const bool canSpinAgain = winIndex != jackpotIndex;   // after the jackpot, there is no second spin
    // The second spin must have a different prize. Draw numbers until this is the case.
    for (int i = 0; i < triesForRespin && canSpinAgain; ++i) {
        secondNumber = random.NextDouble() * 100;
        const int secondWedge = FindWedge(ranges, secondNumber);
        if (secondWedge < 0) continue;
        const int secondWinIndex = FindNextWedgeWithPrize(secondWedge);
        if (secondWinIndex == winIndex) continue;
        respinIndex = secondWinIndex;
        break;
    }
    analyticsText = DescribeForAnalytics(*this, ranges, secondNumber);
}

// Finds the goods for each wedge. If they are missing from the configuration, the wedge becomes empty. When it is drawn, the next
// wedge with a prize wins instead.
void SpinDraw::FindPrizes() {
    for (auto& reward : wedges) {
        const auto prize = reward ? GetConfiguration().GetBundleById(reward->bundleId) : std::nullopt;
        if (!prize) reward.reset();
        prizes.push_back(prize.value_or(Bundle()));
    }
}

// Returns the first wedge with a prize, beginning at `index`. After the last wedge, continues with the first one.
int SpinDraw::FindNextWedgeWithPrize(int index) const {
    const int count = static_cast<int>(wedges.size());
    for (int i = 0; i < count; ++i) {
        if (wedges[(index + i) % count]) return (index + i) % count;
    }
    return 0;
}

}  // namespace Corvex
