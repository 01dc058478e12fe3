#include "game/config/PlayerFacts.h"

namespace Corvex {

bool PlayerFacts::IsLoaded() { return false; }
WorldLevelIndex PlayerFacts::GetMax() { return {}; }
int PlayerFacts::GetMaxEngagedLevel() { return 0; }
bool PlayerFacts::IsAtEndOfCurrentContent() { return false; }
bool PlayerFacts::IsAdOriented() { return false; }
bool PlayerFacts::PlaysShortCities() { return false; }
std::string PlayerFacts::GetTestedCityName(const std::string& cityName) { return cityName; }
int PlayerFacts::GetSelectedCity() { return 0; }
int PlayerFacts::GetSelectedTileSet() { return 0; }
int PlayerFacts::GetUserSelectedTileSet() { return 0; }
int PlayerFacts::GetTier(TierType type) { return 0; }
std::optional<int> PlayerFacts::GetGoodCount(GoodType type) { return 0; }
bool PlayerFacts::IsUpdateRequired() { return false; }
void PlayerFacts::SetUpdateRequired(bool isRequired) {}
void PlayerFacts::GiveDefaultTileSet(int id) {}
void PlayerFacts::ResetSelectedTileSet() {}

}  // namespace Corvex
