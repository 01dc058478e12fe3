#pragma once

#include <map>

#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/social/feed/FetchableItem.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// A member asks for hearts, and whoever gives him one gets a little gold.
class DonationRequestItem : public FetchableItemOf<Clubs::ClubDonationRequest> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void Show(Clubs::ClubDonationRequest& request) override;

private:
    using Request = std::shared_ptr<Clubs::ClubDonationRequest>;

    Engine::Routine OnHelpButtonPressed();
    void ShowProgress();
    static void RecordHelp(Clubs::ClubDonationRequest& request);

    // The feed may have been built anew while a help is under way: the next item of that request waits for it.
    static inline std::map<std::string, std::shared_ptr<std::optional<bool>>> donationRequestsInHandling;

    Engine::SpriteRef donationRequestSprite, myDonationRequestSprite;
    Engine::Handle<Engine::Image> background, donationBar;
    Engine::Handle<Engine::RectTransform> words;
    Engine::Handle<Engine::Text> nameText, objectInfoText, donationText;
    Engine::Handle<UI::YieldButton> helpButton;
    Engine::Handle<UI::PlayerImage> playerImage;
};

}  // namespace Corvex::Zuzivaz
