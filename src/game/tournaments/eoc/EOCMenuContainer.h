#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardedButton.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex::Zuzivaz {

struct PopupEOCNewLeaderData;

// The button on the end-of-content map that opens the ranking of the week. It shows the player's rank and the remaining
// time. Points from won levels fly to this button. If the player takes or loses the lead, it opens a popup.
class EOCMenuContainer : public RewardedButton {
public:
    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::EOC; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void OnChanged(TournamentHandler& tournament);
    void UpdateShownInfo();
    void AnnounceLeadChange(int rank);
    CommandLibrary::CommandEnumerator AnnounceWhenFree(PopupEOCNewLeaderData data);
    void TryRefreshConfigOnce();

    Engine::SpriteRef iconWithRank, iconWithoutRank;
    Engine::Handle<Engine::Image> containerImage;
    Engine::Handle<Engine::Button> containerButton;
    Engine::Handle<Engine::Text> rankText, timeLeftText;
    bool shouldRefreshConfig = false;   // allows one request for the configuration after each OnEnable()
    Engine::RunningRoutine announcement;   // waits until the popup about a lead change can open
};

}  // namespace Corvex::Zuzivaz
