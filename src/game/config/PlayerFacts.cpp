#include "game/config/PlayerFacts.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

UserDataBehaviour* GetUserData() {
    return DataFramework::IsNotNull() ? DataFramework::Get<UserDataBehaviour>().Get() : nullptr;
}

// What the player's state says, or what holds for a player who has just begun.
template <class Ask>
auto AskUser(const Ask& ask) -> std::decay_t<decltype(ask(std::declval<UserDataBehaviour&>()))> {
    if (UserDataBehaviour* user = GetUserData()) return ask(*user);
    return {};
}

}  // namespace

bool PlayerFacts::IsLoaded() {
    return AskUser([](auto& user) { return user.IsInitialized(); });
}
WorldLevelIndex PlayerFacts::GetMax() {
    return AskUser([](auto& user) { return user.GetProgress().GetMax(); });
}
int PlayerFacts::GetMaxEngagedLevel() {
    return AskUser([](auto& user) { return user.GetProgress().GetMaxEngagedLevel(); });
}
bool PlayerFacts::IsAtEndOfCurrentContent() {
    return AskUser([](auto& user) { return user.GetProgress().GetEOCWorld().GetUnlocked(); });
}
bool PlayerFacts::IsAdOriented() {
    return AskUser([](auto& user) { return user.GetSettings().GetIsAdOriented(); });
}

int PlayerFacts::GetSelectedCity() {
    return AskUser([](auto& user) { return user.GetNonPersistent().GetSelectedWorldId(); });
}
int PlayerFacts::GetSelectedTileSet() {
    return AskUser([](auto& user) { return user.GetNonPersistent().selectedTileSetId; });
}
int PlayerFacts::GetUserSelectedTileSet() {
    return AskUser([](auto& user) { return user.GetSettings().GetSelectedTileSetId(); });
}

std::optional<int> PlayerFacts::GetGoodCount(GoodType type) {
    UserDataBehaviour* user = GetUserData();
    if (!user) return 0;
    const Setting<int>* count = user->GetConsumables().GetGoodSetting(type);
    return count ? std::optional(count->GetValue()) : std::nullopt;
}

bool PlayerFacts::IsUpdateRequired() {
    return AskUser([](auto& user) { return user.GetSettings().GetUpdateRequired(); });
}
void PlayerFacts::SetUpdateRequired(bool isRequired) {
    if (UserDataBehaviour* user = GetUserData()) user->GetSettings().SetUpdateRequired(isRequired);
}
void PlayerFacts::GiveDefaultTileSet(int id) {
    UserDataBehaviour* user = GetUserData();
    if (!user || user->GetSettings().GetNewTilesetUpdated() || user->GetSettings().GetSelectedTileSetId() != 0) return;
    user->GetSettings().SetNewTilesetUpdated(true);
    user->GetSettings().SetSelectedTileSetId(id);
}
void PlayerFacts::ResetSelectedTileSet() {
    if (UserDataBehaviour* user = GetUserData()) user->GetSettings().SetSelectedTileSetId(0);
}

// What timed events and segmentation will say.
bool PlayerFacts::PlaysShortCities() { return false; }
std::string PlayerFacts::GetTestedCityName(const std::string& cityName) { return cityName; }
int PlayerFacts::GetTier(TierType type) { return 0; }

}  // namespace Corvex
