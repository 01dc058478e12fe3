#include "game/state/storage/ObservedSetting.h"

namespace Corvex {

ObservedSetting::ObservedSetting(Setting<>& settings) { settings.changed.Add(this, &ObservedSetting::OnChanged); }

void ObservedSetting::FireChanges() {
    if (changes.empty()) return;
    settingsChanged(std::exchange(changes, {}));
}

void ObservedSetting::OnChanged(Setting<>& leaf) {
    changes.insert_or_assign(leaf.GetStringIdentifier(), leaf.ValueString());
}

}  // namespace Corvex
