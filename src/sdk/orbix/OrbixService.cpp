#include "sdk/orbix/OrbixService.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::OrbixSdk {
namespace {

using CommonSdk::CommonContextKey;
using CommonSdk::ScopedService;
using CommonSdk::ServiceInjector;

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.OrbixSdk.OrbixService");
const CommonSdk::VantorBuildInfo info("Vantor.OrbixSdk", "2.17.0", 1743689788086);

constexpr const char* legacyKey = "mirex.orbix";

bool IsPossible(const std::string& id) {
    constexpr std::size_t longest = 100;
    return !id.empty() && id.size() <= longest &&
           std::ranges::all_of(id, [](unsigned char letter) { return std::isgraph(letter); });
}

std::string Generate() {
    std::string guid = Engine::Random::MakeGuid();
    std::ranges::transform(guid, guid.begin(), [](unsigned char letter) { return std::toupper(letter); });
    return guid;
}

class OrbixInjector : public ServiceInjector<OrbixService> {
public:
    OrbixInjector()
        : ServiceInjector([this] {
              return std::make_shared<OrbixService>(services->settings->applicationDataPath / "Vantor.OrbixSdk" / "orbix",
                                                    std::make_shared<PlatformOrbixNative>());
          }) {}

protected:
    void PostInit() override { services->commonContext->SetFact(CommonContextKey::Orbix, service->GetOrbix()); }
};

}  // namespace

OrbixService& OrbixService::GetService() {
    ScopedService::Init<OrbixService>([] { return std::make_shared<OrbixInjector>(); });
    return ScopedService::Get<OrbixService>();
}

OrbixService::OrbixService(std::filesystem::path newFile, std::shared_ptr<IOrbixNative> native)
    : file(std::move(newFile)), native(std::move(native)) {}

// Returns the id by which all services recognize this device (the ORBIX). A new one is only generated if there is none in the file,
// in the preferences, and in the native plug-in.
const std::string& OrbixService::GetOrbix() {
    if (!orbix.empty()) return orbix;
    orbix = FindLocal();
    if (!orbix.empty()) return orbix;
    orbix = native->GetOrbix();
    if (!IsPossible(orbix)) {
        log.Debug("No ORBIX found, generating new ORBIX");
        orbix = Generate();
        native->PutOrbix(orbix);
    }
    Save(orbix);
    return orbix;
}

// All services of the publisher recognize a phone by an id, the ORBIX. Returns the id that was saved on this phone, or an empty text
// if there is none, or if its file is damaged. Very old versions of the game saved the id in the preferences. That one is moved to the
// file.
std::string OrbixService::FindLocal() const {
    std::string saved;
    Engine::Guard([&] { saved = Engine::Files::Read(file).value_or(""); }, "reading the device's id");
    if (IsPossible(saved)) return saved;
    const std::string idOfOldVersion = Engine::Preferences::GetText(legacyKey);
    if (!idOfOldVersion.empty()) Save(idOfOldVersion);
    return idOfOldVersion;
}

// Gives this device a new id, so that all services see it as a new device.
const std::string& OrbixService::GenerateNewOrbixForTestingOnly() {
    orbix = Generate();
    native->PutOrbix(orbix);   // GetOrbix() reads this one if the file doesn't exist
    Save(orbix);               // in the file
    return orbix;
}

// Saves the device's id. If that fails, the id is only valid until the game ends.
void OrbixService::Save(const std::string& id) const {
    Engine::Guard([&] {
        std::filesystem::create_directories(file.parent_path());
        Engine::Files::Write(file, id);
    }, "saving the device's id");
}

}  // namespace Vantor::OrbixSdk
