#include "sdk/orbix/OrbixNative.h"

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"

namespace Vantor::OrbixSdk {
namespace {

constexpr const char* key = "orbix-plugin";

}  // namespace

std::string PlatformOrbixNative::GetOrbix() { return Engine::Preferences::GetText(key, Engine::Platform::GetDeviceId()); }
void PlatformOrbixNative::PutOrbix(const std::string& orbix) { Engine::Preferences::SetText(key, orbix); }

}  // namespace Vantor::OrbixSdk
