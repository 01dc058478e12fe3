#include "game/board/content/AllLevelsData.h"

#include <algorithm>
#include <random>
#include <utility>

#include <fmt/format.h>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "game/board/model/IBoardHost.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Random.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex::Zuzivaz {
namespace {

using enum LevelData::FeatureFlags;
using Helper::Random;
using InternalLevelData = AllLevelsData::InternalLevelData;

constexpr int drawsPerChance = 1000;

// Features that players learn in a tutorial.
constexpr struct {
    LevelData::FeatureFlags feature;
    BoardTutorial tutorial;
} taughtFeatures[] = {
    {Teddy, BoardTutorial::Teddy},
    {Gold, BoardTutorial::Gold},
    {BlockTile, BoardTutorial::Block},
    {Stone, BoardTutorial::Stone},
    {SuperStone, BoardTutorial::SuperStone},
    {OpaqueSuperEnvelope, BoardTutorial::OpaqueSuperEnvelope},
    {OpaqueEnvelope, BoardTutorial::OpaqueNormalEnvelope},
    {Luggage, BoardTutorial::Trunk},
    {Bunny, BoardTutorial::DogTile},
};

// Returns true if the player has passed the tutorials for all features of the level.
bool KnowsFeatures(const InternalLevelData& level) {
    const IBoardHost* host = IBoardHost::Get();
    if (!host) return true;
    for (const auto& [feature, tutorial] : taughtFeatures) {
        const bool hasFeature = (level.features & feature) != None;
        const bool isLearnt = host->GetHighestLevel() > host->GetTutorialLevel(tutorial);
        if (hasFeature && !isLearnt) return false;
    }
    return true;
}

// Returns the index of the first level that events can choose. Players in the experiment "onboarding phase 2" only get late levels.
int GetFirstLevel(int usualIndex) {
    constexpr int indexInOnboardingPhase2 = 180;
    const IBoardHost* host = IBoardHost::Get();
    return host && host->IsInOnboardingPhase2() ? indexInOnboardingPhase2 : usualIndex;
}

// Returns a random level from the given range, or from all levels if the range is empty.
const InternalLevelData& Draw(const std::vector<InternalLevelData>& levels, int first, int end, Random& random) {
    return levels.at(first < end ? random.Next(first, end) : random.Next(0, static_cast<int>(levels.size())));
}

// The game contains the levels of all cities, but the player may not get all of them: a city can be withdrawn or not released yet,
// and in an experiment, some players get fewer levels in a city. Returns the levels that this player gets.
std::vector<InternalLevelData> FindPlayable(const std::vector<InternalLevelData>& levels) {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game. Then all levels count as playable
    if (!host) return levels;
    std::vector<InternalLevelData> playable;
    for (const InternalLevelData& level : levels) {
        const auto* city = host->GetConfiguration().GetCity(level.index.worldIndex);   // null if the player doesn't get the city
        if (city && level.index.levelIndex < city->levelCount) playable.push_back(level);
    }
    return playable.empty() ? levels : playable;   // callers need at least one level
}

}  // namespace

// Creates the catalogue's entry for a level. `isHard` lowers the chance to win, and `isMarkedHard` tells players that the level is
// hard.
InternalLevelData InternalLevelData::Describe(const LevelData& level, WorldLevelIndex index) {
    InternalLevelData entry = {
        .features = level.GetFeatures(), .index = index, .isHard = level.isHard, .isMarkedHard = level.isMarkedHard};
    for (const SeedInterval& interval : level.seedIntervals.intervals) {
        entry.intervalSeedCounts.push_back(static_cast<int>(interval.seeds.size()));
    }
    return entry;
}

bool InternalLevelData::HasWinChanceIntervalEnoughSeeds(float winChance) const {
    return intervalSeedCounts.at(SeedIntervals::GetIntervalIndexForWinChance(winChance)) >=
           SeedIntervals::GetMinSeedsPerBucket();
}

int AllLevelsData::GetMinLevel() const { return GetFirstLevel(30); }
int AllLevelsData::GetMinEOCLevel() const { return GetFirstLevel(50); }

// In an event, players win new pictures for the tiles by playing random levels. Returns one of these levels. `targetChance` is how
// likely the player should be to win it, from 0 to 1.
WorldLevelIndex AllLevelsData::FetchRandomLevel(float targetChance) const {
    Random random(static_cast<std::int32_t>(std::random_device()()));
    const auto draw = [&]() -> const InternalLevelData& {
        return Draw(levels, GetMinLevel(), static_cast<int>(levels.size()), random);
    };
    const auto isSuitable = [](const InternalLevelData& level, float chance) {
        const bool isTimed = (level.features & Time) != None;   // the event has no levels with a time limit
        // Each seed of a level is a board. A level has easy and difficult ones, but not always enough for a certain chance.
        return !isTimed && level.HasWinChanceIntervalEnoughSeeds(chance) && KnowsFeatures(level);
    };
    for (float chance = targetChance;; chance -= 0.1f) {   // if no level is suitable, looks for more difficult boards
        for (int i = 0; i < drawsPerChance; ++i) {
            const InternalLevelData& level = draw();
            if (isSuitable(level, chance)) return level.index;
        }
        if (chance == targetChance) {
            Logger::Log(Logger::LogCode::TileSetEventNoLevelFoundForWinChance, "Level not found",
                        fmt::format("Winchance: {}", targetChance));
        }
        const bool isLowest = chance < 0.1f;
        if (isLowest) return draw().index;   // any level is better than none, because the event can't go on without it
    }
}

// Players who have won the levels of all cities go on at the Lantern Festival (the "end of content", EOC). It has no levels of its
// own, but repeats random levels of the cities. Returns the player's next one there. The festival is also a tournament, so all
// players get the same levels in the same order.
WorldLevelIndex AllLevelsData::FetchRandomEOCLevel() const {
    const IBoardHost* host = IBoardHost::Get();   // null if a tool runs instead of the game
    const std::vector<InternalLevelData> playable = FindPlayable(levels);
    const int first = GetMinEOCLevel();   // the festival doesn't repeat the first levels
    // The last level is never drawn, because Draw() excludes the end of the range. Keep it like this: with another range, players
    // would get different levels in a tournament that has already begun.
    const int lastLevel = host ? host->GetConfiguration().GetLastAbsoluteLevelIndex(/*releasedContentOnly=*/true) : 0;
    const int end = std::min(lastLevel, static_cast<int>(playable.size()));

    Random random(host ? host->GetEndOfContentTournamentId() : 0);   // the same sequence for all players of the tournament
    const int wonLevels = host ? host->GetEndOfContentLevelIndex() : 0;
    for (int i = 0; i < wonLevels; ++i) Draw(playable, first, end, random);   // skips the levels that the player has won there
    return Draw(playable, first, end, random).index;
}

// In some events, the player gets random levels. To choose them, the game needs a list of all levels, which also says how difficult
// each level is, and which features it has, such as a time limit. This function loads the list.
AllLevelsData LoadAllLevels() {
    const auto text = Engine::Resources::ReadText("worlds/all_levels.json");
    if (!text) throw Engine::JsonError("missing file worlds/all_levels.json");
    const Engine::Json json = Engine::Json::parse(*text, nullptr, /*allow_exceptions=*/false);
    auto allLevels = Engine::FromJson<AllLevelsData>(json);   // throws a JsonError if the file is invalid
    // A level can have several features, which are flags in a single number. FromJson() can't read such numbers.
    for (std::size_t i = 0; i < allLevels.levels.size(); ++i) {
        const int features = json["levels"][i].value("features", 0);
        allLevels.levels[i].features = static_cast<LevelData::FeatureFlags>(features);
    }
    return allLevels;
}

}  // namespace Corvex::Zuzivaz
