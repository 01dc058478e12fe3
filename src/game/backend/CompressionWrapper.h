#pragma once

#include "engine/core/JsonRecord.h"

namespace Corvex {

// How JSON travels to the backend and back, and lies in the save file: {"gzip": the packed text in Base64}.
class CompressionWrapper {
public:
    static Engine::Json Wrap(const Engine::Json& content);
    static Engine::Json Unwrap(const Engine::Json& wrapper);   // fails for what is none
};

}  // namespace Corvex
