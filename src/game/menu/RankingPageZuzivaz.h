#pragma once

#include "game/menu/UIPageBase.h"
#include "game/menu/ranking/RankingTabs.h"

namespace Corvex {

// The page with the rankings of players, clubs and friends. It shows an error until the backend was reached for the first
// time.
class RankingPageZuzivaz : public UIPageBase {
public:
    void RefreshView();

    void OnScreenScrolledIn() override;
    void OnScreenScrolledOut() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnConfigurationEnded();
    void OnConfigurationLoaded();
    void ShowRankingPage();
    void ShowErrorPage(const std::string& header, const std::string& message);

    Engine::Handle<Zuzivaz::RankingTabsGroup> tabsGroup;
    Engine::Handle<Engine::CanvasGroup> rankingPageCG, errorPageCG;
    Engine::Handle<Engine::Text> errorPageHeaderText, errorPageMessageText;
    bool isInView = false;
};

}  // namespace Corvex
