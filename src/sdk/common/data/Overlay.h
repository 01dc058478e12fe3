#pragma once

#include "engine/core/Json.h"

namespace Vantor::CommonSdk::Data {

// The change from one document to another as a document, in which markers before a key say what to do:
//
//     {"a": 1, "b": {"c": 2}, "=d": {"e": 3}, "-": ["f"]}   a is 1, within b c is 2, d is replaced, f goes
//
// Of lists the keys are indices; "+" appends a list, and "-" cuts to a length. What would be longer so is sent whole.
Engine::Json ConstructOverlay(const Engine::Json& from, const Engine::Json& to);
void ApplyOverlay(Engine::Json& document, const Engine::Json& overlay);

}  // namespace Vantor::CommonSdk::Data
