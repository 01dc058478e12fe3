#include "engine/core/Record.h"

#include <algorithm>

namespace Engine {

// Removes the first name from a list, and returns it. The list is written in the code, such as "tileCount, secondsActive", or comes
// from the compiler, such as "&unmade.record.tileCount, &unmade.record.secondsActive}".
std::string_view TakeFieldName(std::string_view& names) {
    std::string_view name = names.substr(0, names.find_first_of(",}"));
    names.remove_prefix(std::min(name.size() + 1, names.size()));
    name.remove_prefix(name.find_last_of(" .:") + 1);
    if (name.ends_with('_')) name.remove_suffix(1);   // the underscore only avoids a clash with a keyword
    return name;
}

}  // namespace Engine
