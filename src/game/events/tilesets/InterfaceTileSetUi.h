#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/settings/Setting.h"

namespace Corvex::Zuzivaz {

// Leads to the tile sets. It shows the one that is chosen, and a dot while there is a new one.
class InterfaceTileSetUi : public Engine::Component {
public:
    static const Engine::Handle<InterfaceTileSetUi>& GetInstance() { return instance; }   // none outside the menu

    const Engine::Handle<Engine::Button>& GetButton() const { return button; }
    const Engine::SpriteRef& GetSymbol() const { return tileSetButtonSymbol->GetSprite(); }
    void OnPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { instance = this; }
    void OnStart() override;

private:
    void UpdateNotification(Setting<>&);
    void UpdateIcon(Setting<>&);

    static inline Engine::Handle<InterfaceTileSetUi> instance;

    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> newTileSetNotification;
    Engine::Handle<Engine::Image> tileSetButtonSymbol;
};

}  // namespace Corvex::Zuzivaz
