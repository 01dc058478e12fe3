#include "game/social/ClubPage.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/social/ClubPopups.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Engine::Clock;
using Extension::DateTimeExtension;
using Extension::Int64Extension;
using Popup::PopupManager;

REGISTER_COMPONENT(ClubPage)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

// Tells the player that clubs are under maintenance, and until when, if that is known.
void ShowMaintenance() {
    const std::string end = ClubPage::GetMaintenanceEnd();
    ShowError(end.empty() ? Translate("undefinedMaintenance") : Translate("definedMaintenance", end));
}

// Tells the player why a request has failed.
void ShowReason(const ComposedErrorCode& failure) {
    const bool isMaintenance =
        failure.Is(ErrorCodes::clubsUnderMaintenance) || failure.Is(ErrorCodes::clubsUnderMaintenanceUntil);
    if (isMaintenance) return ShowMaintenance();
    PopupManager& popups = PopupManager::GetInstance();
    const bool isMessageOpen = static_cast<bool>(popups.GetPopup<PopupMessage>());
    if (!isMessageOpen) popups.ShowServerUnreachable(failure);   // in spite of its name, also for requests that were refused
}

}  // namespace

void ClubPage::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, tabsGroup); }

void ClubPage::OnCreate() {
    Assertions::Assert::IsNotNull(tabsGroup, "tabsGroup");
    GetClubs().clubInfoUpdated.Add(this, &ClubPage::OnClubInfoUpdated);
    GetClubs().joinDialogNeeded.Add(this, &ClubPage::ShowJoinDialog);
    GetClubs().joinRefused.Add(*this, &ClubPage::HandleClubsApiError);
}

// Members always have access, even if clubs now require a higher level.
bool ClubPage::CanUseClubs() {
    return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() &&
           (GetClubs().HasClubsAccess() || GetClubs().IsInClub());
}

// Called when the player opens the page for clubs. Members see the chat of their club. Other players see clubs that they can join.
void ClubPage::Open() {
    if (CanUseClubs()) {   // false for players below a certain level, for example
        // Doesn't select a tab yet. OnOpen() does that, after it has prepared all tabs.
        tabsGroup->ShowAvailableTabs(/*selectsDefaultTab=*/false);
        tabsGroup->OnOpen();
    }
    FetchUpdatedData();   // the page shows what the game knows about the club, until the server sends newer data
}

void ClubPage::Close() { tabsGroup->Hide(); }

// Requests the latest data of the player's club. OnClubInfoUpdated() shows it when it arrives. Without a club, there is nothing to
// request, and the tabs for players without a club are shown at once.
void ClubPage::FetchUpdatedData() {
    if (GetClubs().IsInClub()) {
        GetClubs().RequestUpdate();
    } else {
        tabsGroup->ShowAvailableTabs(/*selectsDefaultTab=*/false);
    }
}

void ClubPage::OnClubInfoUpdated() {
    const bool hasJoinedOrLeft = GetClubs().GetWasInClub() != GetClubs().IsInClub();
    tabsGroup->ShowAvailableTabs(/*selectsDefaultTab=*/hasJoinedOrLeft);
}

// --- Errors

// Returns until when clubs are under maintenance, for a message that gives the time in UTC. The text is empty if that is unknown or
// over.
std::string ClubPage::GetMaintenanceEnd() {
    const auto until = DataFramework::Get<AWSCognitoLambda>()->GetClubsMaintenanceUntil();
    if (!until || *until <= Clock::GetUnixMilliseconds()) return {};
    const Engine::UtcTime end = Int64Extension::ToDateTime(*until, /*asLocal=*/false);
    return "<u>" + Engine::Text::Escape(DateTimeExtension::ToCultureString(end)) + "</u>";
}

// Called when a request to the server that concerns clubs has failed, for example to send a message. Tells the player why.
void ClubPage::HandleClubsApiError(const ComposedErrorCode& failure) {
    // The server may have refused the request because the player isn't in the club any more. So get the latest data.
    const bool hasServerRefused = !failure.originJsonData.is_null();   // otherwise there was no answer
    if (hasServerRefused) GetClubs().RefreshNow();

    // It can take 15 seconds until a request fails. The player may have started a level meanwhile.
    PopupManager::GetInstance().ShowOutsideLevels([failure] { ShowReason(failure); });
}

// Called when the player wants to join a club, but needs a dialog first. If the club is closed, they can ask its leaders for
// admission. In all other cases, they can't join, and the dialog tells them why. The caller runs the command `dialog.show`, which
// opens the popup and ends when the player has closed it.
void ClubPage::ShowJoinDialog(ClubSettings::JoinDialog& dialog) {
    if (dialog.closedClub) {
        ClubJoinRequestPopupData data;
        data.clubProfile = dialog.closedClub;
        data.joinProcessEnded = dialog.onJoinProcessEnded;
        dialog.show = ShowClubPopupAndWait("PopupClubJoinRequest", data);
    } else {
        MessageData data;
        data.uniqueMessage = dialog.refusal;
        dialog.show = PopupManager::GetInstance().ShowPopupAndWait<PopupMessage>(data);
    }
}

}  // namespace Corvex::Zuzivaz
