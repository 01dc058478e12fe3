#include "game/board/content/WorldData.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "game/board/content/LevelFile.h"

namespace Corvex::Zuzivaz {
namespace {

// Returns a line for each level for which `isWrong` returns true.
template <class Test>
std::string ListLevels(const WorldData& world, Test isWrong, std::string_view reason) {
    std::string lines;
    for (const auto& level : world.levels) {
        if (isWrong(*level)) lines += fmt::format("{} is not valid, due to: {}\n", level->name, reason);
    }
    return lines;
}

bool HasSeeds(const SeedInterval& interval) { return !interval.seeds.empty(); }

struct WorldFile {
    std::string worldName;
    std::string flagName;
    std::vector<std::string> stampNames;
    std::vector<float> difficultyCurve;
    std::vector<std::string> levels;
    bool isEOCData = false;
};

WorldFile ReadWorld(const std::string& name) {
    const auto text = Engine::Resources::ReadText("worlds/" + name + ".json");
    if (!text) throw Engine::JsonError("missing file of world " + name);
    return Engine::FromJson<WorldFile>(Engine::Json::parse(*text, nullptr, false));
}

}  // namespace

// Looks for mistakes in the levels of a city. The game builds a level's board from a number, a seed, which it chooses from the
// level's own list. Returns a text that names all levels without seeds.
std::string WorldData::ListLevelsWithoutSeeds() const {
    // The seeds are sorted into intervals by how difficult their boards are.
    const auto hasNoSeeds = [](const LevelData& level) {
        return std::ranges::none_of(level.seedIntervals.intervals, HasSeeds);
    };
    return ListLevels(*this, hasNoSeeds, "Miss seed");
}

// Lists the hard levels that have no really hard boards.
std::string WorldData::ValidateHardLevels() const {
    const auto isTooEasy = [](const LevelData& level) {
        const auto& intervals = level.seedIntervals.intervals;   // by the chance to win, beginning with 0
        const bool hasHardBoards = HasSeeds(intervals[0]) || HasSeeds(intervals[1]);
        return level.IsHard() && !hasHardBoards;
    };
    return ListLevels(*this, isTooEasy, "Hard level doesn't have enough seeds for loss.");
}

std::string WorldData::ValidateScores() const {
    return ListLevels(
        *this, [](const LevelData& level) { return level.percentileNames.empty(); }, "Doesn't set score!");
}

std::shared_ptr<WorldData> LoadWorld(const std::string& name) {
    const WorldFile file = ReadWorld(name);
    auto world = std::make_shared<WorldData>(
        WorldData{file.difficultyCurve, file.worldName, file.flagName, file.stampNames, {}, file.isEOCData});
    for (const std::string& level : file.levels) world->levels.push_back(std::make_shared<LevelData>(LoadLevel(level)));
    return world;
}

int CountLevels(const std::string& worldName) { return static_cast<int>(ReadWorld(worldName).levels.size()); }

}  // namespace Corvex::Zuzivaz
