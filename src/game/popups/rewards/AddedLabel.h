#pragma once

#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows a label such as "+ 25" next to a counter. The label rises a little, sinks and fades
// out. Calls onShown when the label appears.
CommandLibrary::CommandDelegate ShowAddedLabel(Engine::Handle<Engine::Text> label, Engine::Vector3 restPlace,
                                               CommandLibrary::CommandDo onShown = {});

}  // namespace Corvex
