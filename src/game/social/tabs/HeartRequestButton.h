#pragma once

#include "engine/text/Text.h"
#include "game/backend/records/ClubRecords.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// Lets the player ask their club for hearts, and shows the time until they can ask again.
class HeartRequestButton : public Engine::Component {
public:
    void Refresh();
    Engine::Event<const Clubs::ClubDonationRequest&> requested;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnLateUpdate() override { Refresh(); }

private:
    Engine::Routine OnRequestFreePlayButtonPressed();
    static void OnAnswer(Engine::Handle<HeartRequestButton> button, const Clubs::ClubDonationRequestResponse& response);

    Engine::Handle<UI::YieldButton> requestFreePlayButton;
    Engine::Handle<Engine::Image> requestFreePlayButtonImage, requestFreePlayHeartImage;
    Engine::Handle<Engine::Text> requestFreePlayButtonTextField;
    Engine::SpriteRef requestFreePlayButtonActiveSprite, requestFreePlayButtonInActiveSprite, heartSprite, blackHeartSprite;
};

}  // namespace Corvex::Zuzivaz
