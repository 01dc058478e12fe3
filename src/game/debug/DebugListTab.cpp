#include "game/debug/DebugListTab.h"

#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"

namespace Corvex {

void DebugListTab::Describe(Engine::Fields& fields) {
    DebugMenuTab::Describe(fields);
    AUTHORED(fields, list);
    fields.Method("HardRefresh", &DebugListTab::HardRefresh);
}

void DebugListTab::MakeRows() {
    ClearDebugRows(*list);
    AddRows();
}

void DebugListTab::Refresh() {
    const std::shared_ptr<const void> current = GetConfiguration().shared_from_this();
    if (std::exchange(document, current) != current) return MakeRows();
    for (const auto& row : list->GetObject().GetComponentsInChildren<DebugRow>(true)) {
        if (row->GetObject().IsActiveSelf()) row->Refresh();
    }
}

}  // namespace Corvex
