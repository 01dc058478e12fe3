#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

class DebugMenu;

// A page of the menu for testers. Its controls call its operations by their names, so Describe lists those.
class DebugMenuTab : public Engine::Component {
public:
    enum class Type {
        Main, Consumables, TileSets, Settings, InGame, Segmentations, Offers, BattlePass, FTUE, EOC, Events, Notifications,
        Checkpoints, MicroEvents, AssetBundles
    };

    virtual void Init(DebugMenu& menu);   // when the menu is opened for the first time
    virtual void Refresh() {}             // whenever it is opened, and when this page is chosen
    virtual void Close() {}

    Type GetTabType() const { return type; }

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<DebugMenu> debugMenu;

private:
    Type type = Type::Main;
};

}  // namespace Corvex
