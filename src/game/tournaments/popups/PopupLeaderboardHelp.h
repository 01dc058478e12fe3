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

// The rules of a tournament, and what its ranks earn. Without data it is the one that the player looks at.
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

    std::vector<Engine::Handle<Engine::SceneObject>> tournamentHelpObjects;   // by kind
    Engine::Handle<LeaderboardPriceEntry> priceTemplate;
    Engine::Handle<Engine::Transform> prices;
};

}  // namespace Corvex::Zuzivaz
