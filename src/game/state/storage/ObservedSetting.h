#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Gathers what changes in a tree until somebody asks for it, once a frame: a leaf that changed often is told once.
class ObservedSetting {
public:
    explicit ObservedSetting(Setting<>& settings);

    Engine::Event<const SettingTexts&> settingsChanged;   // texts by the keys of their leaves

    void FireChanges();

private:
    void OnChanged(Setting<>& leaf);

    SettingTexts changes;
};

}  // namespace Corvex
