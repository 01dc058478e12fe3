#include "game/config/PlayerFacts.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {
namespace {

// What the player's state says, or what holds for a player who has just begun.
template <class Ask>
auto AskUser(const Ask& ask) -> std::decay_t<decltype(ask(std::declval<UserDataBehaviour&>()))> {
    if (UserDataBehaviour* user = PlayerFacts::GetUserData()) return ask(*user);
    return {};
}

}  // namespace

UserDataBehaviour* PlayerFacts::GetUserData() {
    return DataFramework::Find<UserDataBehaviour>().Get();
}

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
bool PlayerFacts::IsPayer() {
    return AskUser([](auto& user) { return user.GetSettings().GetIsPayer(); });
}
bool PlayerFacts::PlaysShortCities() {
    return AskUser([](auto& user) { return user.GetProgress().GetOnboardingPhase2Settings().GetCurrentOnbPh2Event(); });
}
std::string PlayerFacts::GetTestedCityName(const std::string& cityName) {
    UserDataBehaviour* user = GetUserData();
    return user ? user->GetProgress().GetShortLevelABTestSettings().GetSelectedCityName(cityName) : cityName;
}

std::vector<std::string> PlayerFacts::GetOwnedTileSets() {
    return AskUser([](auto& user) { return user.GetProgress().GetOwnedTileSets(); });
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

int PlayerFacts::GetTier(TierType type) {
    return AskUser([=](auto& user) { return user.GetSettings().GetSegmentation().GetTier(type); });
}
std::optional<int> PlayerFacts::GetGoodCount(GoodType type) {
    UserDataBehaviour* user = GetUserData();
    if (!user) return 0;
    const Setting<int>* count = user->GetConsumables().GetGoodSetting(type);
    return count ? std::optional(count->GetValue()) : std::nullopt;
}

std::map<int, int> PlayerFacts::GetMissingSouvenirs(const ContentContainer::City& city, int gateIndex) {
    return AskUser([&](auto& user) {
        std::map<int, int> missing;
        auto& souvenirs = user.GetProgress().GetWorld(city.cityId).GetCollection().GetCollectables();
        for (const int index : city.GetCollectableIndicesForGate(gateIndex)) {
            const int count = city.GetRequiredAmountForCollectable(index) - souvenirs[index].GetAmount();
            if (count > 0) missing[index] = count;
        }
        return missing;
    });
}

bool PlayerFacts::IsUpdateRequired() {
    return AskUser([](auto& user) { return user.GetSettings().GetUpdateRequired(); });
}
void PlayerFacts::SetUpdateRequired(bool isRequired) {
    if (UserDataBehaviour* user = GetUserData()) user->GetSettings().SetUpdateRequired(isRequired);
}

// Chosen for the player once, unless he has a choice of his own.
void PlayerFacts::GiveDefaultTileSet(int id) {
    if (!IsLoaded()) return;
    GetUserData()->GetProgress().GetTileSet(id).SetOwned(true);
    UserSettings& settings = GetUserData()->GetSettings();
    if (settings.GetNewTilesetUpdated() || settings.GetSelectedTileSetId() != 0) return;
    settings.SetNewTilesetUpdated(true);
    settings.SetSelectedTileSetId(id);
}
void PlayerFacts::ResetSelectedTileSet() {
    if (UserDataBehaviour* user = GetUserData()) user->GetSettings().SetSelectedTileSetId(0);
}

}  // namespace Corvex
