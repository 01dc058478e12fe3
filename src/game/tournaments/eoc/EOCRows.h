#pragma once

#include <vector>

#include "game/popups/profile/ClubBadge.h"
#include "game/popups/profile/UserItem.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/widgets/items/ImageGoodIcon.h"

namespace Corvex::Zuzivaz {

// A player's club beside his name; nothing for who has none.
class ClubLine : public Engine::Component {
public:
    void Set(const FacebookUserProfile& profile);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> clubName;
};

// What a rank earns: a chest, or the thing itself if it is only one.
class EOCReward : public Engine::Component {
public:
    void SetReward(const EOCTournament::RankData* band);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> chestImage;
    Engine::Handle<ImageGoodIcon> goodIcon;
    std::vector<Engine::SpriteRef> chestSprites;   // the best first
};

// One of the first three.
class PodiumRankingUser : public Engine::Component {
public:
    void Set(const RankingUserProfile& rankedMember);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<UI::PlayerImage> image;
    Engine::Handle<Engine::Text> userName;
    Engine::Handle<ClubLine> club;
    Engine::Handle<RankBadge> rankBadge;
};

// A player in the ranking.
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

// Ranks that earn the same.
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
