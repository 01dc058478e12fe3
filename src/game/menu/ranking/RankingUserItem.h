#pragma once

#include <vector>

#include "game/popups/profile/ClubBadge.h"
#include "game/popups/profile/UserItem.h"
#include "game/widgets/text/TextColorOverrider.h"

namespace Corvex::Zuzivaz {

// A player in the ranking, with their level and their club.
class RankingUserItem : public RankedUserItem<FacebookUserProfile> {
public:
    void SetFacebookUserProfile(const FacebookUserProfile& profile, int newRankIndex);   // `newRankIndex` starts at 0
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
    float heightAboveClub = 0;   // how far the name is raised if there is a club below it
};

// A Facebook friend. Friends are ranked by the number of their stars.
class FacebookFriendItem : public RankingUserItem {
public:
    void UpdateName(const FacebookUserProfile& profile);   // unlike SetFacebookUserProfile(), doesn't request the photo again
    bool RefreshUserProfile() override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> starsText;
};

}  // namespace Corvex::Zuzivaz
