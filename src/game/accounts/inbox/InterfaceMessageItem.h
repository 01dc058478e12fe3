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

// A row of the inbox: who sends it, what it says, what it brings, and the button that takes it.
class InterfaceMessageItem : public Engine::Component {
public:
    struct Gift {
        std::string messageText, buttonText;   // markup
        std::function<void()> onClick;
        GiftType gift = GiftType::None;
        std::optional<int> snowGlobeLevel;     // shown in place of the sender
    };
    void UpdateInformationForGift(const Gift& shown);
    void UpdateInformationForFacebook(const std::string& messageText, const std::string& buttonText,
                                      std::function<void()> onClick, const std::string& userId);
    void SetMessage(const std::string& messageText) { messageTextField->SetText(messageText); }   // once more is known
    void SetClaimable(bool claimable) { button->SetInteractable(claimable); }

    void Describe(Engine::Fields& fields) override;

private:
    void SetTexts(const std::string& messageText, const std::string& buttonText, std::function<void()> onClick);

    Engine::Handle<FBTag> fbTag;
    Engine::Handle<Engine::Text> messageTextField, buttonTextField;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<SnowGlobeItem> snowGlobe;
    Engine::Handle<Engine::Image> giftTop, giftBottom, heart;
};

}  // namespace Corvex
