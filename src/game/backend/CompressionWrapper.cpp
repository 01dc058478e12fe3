#include "game/backend/CompressionWrapper.h"

#include "engine/core/Encoding.h"
#include "engine/core/ParseJson.h"

namespace Corvex {

using Engine::Json;

// If a text was cut in the middle of a UTF-8 character, the rest of the character is replaced. Without `replace`, dump()
// would throw.
Json CompressionWrapper::Wrap(const Json& content) {
    return {{"gzip", Engine::ToBase64(Engine::Gzip(content.dump(-1, ' ', false, Json::error_handler_t::replace)))}};
}

Json CompressionWrapper::Unwrap(const Json& wrapper) {
    return Engine::ParseJson(Engine::Gunzip(Engine::FromBase64(wrapper.at("gzip").get_ref<const std::string&>())));
}

}  // namespace Corvex
