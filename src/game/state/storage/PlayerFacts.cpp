#include "game/state/storage/PlayerFacts.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"
#include "game/state/events/ShortLevelABTestSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

REGISTER_COMPONENT(PlayerFacts)

UserDataBehaviour& PlayerFacts::GetUser() { return GetPlayer(); }

bool PlayerFacts::IsLoaded() const { return GetUser().IsInitialized(); }

WorldLevelIndex PlayerFacts::GetMax() const { return GetUser().GetProgress().GetMax(); }
int PlayerFacts::GetMaxEngagedLevel() const { return GetUser().GetProgress().GetMaxEngagedLevel(); }
bool PlayerFacts::IsAtEndOfCurrentContent() const { return GetUser().GetProgress().GetEOCWorld().GetUnlocked(); }
bool PlayerFacts::IsAdOriented() const { return GetUser().GetSettings().GetIsAdOriented(); }
int PlayerFacts::GetTier(TierType type) const { return GetUser().GetSettings().GetSegmentation().GetTier(type); }

bool PlayerFacts::IsMemberOf(const std::string& clubId) const {
    const ClubSettings& clubs = GetUser().GetSettings().GetClubSettings();
    return clubs.IsInClub() && clubs.GetClubId() == clubId;
}
bool PlayerFacts::PlaysShortCities() const {
    return GetUser().GetProgress().GetOnboardingPhase2Settings().DecideIfCitiesAreShort();
}
std::string PlayerFacts::GetTestedCityName(const std::string& cityName) const {
    return GetUser().GetProgress().GetEvent<ShortLevelABTestSetting>().GetSelectedCityName(cityName);
}
int PlayerFacts::GetSelectedCity() const { return GetUser().GetNonPersistent().GetSelectedWorldId(); }
int PlayerFacts::GetSelectedTileSet() const { return GetUser().GetNonPersistent().selectedTileSetId; }
int PlayerFacts::GetUserSelectedTileSet() const { return GetUser().GetSettings().GetSelectedTileSetId(); }
std::vector<std::string> PlayerFacts::GetOwnedTileSets() const { return GetUser().GetProgress().GetOwnedTileSets(); }

// Each player owns the default tile set. Selects it once, if the player hasn't selected another one.
void PlayerFacts::GiveDefaultTileSet(int id) {
    if (!IsLoaded()) return;
    GetUser().GetProgress().GetTileSet(id).SetOwned(true);
    UserSettings& settings = GetUser().GetSettings();
    const bool wasSelectedBefore = settings.GetNewTilesetUpdated();   // set below
    const bool hasOwnChoice = settings.GetSelectedTileSetId() != 0;
    if (wasSelectedBefore || hasOwnChoice) return;
    settings.SetNewTilesetUpdated(true);
    settings.SetSelectedTileSetId(id);
}
void PlayerFacts::ResetSelectedTileSet() { GetUser().GetSettings().SetSelectedTileSetId(0); }

bool PlayerFacts::IsUpdateRequired() const { return GetUser().GetSettings().GetUpdateRequired(); }
void PlayerFacts::SetUpdateRequired(bool isRequired) { GetUser().GetSettings().SetUpdateRequired(isRequired); }

}  // namespace Corvex
