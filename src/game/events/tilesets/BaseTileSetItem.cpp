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

// Shows the tile set's picture and name. Until the picture is loaded, the card says "Loading".
void BaseTileSetItem::LoadTileSetInformation(const ContentContainer::TileSet& tileSet) {
    const bool isSame = tileSetId == tileSet.tileSetId;
    if (isSame && isLoaded) return;
    tileSetId = tileSet.tileSetId;
    isLoaded = false;
    tileSetNameText->SetText(Translate("button_loading"));
    tileSetIcon->SetAlpha(0);
    const auto show = [self = Engine::Handle(this), tileSet](const Engine::SpriteRef& icon) {
        const bool isStillNeeded = self && self->tileSetId == tileSet.tileSetId;
        if (!isStillNeeded) return;
        self->isLoaded = true;
        self->tileSetNameText->SetText(tileSet.GetLocalizedName());
        self->tileSetIcon->SetSprite(icon);
        self->tileSetIcon->SetAlpha(1);
    };
    const RuntimeTileSetAddressable art(tileSet.tileSetName);
    const auto content = DataFramework::Get<AddressableManager>();
    // If the picture is already loaded, don't show "Loading" even for a moment. GetIconAsync() keeps the picture loaded.
    if (const auto loaded = content->FindLoaded<Engine::Sprite>(art.GetTileSetIconSpriteAddress())) show(loaded);
    art.GetIconAsync(show, /*errorCallback=*/{}, /*retryCount=*/3);
}

// Shows how many stones (pieces of the tile set) the player has, and how many days are left to collect the rest. Leaves out the
// last `stonesToLeaveOut` stones, because ProgressTo() adds them with an animation.
void BaseTileSetItem::ShowProgress(int stonesToLeaveOut) {
    const auto* tileSet = GetConfiguration().GetTileSet(tileSetId);
    if (!tileSet) return;
    const TileSetSetting& setting = GetPlayer().GetProgress().GetTileSet(tileSetId);
    progressBar->UpdateProgress(std::clamp(setting.GetCount() - stonesToLeaveOut, 0, tileSet->GetGoal()), tileSet->GetGoal());
    const auto timeLeft = tileSet->GetTimeLeft();
    SetDaysLeft(timeLeft ? static_cast<int>(std::chrono::floor<std::chrono::days>(*timeLeft).count()) : unlimited);
}

CommandLibrary::CommandDelegate BaseTileSetItem::ProgressTo(int value) {
    return progressBar->AnimateProgress(std::min(value, progressBar->maxValue));   // the player may have more stones than needed
}

// Shows how long the player can still collect a seasonal tile set. A negative number hides the text.
void BaseTileSetItem::SetDaysLeft(int days) {
    timeLeftSceneObject->SetActive(days >= 0);
    timeLeftText->SetText(days > 1    ? Translate("tileSetEvent_EndsIn", days)
                          : days == 1 ? Translate("tileSetEvent_EndsTomorrow")
                                      : Translate("tileSetEvent_EndsSoon"));
}

}  // namespace Corvex::Zuzivaz
