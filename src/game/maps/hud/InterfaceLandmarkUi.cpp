#include "game/maps/hud/InterfaceLandmarkUi.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/Landmark.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupGetMoreStars.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/WorldSetting.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceLandmarkUi)

void InterfaceLandmarkUi::Describe(Engine::Fields& fields) {
    MapWidget::Describe(fields);
    LIST_FIELDS(fields, descriptionText);
}

void InterfaceLandmarkUi::OnCreate() {
    instance = this;
    MapWidget::OnCreate();
}

// Players get famous buildings, called landmarks, for the stars that they win in a city. This counter at the side of the map shows
// the next landmark, and how many stars the player has for it.
void InterfaceLandmarkUi::Refresh() {
    if (!IsMapReady()) return;
    currentLandmarkIndex = levelMap->GetCurrentLandmarkIndex();
    const bool hasLandmark = currentLandmarkIndex != -1;   // false after the player has claimed all landmarks of the city
    SetShown(hasLandmark);
    if (!hasLandmark) return;
    descriptionText->SetText(GetLandmarkName());
    const int starsOnTheWay = rewardsOnTheWay.GetCount();   // new stars fly to the counter, which counts them when they arrive
    ShowStarCountWithout(starsOnTheWay);
}

// Shows how many stars the player has for the next landmark. `count` is the number of stars in the whole city.
void InterfaceLandmarkUi::SetStarCount(int count) {
    const int index = levelMap->GetCurrentLandmarkIndex();
    const auto landmark = levelMap->GetLandmark(index), previousLandmark = levelMap->GetLandmark(index - 1);
    if (!landmark) return;
    // The counter starts at 0 after each landmark.
    const int starsOfPrevious = previousLandmark ? previousLandmark->GetStarsNeeded() : 0;
    goal = landmark->GetStarsNeeded() - starsOfPrevious;
    isClaimable = count - starsOfPrevious >= goal;
    animator->SetBool("IsOpenable", isClaimable);
    amount = std::clamp(count - starsOfPrevious, 0, goal);
    ShowAmount(amount, goal);
}

void InterfaceLandmarkUi::ShowStarCountWithout(int starsOnTheWay) {
    SetStarCount(std::max(0, levelMap->GetWorldSetting().GetWorldStarCount() - starsOnTheWay));
}

// Returns the translated name of the next landmark. The text key of Lisbon's first landmark is "lm_Lisbon1".
std::string InterfaceLandmarkUi::GetLandmarkName() const {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    const std::string key = "lm_" + (city ? city->cityName : "") + std::to_string(currentLandmarkIndex + 1);
    const std::string name = Translate(key);
    const bool isNameMissing = name == key;   // Translate() returns the key if there is no text
    return isNameMissing ? Translate("pa_map_landmarkGift") : name;
}

// Players get famous buildings, called landmarks, for the stars that they win in a city. Called when the player taps the counter of
// these stars. If they have enough, they get the next landmark. If not, a popup shows how many they need, and can lead to levels
// with missing stars.
void InterfaceLandmarkUi::OnButtonPressed() {
    const bool hasLandmark = currentLandmarkIndex >= 0;   // false after the player has got all landmarks of the city
    if (!levelMap || levelMap->IsLocked() || !hasLandmark) return;
    if (isClaimable) return Claim();
    Zuzivaz::GetMoreStarsPUData data;
    data.collectedAmountString = fmt::format("{}/{}", amount, goal);
    if (const auto landmark = levelMap->GetLandmark(currentLandmarkIndex)) data.landmark = landmark->GetPicture();
    data.landmarkName = GetLandmarkName();
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupGetMoreStars>(Popup::OpenFlags::None, data);
}

// Only reports that the player claims the landmark. LevelReturn receives the event, saves the claim, and shows
// how the landmark appears.
void InterfaceLandmarkUi::Claim() {
    const auto landmark = levelMap->GetLandmark(currentLandmarkIndex);
    if (!landmark || !landmark->IsClaimable()) return;
    if (!landmark->FindGift()) {
        Popup::PopupManager::GetInstance().ShowErrorPopup(Zuzivaz::ErrorType::Unknown);   // the player can try again later
        return;
    }
    isClaimable = false;
    ProgressStruct progress;
    progress.hasLandmarkProgress = true;
    progress.SetUnlockedLandmarkIndex(currentLandmarkIndex);
    levelMap->landmarkOrGateClaimed(progress);
}

}  // namespace Corvex
