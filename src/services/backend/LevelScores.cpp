#include "services/backend/LevelScores.h"

#include <algorithm>
#include <map>

#include "game/board/content/LevelFile.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/backend/Players.h"

namespace Services {

const std::array<float, 3>& GetStarScores(int absoluteLevelIndex) {
    static std::map<int, std::array<float, 3>> known;
    const auto [scores, isNew] = known.try_emplace(absoluteLevelIndex);
    if (isNew) {
        const auto place = GetDocument().GetWorldLevelIndex(absoluteLevelIndex);
        std::string city = GetDocument().GetCityName(place.worldIndex);
        std::ranges::transform(city, city.begin(), [](unsigned char letter) { return std::tolower(letter); });
        scores->second =
            Corvex::Zuzivaz::LoadLevel(fmt::format("{}/{:02}", city, place.levelIndex + 1)).GetStarScores();
    }
    return scores->second;
}

}  // namespace Services
