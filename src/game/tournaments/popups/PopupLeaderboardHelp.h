#pragma once

#include <optional>
#include <vector>

#include "game/popups/framework/PopupBase.h"
#include "game/words/TournamentTypes.h"

namespace Corvex::Zuzivaz {

class LeaderboardPriceEntry;

struct LeaderboardHelpPopupData : PopupDataBase {
    TournamentTypes type = TournamentTypes::UserBlueStar;
};

// Explains the rules of a tournament and the rewards for its ranks. Without data, it explains
// the tournament that PopupLeaderboard shows.
class PopupLeaderboardHelp : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.85f; }
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Tournament; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowRewards(TournamentTypes type);

    std::vector<Engine::Handle<Engine::SceneObject>> tournamentHelpObjects;   // one for each type of tournament
    Engine::Handle<LeaderboardPriceEntry> priceTemplate;
    Engine::Handle<Engine::Transform> prices;
};

}  // namespace Corvex::Zuzivaz
