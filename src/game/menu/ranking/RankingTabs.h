#pragma once

#include "game/widgets/tabs/TabToggle.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

enum class RankingTabType { TopPlayers, TopClubs, Friends };

class RankingTab : public UI::Tab<RankingTabType> {
public:
    virtual void Refresh() { Show(); }   // updates the tab, but keeps the player's selection
    virtual bool IsRetryDue() const { return false; }   // true if the last request has failed, and the tab has nothing to show
};
class RankingTabToggle : public UI::TabToggle<RankingTabType> {};

// The tabs of the ranking page. If the configuration disables clubs, only the friends tab is shown.
class RankingTabsGroup : public UI::TabsGroup<RankingTabType, RankingTab> {
public:
    void ShowDefaultTab() override;
    void Refresh() {
        if (currentTab) currentTab->Refresh();
    }
    bool IsRetryDue() const { return currentTab && currentTab->IsRetryDue(); }
};

}  // namespace Corvex::Zuzivaz
