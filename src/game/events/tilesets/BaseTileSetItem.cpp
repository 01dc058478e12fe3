#include "game/events/tilesets/BaseTileSetItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(BaseTileSetItem)

void BaseTileSetItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, tileSetIcon, progressBar, timeLeftSceneObject, timeLeftText, tileSetNameText);
}

void BaseTileSetItem::LoadTileSetInformation(const ContentContainer::TileSet& tileSet) {
    if (std::exchange(tileSetId, tileSet.tileSetId) == tileSet.tileSetId && isLoaded) return;
    isLoaded = false;
    tileSetNameText->SetText(Translate("button_loading"));
    tileSetIcon->SetAlpha(0);
    const auto show = [self = Engine::Handle(this), tileSet](const Engine::SpriteRef& icon) {
        if (!self || self->tileSetId != tileSet.tileSetId) return;
        self->isLoaded = true;
        self->tileSetNameText->SetText(tileSet.GetLocalizedName());
        self->tileSetIcon->SetSprite(icon);
        self->tileSetIcon->SetAlpha(1);
    };
    const RuntimeTileSetAddressable look(tileSet.tileSetName);
    const auto content = DataFramework::Get<AddressableManager>();
    if (const auto loaded = content->FindLoaded<Engine::Sprite>(look.GetTileSetIconSpriteAddress())) show(loaded);
    look.GetIconAsync(show, {}, 3);
}

void BaseTileSetItem::UpdateValues(int justWon) {
    const auto* tileSet = GetConfiguration().GetTileSet(tileSetId);
    if (!tileSet) return;
    const TileSetSetting& setting = GetPlayer().GetProgress().GetTileSet(tileSetId);
    progressBar->UpdateProgress(std::clamp(setting.GetCount() - justWon, 0, tileSet->GetGoal()), tileSet->GetGoal());
    const auto timeLeft = tileSet->GetTimeLeft();
    SetDaysLeft(timeLeft ? static_cast<int>(std::chrono::floor<std::chrono::days>(*timeLeft).count()) : -1);
}

CommandLibrary::CommandDelegate BaseTileSetItem::ProgressTo(int value) {
    return progressBar->AnimateProgress(std::min(value, progressBar->maxValue));   // the player may have more stones than needed
}

void BaseTileSetItem::SetDaysLeft(int days) {
    timeLeftSceneObject->SetActive(days >= 0);
    timeLeftText->SetText(days > 1    ? Translate("tileSetEvent_EndsIn", days)
                          : days == 1 ? Translate("tileSetEvent_EndsTomorrow")
                                      : Translate("tileSetEvent_EndsSoon"));
}

}  // namespace Corvex::Zuzivaz
