#include "Plan.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Enum.h"
#include "engine/core/Strings.h"

namespace Levels {
namespace {

using Engine::Split;

// What players know after some levels.
struct Progress {
    int levels = 0;
    std::set<Kind> knownKinds;
};

// Reads a line such as "bear: Teddy, Special". Levels that were drawn by hand have their name instead of a picture: "lisbon/01".
PlannedLevel ReadLevelLine(std::string_view line) {
    const auto parts = Split(line, ':');
    PlannedLevel level;
    const bool isDrawnByHand = line.find('/') != line.npos && line.find(' ') == line.npos;
    (isDrawnByHand ? level.name : level.picture) = parts[0];
    if (parts.size() < 2) return level;
    for (const std::string_view word : Split(parts[1], ',')) {
        const auto kind = Engine::FromName<Kind>(word);
        if (!kind) throw std::runtime_error(fmt::format("\"{}\": unknown kind \"{}\"", line, word));
        level.kinds.push_back(*kind);
    }
    return level;
}

// Gives the level its name and number, and finds out which kinds of tiles are new to players who come this far.
void Plan(PlannedLevel& level, const PlannedCity& city, Progress& progress) {
    if (level.name.empty()) level.name = fmt::format("{}/{:02}", city.fileName, city.levels.size() + 1);
    level.number = ++progress.levels;
    for (const Kind kind : level.kinds) {
        if (!IsLearnt(kind)) continue;
        const bool isNew = progress.knownKinds.insert(kind).second;
        if (isNew) level.newKinds.push_back(kind);
    }
    level.knownKinds = progress.knownKinds;
}

}  // namespace

// Reads world.txt. A city such as "Lisbon_Short" replaces Lisbon for some players, so its levels begin with the same progress as
// Lisbon's.
std::vector<PlannedCity> ReadPlan(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::vector<PlannedCity> cities;
    std::map<std::string, Progress, std::less<>> progressBefore;   // by the name of the city
    Progress progress;
    bool isInCity = false;
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line.starts_with('#')) {
            if (line.empty()) isInCity = false;
        } else if (!isInCity) {
            PlannedCity& city = cities.emplace_back();
            city.name = line.substr(0, line.find('_'));
            for (const unsigned char c : line) city.fileName += static_cast<char>(std::tolower(c));
            const auto [start, isFirstWithName] = progressBefore.try_emplace(city.name, progress);
            city.isReplacement = !isFirstWithName;
            progress = start->second;
            isInCity = true;
        } else {
            PlannedLevel level = ReadLevelLine(line);
            Plan(level, cities.back(), progress);
            cities.back().levels.push_back(std::move(level));
        }
    }
    return cities;
}

}  // namespace Levels
