#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct PopupExperimentReloadData : PopupDataBase {
    explicit PopupExperimentReloadData(Engine::Handle<Popup::ILevelMap> levelMapBehaviour)
        : levelMapBehaviour(levelMapBehaviour) {}

    Engine::Handle<Popup::ILevelMap> levelMapBehaviour;
};

// Tells the player that the current city has changed, and reloads the city after a tap on OK.
class PopupExperimentReload : public PopupBase {
public:
    void OnOkPressed();

    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> descriptionText;
    Engine::Handle<Engine::Button> okButton;
    std::shared_ptr<PopupExperimentReloadData> data;
};

}  // namespace Corvex::Zuzivaz
