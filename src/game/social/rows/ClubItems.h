#pragma once

#include <memory>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/popups/profile/RankBadge.h"
#include "game/widgets/buttons/YieldButton.h"
#include "game/widgets/text/TextColorOverrider.h"

namespace Corvex::Zuzivaz {

using SharedClub = std::shared_ptr<const Clubs::BasicClubProfile>;

// A header with a club's badge and name, and optionally more.
class ClubInfoItem : public Engine::Component {
public:
    struct Options {
        bool hasInfoButton = false, hasScore = false, hasLeague = false;
    };
    void SetClubProfile(SharedClub newClub, Options options);
    void SetClubProfile(SharedClub newClub) { SetClubProfile(std::move(newClub), Options()); }

    void Describe(Engine::Fields& fields) override;

private:
    void OnInfoButtonTriggered();

    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> nameText, scoreText, leagueText;
    Engine::Handle<Engine::Button> infoButton;
    Engine::Event<>::Token infoListener = 0;
    SharedClub clubProfile;
};

// A club in a ranking.
class ClubItem : public Engine::Component {
public:
    void SetClubProfile(SharedClub newClub, int rankIndex);
    void SetClubProfile(const Clubs::BasicClubProfile& newClub, int rankIndex) {
        SetClubProfile(std::make_shared<Clubs::BasicClubProfile>(newClub), rankIndex);
    }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<RankBadge> rankBadge;
    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> nameText, scoreText, membersText;
    Engine::Handle<Engine::Button> infoButton;
    Engine::Handle<Engine::SceneObject> backgroundGO;   // only visible for the player's own club
    std::vector<Engine::Handle<TextColorOverrider>> textColorOverriders;
    SharedClub clubProfile;
};

// A club that the player can join.
class JoinClubItem : public Engine::Component {
public:
    void SetClubProfile(const Clubs::BasicClubProfile& newClub);
    const Clubs::BasicClubProfile& GetClubProfile() const { return *clubProfile; }
    void SetCanJoinClub(bool canJoin);
    bool IsJoining() const { return joinButton->IsYielding(); }   // the player has tapped the button, and waits

    Engine::Event<> joinPressed;
    Engine::Event<bool> joinProcessEnded;   // the argument tells whether the player has joined

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Routine OnJoinButtonPressed();
    void RefreshButtons();

    Engine::Handle<ClubBadge> clubBadge;
    Engine::Handle<Engine::Text> nameText, membersText, donationsText, requiredLevelText, joinButtonText;
    Engine::Handle<UI::YieldButton> joinButton;
    Engine::Handle<Engine::Button> infoButton;
    SharedClub clubProfile;
    bool canJoinClub = true;
};

}  // namespace Corvex::Zuzivaz
