#pragma once

#include "engine/text/Text.h"
#include "game/backend/records/Profiles.h"
#include "game/content/PlayerImage.h"

namespace Corvex::Zuzivaz {

// A player in a ranking, with their rank, name, picture and score.
class LeaderboardRankEntry : public Engine::Component {
public:
    // upperEntry is the entry above this one, or null for the first. If both scores are equal, both entries show the same rank.
    void UpdateWithData(const RankingUserProfile& newEntry, const LeaderboardRankEntry* upperEntry);
    virtual void SetProfile(const RankingUserProfile& newEntry);
    const RankingUserProfile& GetEntry() const { return entry; }

    void OnEntryClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Text> profileName, rankText, scoreText;
    Engine::Handle<UI::PlayerImage> playerImage;
    RankingUserProfile entry;
};

}  // namespace Corvex::Zuzivaz
