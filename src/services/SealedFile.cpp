#include "services/SealedFile.h"

#include <cstdlib>

#include "engine/core/Barrier.h"
#include "engine/core/Encoding.h"
#include "engine/platform/Files.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/foundation/extensions/JsonExtension.h"

namespace Services {

using Corvex::AESUtility;
using Corvex::CompressionWrapper;
using Engine::Files;
using Engine::Json;

// Returns the folder in which the simulated services, such as the backend and the store, save their data. Tests can choose it by an
// environment variable. So can testers who play on several simulated phones, which use the same services.
std::filesystem::path GetServicesFolder() {
    const char* chosen = std::getenv("LANTERN_HARBOR_SERVICES");
    if (!chosen) return Files::GetDataFolder();
    std::error_code ignored;   // if this fails, saving fails, too, and is reported
    std::filesystem::create_directories(chosen, ignored);
    return chosen;
}

bool SaveState(const std::filesystem::path& path, std::string_view bytes) {
    return Engine::Guard([&] { Files::Commit(path, bytes); }, "while saving the state of a service");
}

Json ParsePlain(const std::string& text) { return Json::parse(text); }
Json Unseal(const std::string& text) {
    return CompressionWrapper::Unwrap(Corvex::Extension::JsonExtension::GetDecryptedJson(text));
}

// Reads the saved state of a service, and returns whether that worked. A damaged file is renamed, so that the service starts with a
// new one, and nothing is lost.
bool TryToRead(const std::filesystem::path& path, Decoder decode, const std::function<void(const Json&)>& read) {
    const auto text = Files::Read(path);
    if (!text) return false;
    // If the text can't be decoded or read, Guard() logs the exception and returns false.
    const bool isIntact = Engine::Guard([&] { read(decode(*text)); }, "while reading " + path.string());
    if (!isIntact) Files::SetAside(path);
    return isIntact;
}

// Writes a JSON document to the file, compressed and encrypted like the saved game.
void SealedFile::Write(const Json& content) const {
    const std::string wrapper = CompressionWrapper::Wrap(content).dump();
    Files::Write(path, Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump());
}

}  // namespace Services
