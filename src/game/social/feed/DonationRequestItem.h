#pragma once

#include <map>

#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/social/feed/FetchableItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex {
class CloudFrontRequest;
}

namespace Corvex::Zuzivaz {

// A member's request for hearts. Players who help get a little gold.
class DonationRequestItem : public FetchableItemOf<Clubs::ClubDonationRequest> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void Show(Clubs::ClubDonationRequest& request) override;

private:
    using Request = std::shared_ptr<Clubs::ClubDonationRequest>;

    Engine::Routine OnHelpButtonPressed();
    static Engine::Routine WaitForEarlierAttempts(std::string requestId, bool& hasHelped);
    std::shared_ptr<const CloudFrontRequest> SendLife(const Request& request);
    void ShowProgress(const Clubs::ClubDonationRequest& request);
    static void AddMyContribution(const std::string& requestId);

    // The results of the calls to the server, by the ID of the donation request. A result is empty during the call. If the
    // feed is rebuilt meanwhile, and the player taps the button of the new item, the item waits for this result instead of
    // calling the server again.
    static inline std::map<std::string, std::shared_ptr<std::optional<bool>>> donationRequestsInHandling;

    Engine::SpriteRef donationRequestSprite, myDonationRequestSprite;
    Engine::Handle<Engine::Image> background, donationBar;
    Engine::Handle<Engine::RectTransform> textArea;
    Engine::Handle<Engine::Text> nameText, objectInfoText, donationText;
    Engine::Handle<UI::YieldButton> helpButton;
    Engine::Handle<UI::PlayerImage> playerImage;
};

}  // namespace Corvex::Zuzivaz
