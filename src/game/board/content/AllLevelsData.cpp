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

// Returns the levels that the player's configuration contains, or all levels if there are none. A city may be withdrawn or
// not released yet, and in an experiment, some players get fewer levels in a city.
std::vector<InternalLevelData> FindPlayable(const std::vector<InternalLevelData>& levels) {
    const IBoardHost* host = IBoardHost::Get();
    std::vector<InternalLevelData> playable;
    std::ranges::copy_if(levels, std::back_inserter(playable), [&](const InternalLevelData& level) {
        const auto* city = host ? host->GetConfiguration().GetCity(level.index.worldIndex) : nullptr;
        return city && level.index.levelIndex < city->levelCount;
    });
    return playable.empty() ? levels : playable;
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

// Draws levels at random until one is suitable: without a time limit, with enough seeds for this chance to win, and only with
// features that the player knows. If there is none, tries lower chances. In the end, any level will do, so that the event can go
// on.
WorldLevelIndex AllLevelsData::FetchRandomLevel(float targetChance) const {
    Random random(static_cast<std::int32_t>(std::random_device()()));
    const auto draw = [&]() -> const InternalLevelData& {
        return Draw(levels, GetMinLevel(), static_cast<int>(levels.size()), random);
    };
    for (float chance = targetChance;; chance -= 0.1f) {
        for (int i = 0; i < drawsPerChance; ++i) {
            const InternalLevelData& level = draw();
            const bool isTimed = (level.features & Time) != None;
            if (!isTimed && level.HasWinChanceIntervalEnoughSeeds(chance) && KnowsFeatures(level)) return level.index;
        }
        if (chance == targetChance) {
            Logger::Log(Logger::LogCode::TileSetEventNoLevelFoundForWinChance, "Level not found",
                        fmt::format("Winchance: {}", targetChance));
        }
        const bool isLowest = chance < 0.1f;
        if (isLowest) return draw().index;
    }
}

// Returns the player's next level at the Lantern Festival, which follows after the last city (the "end of content", EOC). All
// players of a tournament there get the same levels in the same order.
WorldLevelIndex AllLevelsData::FetchRandomEOCLevel() const {
    const IBoardHost* host = IBoardHost::Get();
    const std::vector<InternalLevelData> playable = FindPlayable(levels);
    // `playable` has the same levels as the map, in the same order, so a level has the same index in both.
    const int lastIndexOnMap = host ? host->GetConfiguration().GetLastAbsoluteLevelIndex(/*releasedContentOnly=*/true) : 0;
    // Draw() excludes `end`, so it never returns the map's last level. This is on purpose: another range would change the order of
    // levels in tournaments that are going on.
    const int end = std::min(lastIndexOnMap, static_cast<int>(playable.size()));

    Random random(host ? host->GetEndOfContentTournamentId() : 0);
    const int stage = host ? host->GetEndOfContentLevelIndex() : 0;
    // The tournament's ID is the seed, so all players draw the same sequence. This skips the levels of the earlier stages.
    for (int i = 0; i < stage; ++i) Draw(playable, GetMinEOCLevel(), end, random);
    return Draw(playable, GetMinEOCLevel(), end, random).index;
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
