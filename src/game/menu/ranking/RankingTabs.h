#pragma once

#include "game/widgets/tabs/TabToggle.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

enum class RankingTabType { TopPlayers, TopClubs, Friends };

class RankingTab : public UI::Tab<RankingTabType> {
public:
    virtual void Refresh() { Show(); }   // keeps what he has chosen there
};
class RankingTabToggle : public UI::TabToggle<RankingTabType> {};

// Where there are no clubs, only friends are compared.
class RankingTabsGroup : public UI::TabsGroup<RankingTabType, RankingTab> {
public:
    void ShowDefaultTab() override;
    void Refresh() {
        if (currentTab) currentTab->Refresh();
    }
};

}  // namespace Corvex::Zuzivaz
