#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardedButton.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

struct PopupEOCNewLeaderData;

// The button behind the last city that leads to the week's ranking: the player's rank, and how long the week still lasts. When
// the lead goes from him to somebody else, or to him, it tells so once. What a level has earned for the ranking flies to it.
class EOCMenuContainer : public RewardedButton {
public:
    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::EOC; }
    int CountRewards(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void OnChanged(TournamentHandler& tournament);
    void UpdateShownInfo();
    void TellOfLead(int rank);
    CommandLibrary::CommandEnumerator TellWhenFree(PopupEOCNewLeaderData data);
    void TryRefreshConfigOnce();

    Engine::SpriteRef iconWithRank, iconWithoutRank;
    Engine::Handle<Engine::Image> containerImage;
    Engine::Handle<Engine::Button> containerButton;
    Engine::Handle<Engine::Text> rankText, timeLeftText;
    bool shouldRefreshConfig = false;   // once for each time it is shown
    Engine::RunningRoutine telling;     // of a lead that has changed; it ends with the map, and begins anew with it
};

}  // namespace Corvex::Zuzivaz
