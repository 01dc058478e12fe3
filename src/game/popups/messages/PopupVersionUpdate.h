#pragma once

#include "engine/text/Text.h"
#include "game/backend/GameConfigLoader.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct VersionUpdateData : PopupDataBase {
    explicit VersionUpdateData(GameConfigLoader::VersionStatus status) : status(status) {}

    GameConfigLoader::VersionStatus status;
};

// Tells the player that a new version of the game is available. If the installed version is no longer supported, the
// player can't close this popup.
class PopupVersionUpdate : public PopupBase {
public:
    void OnUpdateButtonClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> headerText, messageText;
    Engine::Handle<Engine::Button> updateButton;
    Engine::Handle<Engine::SceneObject> closeButton;
};

}  // namespace Corvex::Zuzivaz
