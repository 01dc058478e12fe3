#include "game/foundation/extensions/Translation.h"

#include "engine/text/Text.h"

namespace Corvex {

std::string Translate(const std::string& key) { return Engine::Text::translate ? Engine::Text::translate(key) : key; }

}  // namespace Corvex
