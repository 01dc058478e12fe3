#include "game/popups/messages/PopupMaintenance.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupMaintenance)

void PopupMaintenance::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, messageText);
}

// The popup closes by itself when the backend says that the maintenance is over.
void PopupMaintenance::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(headerText, messageText);
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->versionCheckFinished.Add(*this, [this, loader] {
        if (loader->GetStatus() != GameConfigLoader::VersionStatus::Maintenance) Close();
    });
}

// Asks the backend every 30 seconds whether the maintenance is over. TryToGetConfiguration() does nothing while a request
// is already in progress.
void PopupMaintenance::OnUpdate() {
    if (!Engine::Platform::IsNetworkReachable()) return Close();   // the player can go on offline
    constexpr double secondsBetweenChecks = 30;
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (loader->GetSecondsSinceLastUpdate() > secondsBetweenChecks) loader->TryToGetConfiguration();
}

void PopupMaintenance::UpdatePopup(const PopupData&) {
    headerText->SetText(Translate("pu_maintenance_header"));
    messageText->SetText(Translate("pu_maintenance_message"));
}

}  // namespace Corvex::Zuzivaz
