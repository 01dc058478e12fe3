#include "game/play/popups/ChooseTilesetIngameUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/GameView.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ChooseTilesetIngameUI)

namespace {

const ExperimentConfiguration& GetExperiments() { return DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration(); }

}  // namespace

void ChooseTilesetIngameUI::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, chooseTileSetButtons, okButton);
}

void ChooseTilesetIngameUI::OnCreate() {
    PopupBase::OnCreate();
    for (const auto& button : chooseTileSetButtons) button->click.Add(this, &ChooseTilesetIngameUI::TileSetButtonClicked);
    okButton->GetComponent<Engine::Button>()->clicked.Add(this, &ChooseTilesetIngameUI::OkButtonClicked);
}

// Shows the two tile sets that the player can choose from. The OK button appears when they have chosen one.
void ChooseTilesetIngameUI::UpdatePopup(const PopupData& newData) {
    constexpr int noTileSet = 0;   // there is no tile set with this ID, so its button stays hidden
    const int newTileSet = GetExperiments().GetExperimentalTileSet().value_or(noTileSet);
    const int tileSetIds[] = {ContentContainer::defaultTileSetId, newTileSet};
    for (std::size_t i = 0; i < chooseTileSetButtons.size(); ++i) {
        const auto* tileSet = GetConfiguration().GetTileSet(tileSetIds[i]);
        chooseTileSetButtons[i]->GetObject().SetActive(tileSet != nullptr);
        if (tileSet) chooseTileSetButtons[i]->LoadTileSetInformation(*tileSet);
        chooseTileSetButtons[i]->SetCurrentState(TileSetState::Collected);   // the look of a tile set that the player can select
    }
    okButton->SetActive(false);
}

// Marks the tile set that the player has tapped. They can still change their mind until they press OK.
void ChooseTilesetIngameUI::TileSetButtonClicked(int tileSetId) {
    chosen = tileSetId;
    constexpr auto notSelected = TileSetState::Collected;   // the look of a tile set that the player could select
    for (const auto& button : chooseTileSetButtons) {
        button->SetCurrentState(button->GetTileSetId() == chosen ? TileSetState::Selected : notSelected);
    }
    okButton->SetActive(true);
}

// Some new players can choose how the tiles look: like the default tile set, or like a new one, which is part of an experiment.
// They have now chosen. In any case, they own the new tile set from now on, and can use it later.
void ChooseTilesetIngameUI::OkButtonClicked() {
    okButton->SetActive(false);   // prevents a second tap
    const auto newTileSet = GetExperiments().GetExperimentalTileSet();
    if (newTileSet) {
        GetPlayer().GetProgress().GetTileSet(*newTileSet).SetOwned(true);
        const bool isPlaying = !ZuzivazSceneManager::IsNull();   // then the tiles on the board change at once
        if (chosen == *newTileSet && isPlaying) {
            ZuzivazSceneManager::GetInstance().GetGameController().GetView()->SetTileSetTo(*newTileSet);
        }
    }
    FTUEManager::GetInstance()->StepFTUE(FTUEGameState::TileSetSelected);   // a tutorial may wait for the choice
    ClosePopup();
    AnalyticsDataDispatching::AnalyticsChooseTileSetData record;
    record.SetExperimentGroup(GetExperiments().GetTileSetExperimentGroup());
    record.SetId(newTileSet.value_or(0));   // the new tile set, even if the player has kept the default one
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireTileSetChosen(record);
}

}  // namespace Corvex::Zuzivaz
