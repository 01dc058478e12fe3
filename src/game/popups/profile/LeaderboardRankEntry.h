#pragma once

#include "engine/text/Text.h"
#include "game/backend/records/Profiles.h"
#include "game/content/PlayerImage.h"

namespace Corvex::Zuzivaz {

// A player with his score, in a short ranking.
class LeaderboardRankEntry : public Engine::Component {
public:
    void UpdateWithData(const RankingUserProfile& newEntry, const LeaderboardRankEntry* upperEntry);   // equal scores share a rank
    virtual void SetProfile(const RankingUserProfile& newEntry);
    const RankingUserProfile& GetEntry() const { return entry; }

    virtual void OnEntryClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Text> profileName, rankText, scoreText;
    Engine::Handle<UI::PlayerImage> playerImage;
    RankingUserProfile entry;
};

}  // namespace Corvex::Zuzivaz
