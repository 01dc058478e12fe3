#include "game/accounts/settings/VersionInfo.h"

#include "engine/core/Enum.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/BuildInfo.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

REGISTER_COMPONENT(VersionInfo)

namespace {

// Returns the publisher's ID for this device, which the support team needs.
std::string GetDeviceId() { return Vantor::OrbixSdk::OrbixService::GetService().GetOrbix(); }
std::string GetFacebookId() { return DataFramework::Get<FBHandler>()->GetUserId(); }

// Returns a text with the game's version, the first letter of the deployment, such as "p" for production, and the build.
std::string DescribeBuild() {
    std::string stage = Engine::ToName(CredentialsObject::GetData().GetDeployment()).substr(0, 1);
    stage[0] = static_cast<char>(std::tolower(stage[0]));
    const std::string build = BuildInfo::HasCloudBuildInfo() ? BuildInfo::GetCloudBuildInfo() : "local";
    return Translate("pu_settings_version", Engine::Platform::GetAppVersion(), stage, build);
}

}  // namespace

void VersionInfo::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, versionText, idText, fbIdText, copyButton, titleVersion); }

void VersionInfo::OnCreate() {
    if (copyButton) copyButton->clicked.Add(this, &VersionInfo::CopyIdsToClipboard);
}

void VersionInfo::OnStart() {
    DataFramework::Get<FBHandler>()->loggedInChanged.Add(this, &VersionInfo::OnLoginChanged);
    Show();
}

// Shows the game's version and the IDs that the support team needs. The title screen has one line for all of them. The settings
// only show the first part of the device's ID.
void VersionInfo::Show() {
    const std::string deviceId = GetDeviceId();
    if (titleVersion) {   // on the title screen
        versionText->SetPlainText(DescribeBuild() + "    " + Translate("pu_settings_ID", deviceId));
        return;
    }
    versionText->SetPlainText(DescribeBuild());
    const std::string firstPart = deviceId.substr(0, deviceId.find('-'));
    idText->SetPlainText(Translate("pu_settings_ID", firstPart));
    fbIdText->SetPlainText(GetFacebookId().empty() ? "" : "FB ID: " + GetFacebookId());
}

// Copies the player's IDs, so that they can send them to the support team. Development builds add IDs for developers.
void VersionInfo::CopyIdsToClipboard() {
    std::string text = "ORBIX: " + GetDeviceId();   // the publisher's name for the device's ID
    const auto add = [&text](const char* name, const std::string& value) {
        if (!value.empty()) text += fmt::format("\n{}: {}", name, value);
    };
    add("Fb Id", GetFacebookId());
    if (Engine::Platform::IsDevelopmentBuild()) {
        add("Linked Cognito Id", GetConfiguration().myLinkedCognitoId);
        add("Cognito/Player Id", DataFramework::Get<PlayerIdHelper>()->GetPlayerId());
        add("Firebase Token", DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->fullToken);
    }
    Engine::Platform::SetClipboard(text);
    Popup::PopupManager::GetInstance().ShowToast(Translate("pu_settings_copied"));
}

}  // namespace Corvex
