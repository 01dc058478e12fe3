#include "game/menu/RankingPageZuzivaz.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(RankingPageZuzivaz)

namespace {

void SetPanelShown(Engine::CanvasGroup& panel, bool isShown) {
    panel.alpha = isShown ? 1 : 0;
    panel.isInteractable = panel.blocksRaycasts = isShown;
}

}  // namespace

void RankingPageZuzivaz::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    LIST_FIELDS(fields, tabsGroup, rankingPageCG, errorPageCG, errorPageHeaderText, errorPageMessageText);
}

void RankingPageZuzivaz::OnCreate() {
    UIPageBase::OnCreate();
    ASSERT_PRESENT(tabsGroup, rankingPageCG, errorPageCG, errorPageHeaderText, errorPageMessageText);
    const auto loader = DataFramework::Get<GameConfigLoader>();
    loader->getConfigurationEnded.Add(this, &RankingPageZuzivaz::OnConfigurationEnded);
    loader->serverConfigurationsLoaded.Add(this, &RankingPageZuzivaz::OnConfigurationLoaded);
}

void RankingPageZuzivaz::OnScreenScrolledIn() {
    isInView = true;
    // Opens a tab. Don't refresh the tab again here: without a network, each of its requests shows an error message.
    RefreshView();
}

void RankingPageZuzivaz::OnScreenScrolledOut() {
    isInView = false;
    tabsGroup->Hide();
}

// The page may show an error because there was no configuration yet. Then it now shows the rankings, or the new error.
void RankingPageZuzivaz::OnConfigurationEnded() {
    if (isInView && rankingPageCG->alpha == 0) RefreshView();
}

// The player may come back after days. Then the ranking is updated, but the tab and its settings stay the same. Don't do this after
// failures: while the server is away, there is one every 10 seconds, and the ranking would show an error message each time.
void RankingPageZuzivaz::OnConfigurationLoaded() {
    if (isInView && rankingPageCG->alpha > 0) tabsGroup->Refresh();
}

// Shows the rankings, or an error if the backend hasn't been reached since the start of the game.
void RankingPageZuzivaz::RefreshView() {
    const auto loader = DataFramework::Get<GameConfigLoader>();
    if (loader->GetServerConfigurationsReceived()) return ShowRankingPage();
    ShowErrorPage(Translate("pu_error_header"), loader->GetServerConfigurationErrorCode().Localize(/*useLongDescription=*/true));
}

void RankingPageZuzivaz::ShowRankingPage() {
    SetPanelShown(*rankingPageCG, true);
    SetPanelShown(*errorPageCG, false);
    tabsGroup->OnOpen();
}

void RankingPageZuzivaz::ShowErrorPage(const std::string& header, const std::string& message) {
    SetPanelShown(*rankingPageCG, false);
    SetPanelShown(*errorPageCG, true);
    errorPageHeaderText->SetText(header);
    errorPageMessageText->SetText(message);
}

}  // namespace Corvex
