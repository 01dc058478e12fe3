#pragma once

#include "engine/core/Json.h"

namespace Vantor::CommonSdk::Data {

// An overlay is a JSON object with the changes from one document to another. Prefixes of its keys tell how to apply them:
//
//     {"a": 1, "b": {"c": 2}, "=d": {"e": 3}, "-": ["f"]}   sets a to 1 and b.c to 2, replaces d, deletes f
//
// In overlays of lists, the keys are indices, "+" appends items, and "-" cuts the list to a length. If the overlay of a
// nested object or list would be longer than its new value, the new value is stored instead.
Engine::Json ConstructOverlay(const Engine::Json& from, const Engine::Json& to);
void ApplyOverlay(Engine::Json& document, const Engine::Json& overlay);

}  // namespace Vantor::CommonSdk::Data
