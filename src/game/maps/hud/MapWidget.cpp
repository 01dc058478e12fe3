#include "game/maps/hud/MapWidget.h"

#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

void MapWidget::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animator, button, background, processBar, processText, rewardTally);
    fields.AddMethod("OnArrival", &MapWidget::OnArrival);
}

// Widgets at the side of the map count stars and souvenirs. They need another goal when another city or configuration was loaded.
void MapWidget::OnCreate() {
    levelMap = GetComponentInParent<LevelMapBehaviour>();
    button->clicked.Add(this, &MapWidget::OnButtonPressed);
    if (levelMap) levelMap->levelMapReady.Add(this, &MapWidget::Refresh);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(this, &MapWidget::Refresh);   // the goal may change
}

void MapWidget::OnEnable() {
    GetPlayer().ProgressChanged().Add(this, &MapWidget::OnProgressChanged);
    Refresh();
}

void MapWidget::OnDisable() {
    if (DataFramework::IsNotNull()) {
        GetPlayer().ProgressChanged().Remove(this, &MapWidget::OnProgressChanged);
    }
}

bool MapWidget::IsMapReady() const { return GetObject().IsActive() && levelMap && levelMap->IsLevelMapReady(); }

// Widgets at the side of the map count stars and souvenirs. A new one is only counted when it has flown to its widget.
void MapWidget::OnUpdate() {
    const int onTheWay = rewardsOnTheWay.GetCount();
    if (onTheWay == lastOnTheWay) return;
    lastOnTheWay = onTheWay;
    Refresh();
}

void MapWidget::ShowAmount(int amount, int goal) {
    processText->SetText(fmt::format("{}/{}", amount, goal));
    processBar->SetFillAmount(goal > 0 ? static_cast<float>(amount) / static_cast<float>(goal) : 0);
}

void MapWidget::AnimateRewardTally(int numRewardsWon) {
    rewardTally->SetText("+" + std::to_string(numRewardsWon));
    animator->SetTrigger("showTally");
}

}  // namespace Corvex
