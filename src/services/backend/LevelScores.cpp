#include "services/backend/LevelScores.h"

#include <algorithm>
#include <map>

#include "engine/platform/ResourcePack.h"
#include "engine/platform/Resources.h"
#include "game/board/content/LevelFile.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/backend/Players.h"

namespace Services {
namespace {

// Reads from a level's file how many points the player needs for one, two and three stars. `absoluteLevelIndex` counts the levels
// of all cities, from 0.
std::array<float, 3> ReadStarScores(int absoluteLevelIndex) {
    const auto [cityId, levelIndex] = GetDocument().GetWorldLevelIndex(absoluteLevelIndex);
    std::string city = GetDocument().GetCityName(cityId);
    std::ranges::transform(city, city.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const std::string file = fmt::format("{}/{:02}", city, levelIndex + 1);

    // The game may not have downloaded this city yet. But the folder "packages" has all cities, because our simulated server offers
    // them from there for download. As long as `searchScope` exists, LoadLevel() also looks into this folder.
    const auto folder = Engine::Resources::FindFolderBeside("packages");
    const auto allCities = folder ? std::make_shared<Engine::ResourcePack>(*folder) : nullptr;
    const Engine::ResourcePack::Scope searchScope(allCities.get());
    return Corvex::Zuzivaz::LoadLevel(file).GetStarScores();
}

}  // namespace

// Returns the scores for one, two and three stars in a level. They are cached, because reading the level's file is slow.
const std::array<float, 3>& GetStarScores(int absoluteLevelIndex) {
    static std::map<int, std::array<float, 3>> cache;
    const auto cached = cache.find(absoluteLevelIndex);
    if (cached != cache.end()) return cached->second;
    return cache[absoluteLevelIndex] = ReadStarScores(absoluteLevelIndex);
}

}  // namespace Services
