#pragma once

#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/social/feed/FetchableItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// The member who won most levels in the week, or who helped most.
class TopWeeklyUserItem : public Engine::Component {
public:
    void Init(Clubs::ClubWeeklyStats& weeklyStats);

    bool IsThere() const { return container->IsActiveSelf(); }   // or he has left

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

// Each Monday the club looks back. Whoever rewards the two gets a little gold himself.
class WeeklyStatsItem : public FetchableItemOf<Clubs::ClubWeeklyStats> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void Show(Clubs::ClubWeeklyStats& weeklyStats) override;

private:
    Engine::Routine OnRewardPlayerButton(Engine::Handle<TopWeeklyUserItem> rewardedUser);

    Engine::Handle<TopWeeklyUserItem> topPlayer, topDonator;
    float height = 0, firstRow = 0, rowHeight = 0;   // while both are there
};

}  // namespace Corvex::Zuzivaz
