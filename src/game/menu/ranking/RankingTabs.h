#pragma once

#include "game/widgets/tabs/TabToggle.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

enum class RankingTabType { TopPlayers, TopClubs, Friends };

class RankingTab : public UI::Tab<RankingTabType> {
public:
    virtual void Refresh() { Show(); }   // updates the tab, but keeps the player's selection

protected:
    // Shows only this notice in place of the ranking, or none if it is null.
    void ShowNotice(const Engine::Handle<Engine::SceneObject>& notice) const {
        for (const auto& each : {loadingIndicator, noItemsFoundGO, noAnswerGO}) each->SetActive(each == notice);
    }

    Engine::Handle<Engine::SceneObject> loadingIndicator, noItemsFoundGO, noAnswerGO;   // the last two are null in FriendsTab
};
class RankingTabToggle : public UI::TabToggle<RankingTabType> {};

// The tabs of the ranking page. If the configuration disables clubs, only the friends tab is shown.
class RankingTabsGroup : public UI::TabsGroup<RankingTabType, RankingTab> {
public:
    void ShowDefaultTab() override;
    void Refresh() {
        if (currentTab) currentTab->Refresh();
    }
};

}  // namespace Corvex::Zuzivaz
