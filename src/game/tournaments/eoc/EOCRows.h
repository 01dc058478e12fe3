#pragma once

#include <vector>

#include "game/popups/profile/ClubBadge.h"
#include "game/popups/profile/UserItem.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/widgets/items/ImageGoodIcon.h"

namespace Corvex::Zuzivaz {

// Shows the badge and name of a player's club. Hidden if the player has no club.
class ClubLine : public Engine::Component {
public:
    void Set(const FacebookUserProfile& profile);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> clubName;
};

// The reward for a rank. Shows a chest if there are several goods, or the good itself if there is only one.
class EOCReward : public Engine::Component {
public:
    void SetReward(const EOCTournament::RankData* band);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> chestImage;
    Engine::Handle<ImageGoodIcon> goodIcon;
    std::vector<Engine::SpriteRef> chestSprites;   // best chest first
};

// One of the first three players, on the podium. A tap shows their profile, like a tap on their row in the ranking.
class PodiumRankingUser : public Engine::Component {
public:
    void Set(const RankingUserProfile& rankedMember);

    void Describe(Engine::Fields& fields) override;
    void OnCreate() override;

private:
    RankingUserProfile player;
    Engine::Handle<Engine::Button> seeProfileButton;
    Engine::Handle<UI::PlayerImage> image;
    Engine::Handle<Engine::Text> userName;
    Engine::Handle<ClubLine> club;
    Engine::Handle<RankBadge> rankBadge;
};

// A player in the ranking, with their club, score and reward.
class EOCRankingUserItem : public RankedUserItem<RankingUserProfile> {
public:
    void SetRankingEntry(const RankingUserProfile& profile);
    bool RefreshUserProfile() override;
    void OnInfoButtonTriggered() override { ShowFacebookProfile(userProfile); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<ClubLine> club;
    Engine::Handle<EOCReward> reward;
};

// A range of ranks with the same reward.
class EOCRankInfo : public Engine::Component {
public:
    void SetRankData(const EOCTournament::RankData& rankData);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<RankBadge> rankBadge;
    Engine::Handle<Engine::Text> rankRangeText;
    Engine::Handle<EOCReward> reward;
};

}  // namespace Corvex::Zuzivaz
