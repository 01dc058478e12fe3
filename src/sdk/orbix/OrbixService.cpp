#include "sdk/orbix/OrbixService.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "sdk/common/extensions/Bytes.h"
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
constexpr const char *copyKey = "orbix-copy", *copyDigestKey = "orbix-copy-digest";   // a backup, in case the file gets damaged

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

// All services of the publisher recognize a phone by an id, the ORBIX. Returns the id that was saved on this phone, or an empty
// text if there is none. The id is in a file. The preferences have a copy with a checksum, in case the file is damaged or can't be
// read.
std::string OrbixService::FindLocal() const {
    std::string saved;
    const bool isReadable = Engine::Guard([&] { saved = Engine::Files::Read(file).value_or(""); }, "reading the device's id");
    const bool isMissing = isReadable && saved.empty();
    if (isMissing) return FindIdOfOldVersion();   // the copy doesn't count, because the file may have been deleted on purpose
    const std::string copy = Engine::Preferences::GetText(copyKey);
    if (isReadable && saved == copy) return saved;

    // The file can't be read, or the copy is different. Only the copy has a checksum. If that is right, use the copy, otherwise the
    // id from the file. Then save this id in both places.
    const bool isCopyIntact = !copy.empty() && CommonSdk::ToMd5(copy) == Engine::Preferences::GetText(copyDigestKey);
    if (isCopyIntact) {
        log.Warn("The ORBIX was damaged or unreadable");
        Save(copy);
        return copy;
    }
    if (!IsPossible(saved)) return FindIdOfOldVersion();
    Save(saved);
    return saved;
}

// Very old versions of the game saved the phone's id in the preferences instead of a file. Returns that id, and saves it in the
// file. Returns an empty text if there is none.
std::string OrbixService::FindIdOfOldVersion() const {
    const std::string id = Engine::Preferences::GetText(legacyKey);
    if (!id.empty()) Save(id);
    return id;
}

// Gives this device a new id, so that all services see it as a new device.
const std::string& OrbixService::GenerateNewOrbixForTestingOnly() {
    orbix = Generate();
    native->PutOrbix(orbix);   // GetOrbix() reads this one if the file doesn't exist
    Save(orbix);               // in the file
    return orbix;
}

// Saves the device's id, and a backup with a digest. If that fails, the id is only valid until the game ends.
void OrbixService::Save(const std::string& id) const {
    Engine::Guard([&] {
        std::filesystem::create_directories(file.parent_path());
        Engine::Files::Write(file, id);
        Engine::Preferences::SetText(copyDigestKey, CommonSdk::ToMd5(id));
        Engine::Preferences::SetText(copyKey, id);
    }, "saving the device's id");
}

}  // namespace Vantor::OrbixSdk
