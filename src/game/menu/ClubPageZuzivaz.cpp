#include "game/menu/ClubPageZuzivaz.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using Zuzivaz::ClubPage;

REGISTER_COMPONENT(ClubPageZuzivaz)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

}  // namespace

void ClubPageZuzivaz::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    LIST_FIELDS(fields, clubPage, clubPageCG, joinPageCG, errorPageCG, joinPageButton, joinPageMinLevelText, errorPageHeaderText,
                errorPageMessageText, joinPageRegularBoniGO, joinPageFallSpecialBoniGO);
}

// The page changes whenever clubs become available or the player joins one.
void ClubPageZuzivaz::OnCreate() {
    UIPageBase::OnCreate();
    DataFramework::Get<AWSCognitoLambda>()->maintenanceChange.Add(this, &ClubPageZuzivaz::RefreshView);
    GetClubs().clubInfoUpdated.Add(this, &ClubPageZuzivaz::OnClubInfoUpdated);
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &ClubPageZuzivaz::OnConfigurationEnded);
    // Listen here and not in OnScreenScrolledIn(), because players already see the page while it slides in.
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { ShowJoinButtonOrMinLevel(); });
    joinPageButton->clicked.Add(this, &ClubPageZuzivaz::OnGoToClubsButtonClicked);
}

void ClubPageZuzivaz::OnStart() {
    UIPageBase::OnStart();
    RefreshView();
}

void ClubPageZuzivaz::OnScreenScrolledIn() {
    isInView = true;
    RefreshView();
}

void ClubPageZuzivaz::OnScreenScrolledOut() {
    isInView = false;
    RefreshView();
    if (GetClubs().IsInClub()) clubPage->Close();
}

// If the page invites the player to join a club, but the player is now a member of one, the page shows that club.
void ClubPageZuzivaz::OnClubInfoUpdated() {
    const bool isInvited = joinPageCG->alpha > 0;
    if (isInvited && GetClubs().IsInClub()) ShowClub();
}

// Updates the page, because clubs may be available now. If the page already shows clubs, it stays as it is.
void ClubPageZuzivaz::OnConfigurationEnded() {
    if (clubPageCG->alpha == 0) RefreshView();
}

void ClubPageZuzivaz::OnGoToClubsButtonClicked() { ShowClub(); }

// Shows the player's club, or an invitation to join one. If clubs aren't available at the moment, tells the player why.
void ClubPageZuzivaz::RefreshView() {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (!GetConfiguration().ui.club.enabled) return ShowNotice(Translate("club_info"), Translate("comingSoon_club"));
    if (!loader->GetServerConfigurationsReceived()) {
        return ShowNotice(Translate("pu_error_header"),
                          loader->GetServerConfigurationErrorCode().Localize(/*useLongDescription=*/true));
    }
    GetClubs().RequestUpdate();   // if the response says that the maintenance is over, this function runs again
    if (DataFramework::Get<AWSCognitoLambda>()->GetClubsMaintenance()) {
        const std::string end = ClubPage::GetMaintenanceEnd();
        return ShowNotice(Translate("club_info"), end.empty() ? Translate("clubs_maintenance_undefined")
                                                              : Translate("clubs_maintenance_until", end));
    }
    if (GetClubs().IsInClub()) {
        ShowClub();
    } else {
        ShowInvitation();
    }
}

void ClubPageZuzivaz::Show(const Engine::Handle<Engine::CanvasGroup>& panel) {
    for (const auto& each : {clubPageCG, joinPageCG, errorPageCG}) {
        each->alpha = each == panel ? 1 : 0;
        each->isInteractable = each->blocksRaycasts = each == panel;
    }
}

void ClubPageZuzivaz::ShowClub() {
    Show(clubPageCG);
    if (isInView) clubPage->Open();
}

// Called if the player isn't in a club. Invites them to join one, with a list of the advantages. There is a usual list, and a
// special one for autumn.
void ClubPageZuzivaz::ShowInvitation() {
    // The player can take part in several experiments, and each of them can set this value. With IsTrue(), the list for autumn is
    // shown if one experiment turns it on, even if another one turns it off.
    const auto autumnListValue = ValueOf(&ConfigurationDelta::clubs, &ConfigurationDelta::Clubs::fallSpecialActive);
    const bool showsAutumnList = FindConfigValue(autumnListValue, IsTrue()).value_or(false);
    joinPageRegularBoniGO->SetActive(!showsAutumnList);
    joinPageFallSpecialBoniGO->SetActive(showsAutumnList);
    ShowJoinButtonOrMinLevel();
    Show(joinPageCG);   // hides the other contents of the page
}

void ClubPageZuzivaz::ShowJoinButtonOrMinLevel() {
    joinPageButton->GetObject().SetActive(GetClubs().HasClubsAccess());
    joinPageMinLevelText->GetObject().SetActive(!GetClubs().HasClubsAccess());
    joinPageMinLevelText->SetText(Translate("clubs_minLevelUnlock", GetClubs().GetMinClubLevelNumber()));
}

void ClubPageZuzivaz::ShowNotice(const std::string& header, const std::string& message) {
    errorPageHeaderText->SetText(header);
    errorPageMessageText->SetText(message);
    Show(errorPageCG);
}

}  // namespace Corvex
