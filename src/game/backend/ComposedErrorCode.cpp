#include "game/backend/ComposedErrorCode.h"

#include <fmt/format.h>

#include "game/foundation/extensions/Translation.h"

namespace Corvex {

std::string ComposedErrorCode::ToString() const { return fmt::format("{}-{}", static_cast<int>(errorType), errorCode); }

std::string ComposedErrorCode::Localize(bool useLongDescription) const {
    const std::string key = useLongDescription ? "generic_server_unreachable_message" : "generic_server_unreachable_title";
    return Translate(key) + "\n<size=75%>\n" + Translate("generic_server_errorCode", ToString());
}

}  // namespace Corvex
