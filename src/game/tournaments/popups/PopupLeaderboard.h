#pragma once

#include <map>

#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/views/LeaderboardProfileContainer.h"
#include "game/tournaments/views/TournamentStatusBox.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Shows the player's status in a tournament, and the ranking of their division. After the end of the tournament, the player taps a
// button to reveal the result. The popup requests the ranking when it opens, and updates itself when the tournament changes.
class PopupLeaderboard : public PopupBase {
public:
    static bool IsActive() { return isActive; }

    void ClosePopup() override;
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
    static TournamentHandler& GetTournament();   // see LeaderboardBehaviour::GetSuitableTournament()
    static TournamentHandler& GetRankedTournament();   // the same while it is running; after that, the one that has ended
    void OnLeaderboardStateChanged(TournamentHandler& tournament);
    void OnResultButtonPressed();

    void RequestRanking();
    void UpdateLeaderboard();
    void UpdateMe(TournamentHandler& tournament);
    void ShowLeagueOfRanking(TournamentHandler& tournament);
    void UpdateRanks(TournamentHandler& tournament);
    void SendMissingScore(TournamentHandler& tournament);   // sends the player's latest score if the ranking doesn't contain it
    void UpdateTimes(const TournamentHandler& tournament);

    static inline bool isActive = false;

    Engine::Handle<LeagueBadge> ownBadge;
    Engine::Handle<LeaderboardProfileContainer> rankEntryTemplate;
    Engine::Handle<UI::ScrollView> rankingEntries;
    Engine::Handle<Engine::SceneObject> rankObject, noRankObject;
    Engine::Handle<Engine::Button> resultButton;
    Engine::Handle<Engine::Text> noRankText, headerText, leagueHeaderText;
    Engine::Handle<TournamentStatusBox> statusBox;
    UI::ScrollView::Rows<LeaderboardProfileContainer> currentRankEntryItems;
    bool resultButtonPressed = false;
    bool hasTriedToSendScore = false;
};

}  // namespace Corvex::Zuzivaz
