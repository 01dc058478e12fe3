#pragma once

#include "game/menu/UIPageBase.h"
#include "game/menu/ranking/RankingTabs.h"

namespace Corvex {

// The page of rankings: players, clubs and friends on a tab each, or a notice while the backend hasn't been reached.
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
    void ShowRankingPage();
    void ShowErrorPage(const std::string& header, const std::string& message);

    Engine::Handle<Zuzivaz::RankingTabsGroup> tabsGroup;
    Engine::Handle<Engine::CanvasGroup> rankingPageCG, errorPageCG;
    Engine::Handle<Engine::Text> errorPageHeaderText, errorPageMessageText;
    bool isInView = false;
};

}  // namespace Corvex
