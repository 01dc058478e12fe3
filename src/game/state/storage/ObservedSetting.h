#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Collects changes in a tree until FireChanges() is called, usually once per frame. If a leaf has changed several times,
// only its latest value is reported.
class ObservedSetting {
public:
    explicit ObservedSetting(Setting<>& settings);

    Engine::Event<const SettingTexts&> settingsChanged;   // passes the new texts of the changed leaves, by their keys

    void FireChanges();

private:
    void OnChanged(Setting<>& leaf);

    SettingTexts changes;
};

}  // namespace Corvex
