#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::Zuzivaz {

// The menu's button for the tile sets. It shows the selected tile set, and a dot if the player has got a new one.
class InterfaceTileSetUi : public Engine::Component {
public:
    static const Engine::Handle<InterfaceTileSetUi>& GetInstance() { return instance; }   // null outside the menu

    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    const Engine::SpriteRef& GetSymbol() const { return tileSetButtonSymbol->GetSprite(); }
    void OnPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    void UpdateNotification();
    void UpdateIcon();

    static inline Engine::Handle<InterfaceTileSetUi> instance;

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> newTileSetNotification;
    Engine::Handle<Engine::Image> tileSetButtonSymbol;
};

}  // namespace Corvex::Zuzivaz
