#pragma once

#include <any>

#include "game/content/ContentCatalog.h"

namespace Corvex {

// Makes a std::shared_ptr<const T> of what lies under an address; throws if it can't. A type of content is a line in its
// table.
std::any LoadContent(const ContentCatalog::Entry& entry);

}  // namespace Corvex
