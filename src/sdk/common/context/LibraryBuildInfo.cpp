#include "sdk/common/context/LibraryBuildInfo.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Utils.LibraryBuildInfo");

LibraryBuildInfo::Libraries& GetRegistered() {
    static LibraryBuildInfo::Libraries libraries;
    return libraries;
}

const VantorBuildInfo own("Vantor.CommonSdk", "1.71.0", 1743689788086);

struct Versions {
    std::string appVersion;
    std::optional<LibraryBuildInfo::Libraries> libraries;

    template <class Fields>
    void Describe(Fields&& fields) {
        fields("AppVersion", appVersion);
        fields("Libraries", libraries);
    }
};

}  // namespace

VantorBuildInfo::VantorBuildInfo(const std::string& name, const std::string& version, std::int64_t buildTime) {
    GetRegistered()[name] = {.name = name, .version = version, .buildTime = buildTime};
}

// Returns the names and versions of all SDKs in the program. The first start of a new version of the game saves this list in a
// file, and later starts read it from there.
const LibraryBuildInfo::Libraries& LibraryBuildInfo::Get() {
    if (list) return *list;
    const bool hasFile = !storePath.empty();   // the owner of this object can decide to save nothing
    const fs::path file = storePath / ".library-versions.json";
    if (hasFile) list = Read(file);   // stays empty if another version of the game has saved the file
    if (list) return *list;
    list = GetRegistered();   // each SDK registers itself when the program starts
    if (hasFile) Write(file);
    return *list;
}

// Reads the list of SDKs that was saved earlier. Returns an empty optional if another version of the game has saved it.
std::optional<LibraryBuildInfo::Libraries> LibraryBuildInfo::Read(const fs::path& file) const {
    try {
        const auto text = Engine::Files::Read(file);
        if (!text) return std::nullopt;
        auto versions = Engine::FromJson<Versions>(Engine::Json::parse(*text));
        if (versions.appVersion != appVersion) return std::nullopt;
        if (!versions.libraries) throw Engine::JsonError("missing field 'Libraries'");
        return std::move(versions.libraries);
    } catch (...) {
        log.Warn(std::current_exception(), "An error occurred parsing file " + file.string());
        return std::nullopt;
    }
}

// Saves the list of SDKs, together with the version of the game. Later starts read the list from this file, until the game has
// another version.
void LibraryBuildInfo::Write(const fs::path& file) const {
    try {
        fs::create_directories(storePath);
        Engine::Files::Write(file, Engine::ToJson(Versions{appVersion, list}).dump(2));
    } catch (...) {
        log.Error(std::current_exception(), "An error occurred saving file " + file.string());
    }
}

}  // namespace Vantor::CommonSdk
