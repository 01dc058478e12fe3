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

// Reads from the level's file how many points the player needs for one, two and three stars. The game may have only the first
// city. So this also reads "packages", the folder from which our simulated server offers all cities for download.
std::array<float, 3> ReadStarScores(int absoluteLevelIndex) {
    const auto place = GetDocument().GetWorldLevelIndex(absoluteLevelIndex);
    std::string city = GetDocument().GetCityName(place.worldIndex);
    std::ranges::transform(city, city.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const auto folder = Engine::Resources::FindFolderBeside("packages");
    const auto allCities = folder ? std::make_shared<Engine::ResourcePack>(*folder) : nullptr;
    const Engine::ResourcePack::Scope scope(allCities.get());   // as long as `scope` exists, LoadLevel() also searches this folder
    return Corvex::Zuzivaz::LoadLevel(fmt::format("{}/{:02}", city, place.levelIndex + 1)).GetStarScores();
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
