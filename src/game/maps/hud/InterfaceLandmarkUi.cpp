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
    AUTHORED(fields, descriptionText);
}

void InterfaceLandmarkUi::OnCreate() {
    instance = this;
    MapWidget::OnCreate();
}

void InterfaceLandmarkUi::Refresh() {
    if (!IsMapReady()) return;
    currentLandmarkIndex = levelMap->GetCurrentLandmarkIndex();
    SetShown(currentLandmarkIndex != -1);
    if (currentLandmarkIndex == -1) return;
    descriptionText->SetText(GetLandmarkName());
    SetReducedStarCount(onHold.GetCount());
}

void InterfaceLandmarkUi::SetStarCount(int count) {
    const int index = levelMap->GetCurrentLandmarkIndex();
    const auto landmark = levelMap->GetLandmark(index), last = levelMap->GetLandmark(index - 1);
    if (!landmark) return;
    const int start = last ? last->GetStarsNeeded() : 0;
    goal = landmark->GetStarsNeeded() - start;
    isClaimable = count - start >= goal;
    animator->SetBool("IsOpenable", isClaimable);
    amount = std::clamp(count - start, 0, goal);
    ShowAmount(amount, goal);
}

void InterfaceLandmarkUi::SetReducedStarCount(int countToReduce) {
    SetStarCount(std::max(0, levelMap->GetWorldSetting().GetWorldStarCount() - countToReduce));
}

// The text key of Lisbon's first landmark is "lm_Lisbon1".
std::string InterfaceLandmarkUi::GetLandmarkName() const {
    const auto* city = levelMap->GetWorldSetting().GetCity();
    const std::string key = "lm_" + (city ? city->cityName : "") + std::to_string(currentLandmarkIndex + 1);
    const std::string name = Translate(key);
    return name == key ? Translate("pa_map_landmarkGift") : name;
}

void InterfaceLandmarkUi::OnButtonPressed() {
    if (!levelMap || levelMap->IsLocked() || currentLandmarkIndex < 0) return;
    if (isClaimable) return Claim();
    Zuzivaz::GetMoreStarsPUData data;
    data.collectedAmountString = fmt::format("{}/{}", amount, goal);
    if (const auto landmark = levelMap->GetLandmark(currentLandmarkIndex)) data.landmark = landmark->GetPicture();
    data.landmarkName = GetLandmarkName();
    Popup::PopupManager::GetInstance().ShowPU<Zuzivaz::PopupGetMoreStars>(Popup::OpenFlags::None, data);
}

void InterfaceLandmarkUi::Claim() {
    const auto landmark = levelMap->GetLandmark(currentLandmarkIndex);
    if (!landmark || !landmark->IsClaimable()) return;
    if (!landmark->FindGift()) {
        Popup::PopupManager::GetInstance().ShowErrorPU(Zuzivaz::ErrorType::Unknown);   // the player can try again later
        return;
    }
    isClaimable = false;
    ProgressStruct progress;
    progress.hasLandmarkProgress = true;
    progress.SetUnlockedLandmarkIndex(currentLandmarkIndex);
    levelMap->claimed(progress);
}

}  // namespace Corvex
