#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/logins/FBTag.h"
#include "game/widgets/effects/SnowGlobeItem.h"
#include "game/words/GiftType.h"

namespace Corvex {

// A row of the inbox with the sender, a message, a gift, and the button that claims it.
class InterfaceMessageItem : public Engine::Component {
public:
    struct Gift {
        std::string messageText, buttonText;   // rich text
        std::function<void()> onClick;
        GiftType gift = GiftType::None;
        std::optional<int> snowGlobeRank;      // if set, a snow globe replaces the sender's picture; it is golden for rank 0
    };
    void UpdateInformationForGift(const Gift& shown);
    void UpdateInformationForFacebook(const std::string& messageText, const std::string& buttonText,
                                      std::function<void()> onClick, const std::string& userId);
    // Replaces the message, for example when the friend's name has arrived.
    void SetMessage(const std::string& messageText) { messageTextField->SetText(messageText); }
    void SetClaimable(bool claimable) { button->SetInteractable(claimable); }

    void Describe(Engine::Fields& fields) override;

private:
    void InitMessageAndButton(const std::string& messageText, const std::string& buttonText, std::function<void()> onClick);
    void ShowSnowGlobe(std::optional<int> rank);
    void ShowGiftPicture(GiftType gift);

    Engine::Handle<FBTag> senderPicture;
    Engine::Handle<Engine::Text> messageTextField, buttonTextField;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<SnowGlobeItem> snowGlobe;
    Engine::Handle<Engine::Image> giftTop, giftBottom, heart;
};

}  // namespace Corvex
