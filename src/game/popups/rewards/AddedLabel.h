#pragma once

#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// "+ 25" beside a counter: it rises a little, sinks and fades. What begins with it is called when it appears.
CommandLibrary::CommandDelegate ShowAddedLabel(Engine::Handle<Engine::Text> label, Engine::Vector3 restPlace,
                                               CommandLibrary::CommandDo onShown = {});

}  // namespace Corvex
