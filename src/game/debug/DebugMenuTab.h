#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

class DebugMenu;

// A tab of the debug menu. Its controls call methods by their names, so Describe() must list these methods.
class DebugMenuTab : public Engine::Component {
public:
    enum class Type {
        Main, Consumables, TileSets, Settings, InGame, Segmentations, Offers, BattlePass, FTUE, EOC, Events, Notifications,
        Checkpoints, MicroEvents, AssetBundles
    };

    virtual void Init(DebugMenu& menu);   // called when the menu is opened for the first time
    virtual void Refresh() {}             // called when the menu is opened, and when this tab is selected
    virtual void Close() {}

    Type GetTabType() const { return type; }

    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<DebugMenu> debugMenu;

private:
    Type type = Type::Main;
};

}  // namespace Corvex
