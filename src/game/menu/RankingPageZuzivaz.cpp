#include "game/menu/RankingPageZuzivaz.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(RankingPageZuzivaz)

namespace {

void SetCG(Engine::CanvasGroup& panel, bool active) {
    panel.alpha = active ? 1 : 0;
    panel.isInteractable = panel.blocksRaycasts = active;
}

}  // namespace

void RankingPageZuzivaz::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, tabsGroup, rankingPageCG, errorPageCG, errorPageHeaderText, errorPageMessageText);
}

void RankingPageZuzivaz::OnCreate() {
    UIPageBase::OnCreate();
    ASSERT_PRESENT(tabsGroup, rankingPageCG, errorPageCG, errorPageHeaderText, errorPageMessageText);
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &RankingPageZuzivaz::OnConfigurationEnded);
}

void RankingPageZuzivaz::OnScreenScrolledIn() {
    isInView = true;
    RefreshView();   // which shows a tab: once, for without a network each time brings an error
}

void RankingPageZuzivaz::OnScreenScrolledOut() {
    isInView = false;
    tabsGroup->Hide();
}

// Who comes back after days to a ranking sees how it stands now, where he was.
void RankingPageZuzivaz::OnConfigurationEnded() {
    if (!isInView) return;
    if (rankingPageCG->alpha == 0) return RefreshView();
    if (DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession()) tabsGroup->Refresh();
}

void RankingPageZuzivaz::RefreshView() {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (loader->GetServerConfigurationsReceived()) return ShowRankingPage();
    ShowErrorPage(Translate("pu_error_header"), loader->GetServerConfigurationErrorCode().Localize(true));
}

void RankingPageZuzivaz::ShowRankingPage() {
    SetCG(*rankingPageCG, true);
    SetCG(*errorPageCG, false);
    tabsGroup->OnOpen();
}

void RankingPageZuzivaz::ShowErrorPage(const std::string& header, const std::string& message) {
    SetCG(*rankingPageCG, false);
    SetCG(*errorPageCG, true);
    errorPageHeaderText->SetText(header);
    errorPageMessageText->SetText(message);
}

}  // namespace Corvex
