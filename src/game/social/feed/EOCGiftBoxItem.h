#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/social/feed/FetchableItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// A gift box that a member has bought for the whole club.
class EOCGiftBoxItem : public FetchableItemOf<Clubs::ClubGiftBox> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void Show(Clubs::ClubGiftBox& giftBox) override;

private:
    static constexpr float receivedHeight = 500, givenHeight = 425;

    Engine::Routine ClaimGift();
    void ShowClaimed(bool isClaimed);

    Engine::Handle<UI::YieldButton> claimButton;
    Engine::Handle<Engine::SceneObject> claimedText;
    std::vector<Engine::Handle<Engine::SceneObject>> giftBoxes;   // one for each spriteId
    Engine::Handle<Engine::Text> bodyText;
    Engine::Handle<UI::PlayerImage> playerImage;
};

}  // namespace Corvex::Zuzivaz
