#pragma once

#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/social/feed/FetchableItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// The member who won the most levels last week, or who helped the most.
class TopWeeklyUserItem : public Engine::Component {
public:
    void Init(Clubs::ClubWeeklyStats& weeklyStats);

    bool IsThere() const { return container->IsActiveSelf(); }   // false if this member has left the club

    Clubs::ClubWeeklyStatsUserType GetUserType() const { return userType; }
    Clubs::ClubWeeklyStats::TopUser& GetUser(Clubs::ClubWeeklyStats& weeklyStats) const;
    UI::YieldButton& GetRewardTopUserButton() const { return *rewardTopUserButton; }

    void Describe(Engine::Fields& fields) override;

private:
    Clubs::ClubWeeklyStatsUserType userType = Clubs::ClubWeeklyStatsUserType::topPlayer;
    Engine::Handle<Engine::SceneObject> container;
    Engine::Handle<Engine::Text> topUserText;
    Engine::Handle<UI::YieldButton> rewardTopUserButton;
    Engine::Handle<UI::PlayerImage> playerImage;
};

// Shows the best members of the last week. Players who reward them also get a little gold.
class WeeklyStatsItem : public FetchableItemOf<Clubs::ClubWeeklyStats> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void Show(Clubs::ClubWeeklyStats& weeklyStats) override;

private:
    Engine::Routine OnRewardPlayerButton(Engine::Handle<TopWeeklyUserItem> rewardedUser);

    Engine::Handle<TopWeeklyUserItem> topPlayer, topDonator;
    // The item's height and the positions of its rows when it shows both members. If one of them has left the club, Show()
    // removes their row.
    float height = 0, firstRowY = 0, rowHeight = 0;
};

}  // namespace Corvex::Zuzivaz
