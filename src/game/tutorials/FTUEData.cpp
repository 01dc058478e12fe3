#include "game/tutorials/FTUEData.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/words/GoodKind.h"

namespace Corvex {
namespace {

struct Binding {
    const char* ftue;
    int city, level;   // counted from 1
};

// Levels 2 and 3 have no tutorials, so that players can enjoy what they have just learned.
//
// Bind at most two tutorials to a level: one for the popup before the level, and one for the level itself. If there were two in
// the level, the second one wouldn't start, because only one tutorial can run at a time.
//
// Some tests need a level without tutorials, and use level 31.
constexpr Binding bindings[] = {
    {"StartGameFTUE", 1, 1},
    {"FirstLvlFTUE", 1, 1},
    {"UndoFTUE", 1, 4},
    {"HintFTUE", 1, 5},
    {"SpecialTilesFTUE", 1, 6},
    {"BombFTUE", 1, 7},
    {"PossibleMatchFTUE", 1, 8},
    {"IntermatchablesFTUE", 1, 9},
    {"ContinueFTUE", 1, 9},
    {"DartFTUE", 1, 11},
    {"TeddyFTUE", 1, 12},
    {"HighlightPrelevelBoostFTUE", 1, 14},
    {"HighlightBoostFTUE", 1, 14},
    {"BombBoostFTUE", 1, 16},
    {"GoldFTUE", 1, 17},
    {"ScoreBoostFTUE", 1, 20},
    {"StoneFTUE", 1, 22},
    {"DogBoostFTUE", 1, 23},
    {"BlockFTUE", 1, 28},
    {"SuperStoneFTUE", 1, 38},
    {"DogTileFTUE", 1, 53},
    {"OpaqueNormalEnvelopeFTUE", 2, 5},
    {"TrunkFTUE", 2, 33},
    {"ComboSpecialFTUE", 3, 48},
    {"OpaqueSuperEnvelopeFTUE", 4, 24},
};

}  // namespace

FTUEData::FTUEData() {
    for (const Binding& each : bindings) ftues.push_back({each.ftue, {each.city - 1, each.level - 1}});
}

// Returns all tutorials (FTUEs), and the levels in which they start. The game's configuration can move a tutorial to another level.
// The server can send a new configuration at any time, so each call reads it again.
const std::vector<FTUEData::FTUETuple>& FTUEData::GetUpToDateFtues() const {
    const auto* configuration = FindConfiguration();
    if (!configuration) return ftues;
    for (const DynamicFtue& moved : configuration->GetDynamicFtues()) {
        const auto tutorial = std::ranges::find(ftues, moved.name, &FTUETuple::ftue);
        const bool exists = tutorial != ftues.end();
        if (exists) tutorial->level = {moved.world - 1, moved.level - 1};   // the configuration counts from 1
    }
    return ftues;
}

bool FTUEData::HasFTUE(std::string_view ftue, WorldLevelIndex level) const {
    return std::ranges::any_of(GetUpToDateFtues(), [&](const auto& each) { return each.ftue == ftue && each.level == level; });
}

bool FTUEData::HasAnyFTUE(WorldLevelIndex level) const {
    return std::ranges::find(GetUpToDateFtues(), level, &FTUETuple::level) != ftues.end();
}

WorldLevelIndex FTUEData::GetLevelIndex(std::string_view ftue) const {
    const auto found = std::ranges::find(GetUpToDateFtues(), ftue, &FTUETuple::ftue);
    return found == ftues.end() ? WorldLevelIndex() : found->level;
}

bool FTUEData::IsAfterLevelOf(std::string_view ftue, WorldLevelIndex level) const {
    const auto found = std::ranges::find(GetUpToDateFtues(), ftue, &FTUETuple::ftue);
    return found == ftues.end() || level > found->level;
}

std::map<WorldLevelIndex, std::vector<std::string>> FTUEData::GetFtueDict() const {
    std::map<WorldLevelIndex, std::vector<std::string>> byLevel;
    for (const FTUETuple& each : GetUpToDateFtues()) byLevel[each.level].push_back(each.ftue);
    return byLevel;
}

WorldLevelIndex FTUEData::GetGoodFtueIndex(GoodType type) const {
    const GoodKind* kind = GoodKind::Find(type);
    return kind ? GetLevelIndex(kind->lesson) : WorldLevelIndex();
}

}  // namespace Corvex
