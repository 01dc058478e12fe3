#include "game/debug/DebugListTab.h"

#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

void DebugListTab::Describe(Engine::Fields& fields) {
    DebugMenuTab::Describe(fields);
    LIST_FIELDS(fields, list);
    fields.AddMethod("HardRefresh", &DebugListTab::HardRefresh);
}

void DebugListTab::MakeRows() {
    ClearDebugRows(*list);
    AddRows();
}

// Updates the rows. After a change of the configuration, creates them again, because they may refer to its old records.
void DebugListTab::Refresh() {
    const std::shared_ptr<const void> currentConfiguration = GetConfiguration().shared_from_this();
    const bool hasConfigurationChanged = configuration != currentConfiguration;
    configuration = currentConfiguration;
    if (hasConfigurationChanged) return MakeRows();
    for (const auto& row : list->GetObject().GetComponentsInChildren<DebugRow>(/*withInactive=*/true)) {
        if (row->GetObject().IsActiveSelf()) row->Refresh();
    }
}

}  // namespace Corvex
