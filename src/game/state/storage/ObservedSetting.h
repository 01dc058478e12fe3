#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// Gathers what changes in a tree until somebody asks for it, once a frame: a leaf that changed often is told once.
class ObservedSetting {
public:
    explicit ObservedSetting(Setting<>& settings) { settings.changed.Add(this, &ObservedSetting::OnChanged); }

    Engine::Event<const SettingTexts&> settingsChanged;   // texts by the keys of their leaves

    void FireChanges() {
        if (changes.empty()) return;
        settingsChanged(std::exchange(changes, {}));
    }

private:
    void OnChanged(Setting<>& leaf) { changes.insert_or_assign(leaf.GetStringIdentifier(), leaf.ValueString()); }

    SettingTexts changes;
};

}  // namespace Corvex
