#include "services/SealedFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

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

namespace {

// How long to wait for the lock, in milliseconds. After that, the lock is ignored, because the program that holds it
// probably hangs.
constexpr int lockTimeout = 1000;

}  // namespace

std::filesystem::path GetServicesFolder() {
    const char* chosen = std::getenv("LANTERN_HARBOR_SERVICES");
    if (!chosen) return Files::GetDataFolder();
    std::error_code error;
    std::filesystem::create_directories(chosen, error);
    return chosen;
}

bool Keep(const std::filesystem::path& path, std::string_view bytes) {
    return Engine::Guard([&] { Files::Commit(path, bytes); }, "while saving the state of a service");
}

Json ParsePlain(const std::string& text) { return Json::parse(text); }
Json Unseal(const std::string& text) {
    return CompressionWrapper::Unwrap(Corvex::Extension::JsonExtension::GetDecryptedJson(text));
}

bool TryToRead(const std::filesystem::path& path, Decoder decode, const std::function<void(const Json&)>& read) {
    const auto text = Files::Read(path);
    if (!text) return false;
    const bool isSound = Engine::Guard([&] { read(decode(*text)); }, "while reading " + path.string());
    if (!isSound) Files::SetAside(path);
    return isSound;
}

std::shared_ptr<void> SealedFile::Hold() const {
    const int lock = open((path.string() + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock < 0) return nullptr;   // the folder isn't writable, so there is nothing to protect
    for (int attempt = 0; flock(lock, LOCK_EX | LOCK_NB) != 0 && attempt < lockTimeout; ++attempt) usleep(1000);
    return {nullptr, [lock](void*) { close(lock); }};
}

void SealedFile::Write(const Json& content) const {
    const std::string wrapper = CompressionWrapper::Wrap(content).dump();
    Files::Write(path, Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump());
}

}  // namespace Services
