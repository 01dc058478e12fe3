#include "engine/core/Record.h"

#include <algorithm>

namespace Engine {

// Removes the first name from a list of a struct's fields, and returns it. The list has one of two forms.
//
// - "tileCount, secondsActive" is written in the code.
// - "&unmade.record.tileCount, &unmade.record.secondsActive}" was written by the compiler. These are the addresses of the fields.
std::string_view TakeFieldName(std::string_view& names) {
    std::string_view name = names.substr(0, names.find_first_of(",}"));
    names.remove_prefix(std::min(name.size() + 1, names.size()));
    name.remove_prefix(name.find_last_of(" .:") + 1);   // skips a space, or "&unmade.record."
    if (name.ends_with('_')) name.remove_suffix(1);   // the underscore only avoids a clash with a keyword
    return name;
}

}  // namespace Engine
