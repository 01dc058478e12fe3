#include "sdk/orbix/OrbixService.h"

#include "engine/core/Random.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"

namespace Vantor::OrbixSdk {
namespace {

constexpr const char* orbixKey = "mirex.orbix";

}  // namespace

OrbixService& OrbixService::GetService() {
    static OrbixService service;
    return service;
}

std::string OrbixService::GetOrbix() const {
    const std::string stored = Engine::Preferences::GetText(orbixKey);
    return stored.empty() ? Engine::Platform::GetDeviceId() : stored;
}

std::string OrbixService::GenerateNewOrbixForTestingOnly() {
    Engine::Preferences::SetText(orbixKey, Engine::Random::MakeGuid());
    return GetOrbix();
}

}  // namespace Vantor::OrbixSdk
