#pragma once

#include <vector>

#include "game/popups/profile/ClubBadge.h"
#include "game/popups/profile/UserItem.h"
#include "game/widgets/text/TextColorOverrider.h"

namespace Corvex::Zuzivaz {

// A player in the ranking of all: his level, how far he is behind the last city, and his club.
class RankingUserItem : public RankedUserItem<FacebookUserProfile> {
public:
    void SetFacebookUserProfile(const FacebookUserProfile& profile, int newRankIndex);   // from 0
    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override { ShowFacebookProfile(userProfile); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> clubName, eocLevelText;
    Engine::Handle<Engine::SceneObject> eocLevelGO;
    std::vector<Engine::Handle<TextColorOverrider>> textColorOverriders;
    float heightAboveClub = 0;   // of the name, which stands in the middle without a club
};

// A friend, by the name that he has at Facebook, with the stars that friends are ranked by.
class FacebookFriendItem : public RankingUserItem {
public:
    bool RefreshUserProfile() override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> starsText;
};

}  // namespace Corvex::Zuzivaz
