#include "game/popups/messages/PopupMaintenance.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {


REGISTER_COMPONENT(PopupMaintenance)

void PopupMaintenance::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, headerText, messageText);
}

void PopupMaintenance::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(headerText, messageText);
}

void PopupMaintenance::UpdatePopup(const PopupData&) {
    headerText->SetText(Translate("pu_maintenance_header"));
    messageText->SetText(Translate("pu_maintenance_message"));
}

}  // namespace Corvex::Zuzivaz
