#pragma once

#include <vector>

#include "game/tournaments/eoc/EOCRows.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The ranking of the weekly end-of-content tournament. The first three players also stand on a podium.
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
    void OnResponse();
    void Clear();
    void UpdateRanks();
    void UpdateTime();

    Engine::Handle<UI::ScrollView> rankingScrollView;
    Engine::Handle<EOCRankingUserItem> rowTemplate;
    Engine::Handle<Engine::SceneObject> noInternetGO, emptyRankingTextGO, loadingSpinnerGO, loadingRewardsGO;
    Engine::Handle<Engine::Button> hallOfFameButton, infoButton;
    Engine::Handle<Engine::Text> timeLeftText;
    std::vector<Engine::Handle<PodiumRankingUser>> podiumPlayers;   // in the order of their ranks
    UI::ScrollView::Rows<EOCRankingUserItem> leagueMemberItems;
};

// Explains the weekly tournament and the rewards for its ranks.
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
