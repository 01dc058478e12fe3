#include "game/popups/messages/PopupGetMoreStars.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupGetMoreStars)

void PopupGetMoreStars::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, landmarkImage, amountText, descriptionText, findButton);
}

void PopupGetMoreStars::OnCreate() {
    PopupBase::OnCreate();
    findButton->clicked.Add(this, &PopupGetMoreStars::OnFindButtonPressed);
}

// Players get a landmark of a city when they have collected enough stars. This popup tells players with too few stars how many they
// have, and how many the landmark needs. Some landmarks have no name.
void PopupGetMoreStars::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<GetMoreStarsPUData>(newData);
    if (!data) return;
    landmarkImage->SetSprite(data->landmark);
    amountText->SetText(data->collectedAmountString);   // for example "12/20"
    descriptionText->SetText(data->landmarkName.empty() ? Translate("pu_stars_text")
                                                        : Translate("lm_unlock", data->landmarkName));
}

void PopupGetMoreStars::OnFindButtonPressed() {
    queriedStars();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
