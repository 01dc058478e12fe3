#include "game/popups/messages/PopupExperimentReload.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/ILevelMap.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupExperimentReload)

void PopupExperimentReload::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, descriptionText, okButton);
}

void PopupExperimentReload::OnCreate() {
    PopupBase::OnCreate();
    okButton->clicked.Add(this, &PopupExperimentReload::OnOkPressed);
}

void PopupExperimentReload::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupExperimentReloadData>(newData);
    descriptionText->SetText(Translate("popup_experiment_reload_desc"));
}

void PopupExperimentReload::OnOkPressed() {
    if (data && data->levelMapBehaviour) data->levelMapBehaviour->ReloadCity();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
