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
    LIST_FIELDS(fields, tileSetIcon, progressBar, timeLeftSceneObject, timeLeftText, tileSetNameText);
}

// Shows a tile set's name and icon on this card. While the icon is being loaded, the card says "Loading" instead.
void BaseTileSetItem::LoadTileSetInformation(const ContentContainer::TileSet& tileSet) {
    const bool isAlreadyShown = isLoaded && tileSetId == tileSet.tileSetId;
    if (isAlreadyShown) return;
    tileSetId = tileSet.tileSetId;
    isLoaded = false;
    tileSetNameText->SetText(Translate("button_loading"));
    tileSetIcon->SetAlpha(0);
    const auto show = [self = Engine::Handle(this), tileSet](const Engine::SpriteRef& icon) {
        // By now, the card may be destroyed, or show another tile set.
        const bool isStillNeeded = self && self->tileSetId == tileSet.tileSetId;
        if (!isStillNeeded) return;
        self->isLoaded = true;
        self->tileSetNameText->SetText(tileSet.GetLocalizedName());
        self->tileSetIcon->SetSprite(icon);
        self->tileSetIcon->SetAlpha(1);
    };
    const RuntimeTileSetAddressable art(tileSet.tileSetName);
    const auto content = DataFramework::Get<AddressableManager>();
    // If the icon is already in memory, show it at once, so that "Loading" doesn't flash up.
    if (const auto loadedIcon = content->FindLoaded<Engine::Sprite>(art.GetTileSetIconSpriteAddress())) show(loadedIcon);
    art.GetIconAsync(show, /*errorCallback=*/{}, /*retryCount=*/3);   // also keeps the icon in memory
}

// Players collect stones, which are pieces of a tile set, until they have the whole set. Shows on this card how many they have, and
// how many days are left to collect the rest. `stonesToLeaveOut` is the number of stones that the player has just won.
// ProgressTo() adds them with an animation later.
void BaseTileSetItem::ShowProgress(int stonesToLeaveOut) {
    const auto* tileSet = GetConfiguration().GetTileSet(tileSetId);
    if (!tileSet) return;
    const int stones = GetPlayer().GetProgress().GetTileSet(tileSetId).GetCount() - stonesToLeaveOut;
    const int neededStones = tileSet->GetGoal();
    progressBar->UpdateProgress(std::clamp(stones, 0, neededStones), neededStones);
    const auto timeLeft = tileSet->GetTimeLeft();   // empty if the player can collect this tile set all year
    // The last levels of a season can be played until 3 a.m., and their gift can be opened even later. By then, `timeLeft` lasts
    // until the end of the next season, which is a year later.
    const bool isInSeason = tileSet->IsInsideDateRange();
    SetDaysLeft(timeLeft && isInSeason ? static_cast<int>(std::chrono::floor<std::chrono::days>(*timeLeft).count()) : unlimited);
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
