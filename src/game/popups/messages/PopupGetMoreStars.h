#pragma once

#include "engine/core/Event.h"
#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Engine {
class Camera;
}

namespace Corvex::Zuzivaz {

struct GetMoreStarsPUData : PopupDataBase {
    std::string collectedAmountString;
    Engine::Handle<Engine::Camera> landmarkCam;   // shows the landmark in the popup
    std::string landmarkName;
};

// A landmark costs more stars than the player has. The level map leads to levels that give some.
class PopupGetMoreStars : public PopupBase {
public:
    void OnFindButtonPressed();
    static inline Engine::Event<> queriedStars;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowLandmark(bool isShown);

    Engine::Handle<Engine::Text> amountText, descriptionText;
    Engine::Handle<Engine::Button> findButton;
    std::shared_ptr<GetMoreStarsPUData> data;
};

}  // namespace Corvex::Zuzivaz
