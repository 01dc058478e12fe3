#include "game/play/popups/PopupAbortLevel.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/play/popups/LosingContentArea.h"
#include "game/play/popups/LostHeart.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupAbortLevel)

void PopupAbortLevel::Describe(Engine::Fields& fields) {
    PopupYesNo::Describe(fields);
    LIST_FIELDS(fields, losingContentArea, heart);
}

// Called when the player wants to leave a level before its end. Asks whether they are sure, and shows what they would lose.
void PopupAbortLevel::UpdatePopup(const PopupData& newData) {
    PopupYesNo::UpdatePopup(newData);
    const auto data = Expect<AbortLevelPUData>(newData);
    if (!data) return;
    losingContentArea->Prepare(*data, /*isLevelLost=*/false);
    heart->costsLife = data->costsLife;   // false if the player's lives were unlimited
}

}  // namespace Corvex::Zuzivaz
