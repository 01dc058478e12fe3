#pragma once

#include "game/widgets/tabs/TabToggle.h"
#include "game/widgets/tabs/TabsGroup.h"

namespace Corvex::Zuzivaz {

enum class RankingTabType { TopPlayers, TopClubs, Friends };

class RankingTab : public UI::Tab<RankingTabType> {};
class RankingTabToggle : public UI::TabToggle<RankingTabType> {};

// Where there are no clubs, only friends are compared.
class RankingTabsGroup : public UI::TabsGroup<RankingTabType, RankingTab> {
public:
    void ShowDefaultTab() override;
};

}  // namespace Corvex::Zuzivaz
