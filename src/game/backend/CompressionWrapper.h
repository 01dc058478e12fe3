#pragma once

#include "engine/core/JsonRecord.h"

namespace Corvex {

// The format for JSON in backend calls and in the saved game: {"gzip": …}, with the compressed JSON text in Base64.
class CompressionWrapper {
public:
    static Engine::Json Wrap(const Engine::Json& content);
    static Engine::Json Unwrap(const Engine::Json& wrapper);   // throws if `wrapper` has another format
};

}  // namespace Corvex
