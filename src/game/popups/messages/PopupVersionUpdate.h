#pragma once

#include "engine/text/Text.h"
#include "game/backend/GameConfigLoader.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct VersionUpdateData : PopupDataBase {
    explicit VersionUpdateData(GameConfigLoader::VersionStatus status) : status(status) {}

    GameConfigLoader::VersionStatus status;
};

// There is a newer version of the game, and perhaps this one can't be played any more.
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
