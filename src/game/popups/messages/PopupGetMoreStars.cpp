#include "game/popups/messages/PopupGetMoreStars.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupGetMoreStars)

void PopupGetMoreStars::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, landmarkImage, amountText, descriptionText, findButton);
}

void PopupGetMoreStars::OnCreate() {
    PopupBase::OnCreate();
    findButton->clicked.Add(this, &PopupGetMoreStars::OnFindButtonPressed);
}

// Tells the player how many stars they still need for a landmark. Some landmarks have no name.
void PopupGetMoreStars::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<GetMoreStarsPUData>(newData);
    if (!data) return;
    landmarkImage->SetSprite(data->landmark);
    amountText->SetText(data->collectedAmountString);
    descriptionText->SetText(data->landmarkName.empty() ? Translate("pu_stars_text")
                                                        : Translate("lm_unlock", data->landmarkName));
}

void PopupGetMoreStars::OnFindButtonPressed() {
    queriedStars();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
