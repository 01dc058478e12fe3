#pragma once

#include <vector>

#include "game/tournaments/eoc/EOCRows.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Who is farthest behind the last city this week: the first three on a podium, and everybody in a list.
class PopupEOCRanking : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnTournamentStateChanged(TournamentHandler& tournament);
    void OnAnswer();
    void Clear();
    void UpdateRanks();
    void UpdateTime();

    Engine::Handle<UI::ScrollView> rankingScrollView;
    Engine::Handle<EOCRankingUserItem> rowTemplate;
    Engine::Handle<Engine::SceneObject> noInternetGO, emptyRankingTextGO, loadingSpinnerGO, loadingRewardsGO;
    Engine::Handle<Engine::Button> hallOfFameButton, infoButton;
    Engine::Handle<Engine::Text> timeLeftText;
    std::vector<Engine::Handle<PodiumRankingUser>> podiumPlayers;   // the first one first
    UI::ScrollView::Rows<EOCRankingUserItem> leagueMemberItems;
};

// How the week works, and what each rank earns.
class PopupEOCInfo : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.85f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<EOCRankInfo> rowTemplate;
    Engine::Handle<Engine::Transform> rankInfoParent;
    std::vector<Engine::Handle<EOCRankInfo>> rankInfos;
};

}  // namespace Corvex::Zuzivaz
