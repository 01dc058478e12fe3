#pragma once

#include <map>
#include <set>
#include <vector>

#include "game/backend/AWSCognitoLambda.h"
#include "game/menu/ranking/RankingAnswer.h"
#include "game/menu/ranking/RankingTabs.h"
#include "game/menu/ranking/RankingUserItem.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The players who have come furthest, worldwide or in the player's country.
class TopPlayersTab : public RankingTab {
public:
    RankingTabType GetType() const override { return RankingTabType::TopPlayers; }
    void Show() override;
    void Hide() override;
    void Refresh() override { GetAndRebuildRanking(); }
    void OnOpen() override;

    void ChangeZone(RankingZones zone);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using Answer = RankingAnswer<FacebookUserProfile>;

    struct RankingToggle {
        RankingZones zone = RankingZones::Global;
        Engine::Handle<Engine::Toggle> toggle;
        Engine::Handle<UI::ScrollView> scrollView;

        void Describe(Engine::Fields& fields) { LIST_FIELDS(fields, zone, toggle, scrollView); }
    };

    const RankingToggle& GetToggleOf(RankingZones zone) const;
    void GetAndRebuildRanking();
    void ShowOldRanking();
    void RebuildRankedView(Answer ranking, RankingZones zone);

    Engine::Handle<RankingUserItem> rankingUserItemTemplate;
    std::vector<RankingToggle> toggles;
    Engine::Handle<Engine::Text> localRankingText;

    std::map<RankingZones, UI::ScrollView::Rows<RankingUserItem>> currentRankedPlayerItems;
    RankingZones rankingZone = RankingZones::Global;
    bool isShown = false;
    std::set<RankingZones> awaitedZones;   // zones that were requested but not answered yet
};

}  // namespace Corvex::Zuzivaz
