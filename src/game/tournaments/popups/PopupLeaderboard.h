#pragma once

#include <map>

#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/views/LeaderboardProfileContainer.h"
#include "game/tournaments/views/TournamentStatusBox.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The tournament that one looks at now: how the player stands, and the ranking of his division. When it is over, he reveals
// the result himself. It follows each change of the tournament, and asks for the ranking when it opens.
class PopupLeaderboard : public PopupBase {
public:
    static bool IsActive() { return isActive; }

    void ClosePU() override;
    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 10; }
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Tournament; }
    void SetSorting(int order) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    static TournamentHandler& GetTournament();   // the suitable one
    void OnLeaderboardStateChanged(TournamentHandler& tournament);
    void OnResultButtonPressed();

    void Ask();                                  // for the ranking
    void UpdateLeaderboard(bool keepRanks);
    void UpdateMe(TournamentHandler& tournament);
    void UpdateRanks(TournamentHandler& tournament);
    void CatchUp(TournamentHandler& tournament);   // the ranking with what the player has won meanwhile
    void UpdateTimes(const TournamentHandler& tournament);

    static inline bool isActive = false;

    Engine::Handle<LeagueBadge> ownBadge;
    Engine::Handle<LeaderboardProfileContainer> rankEntryTemplate;
    Engine::Handle<UI::ScrollView> rankingEntries;
    Engine::Handle<Engine::SceneObject> rankObject, noRankObject;
    Engine::Handle<Engine::Button> resultButton;
    Engine::Handle<Engine::Text> headerText, leagueHeaderText;
    Engine::Handle<TournamentStatusBox> statusBox;
    UI::ScrollView::Rows<LeaderboardProfileContainer> currentRankEntryItems;
    bool resultButtonPressed = false;
    bool hasCaughtUp = false;                    // once for each opening
};

}  // namespace Corvex::Zuzivaz
