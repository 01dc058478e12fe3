#pragma once

#include "engine/core/Event.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct GetMoreStarsPUData : PopupDataBase {
    std::string collectedAmountString;
    Engine::SpriteRef landmark;
    std::string landmarkName;
};

// Opens if the player has too few stars for a landmark. The button calls queriedStars, and the level map then
// highlights levels in which the player can win more stars.
class PopupGetMoreStars : public PopupBase {
public:
    void OnFindButtonPressed();
    static inline Engine::Event<> queriedStars;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Image> landmarkImage;
    Engine::Handle<Engine::Text> amountText, descriptionText;
    Engine::Handle<Engine::Button> findButton;
};

}  // namespace Corvex::Zuzivaz
