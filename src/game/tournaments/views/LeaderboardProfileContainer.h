#pragma once

#include <vector>

#include "game/popups/profile/UserItem.h"
#include "game/tournaments/views/LeagueBadge.h"

namespace Corvex {
class TournamentHandler;
}

namespace Corvex::Zuzivaz {

// A player in the ranking of a tournament, with the reward that waits for his rank and the league to which it leads.
class LeaderboardProfileContainer : public RankedUserItem<RankingUserProfile> {
public:
    // Equal scores share the rank of the upper row.
    void SetRankingEntry(const RankingUserProfile& entry, const LeaderboardProfileContainer* upperEntry);
    int GetRankNumber() const { return rankNumber; }   // from 1; -1: none

    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override { ShowFacebookProfile(userProfile); }

    void Describe(Engine::Fields& fields) override;

private:
    TournamentHandler& GetHandler() const;
    void SetRankNumber(int number);

    Engine::Handle<LeagueBadge> badge;
    std::vector<Engine::SpriteRef> gifts;             // of the rewards, the best first
    Engine::Handle<Engine::Image> giftImage;
    Engine::Handle<Engine::SceneObject> blueStarIconGO, firstWinsIconGO;
    std::string ownTmpMat;                            // lettering of the player's own row
    int rankNumber = -1;
};

}  // namespace Corvex::Zuzivaz
