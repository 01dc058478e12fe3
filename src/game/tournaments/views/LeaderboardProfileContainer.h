#pragma once

#include <vector>

#include "game/popups/profile/UserItem.h"
#include "game/tournaments/views/LeagueBadge.h"

namespace Corvex {
class TournamentHandler;
}

namespace Corvex::Zuzivaz {

// A player in the ranking of a tournament, with the reward for their rank and the league that they will reach.
class LeaderboardProfileContainer : public RankedUserItem<RankingUserProfile> {
public:
    // upperEntry is the entry above this one, or null. Players with equal scores get the same reward.
    void SetRankingEntry(const RankingUserProfile& entry, const LeaderboardProfileContainer* upperEntry);
    int GetRankNumber() const { return rankNumber; }   // decides the reward; starts at 1; -1 if there is no rank

    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override { ShowFacebookProfile(userProfile); }

    void Describe(Engine::Fields& fields) override;

private:
    TournamentHandler& GetHandler() const;
    void SetRankNumber(int number);

    Engine::Handle<LeagueBadge> badge;
    std::vector<Engine::SpriteRef> gifts;             // pictures of the rewards, best first
    Engine::Handle<Engine::Image> giftImage;
    Engine::Handle<Engine::SceneObject> blueStarIconGO, firstWinsIconGO;
    std::string ownRowFont;                           // font for the player's own row
    int rankNumber = -1;
};

}  // namespace Corvex::Zuzivaz
