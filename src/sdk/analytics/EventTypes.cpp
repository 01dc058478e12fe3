#include "sdk/analytics/EventTypes.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Random.h"
#include "sdk/common/extensions/Bytes.h"

namespace vn::analytics::event {

UUID UUID::Create() { return Create(Engine::Random::MakeGuid()); }

UUID UUID::Create(std::string_view guid) {
    UUID uuid;
    std::ranges::copy(Vantor::CommonSdk::ToUuidBytes(guid), uuid.bytes.begin());
    return uuid;
}

std::string UUID::ToString() const {
    std::string text;
    for (const std::uint8_t byte : bytes) text += fmt::format("{:02X}", byte);
    return text;
}

}  // namespace vn::analytics::event
