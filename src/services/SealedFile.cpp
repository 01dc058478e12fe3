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

// How long to wait for the lock. After that, the lock is ignored, because the program that holds it probably hangs.
constexpr int lockTimeoutMs = 1000;

}  // namespace

// Returns the folder in which the simulated services, such as the backend and the store, save their data. Tests can choose it by an
// environment variable. So can testers who start the game several times, as if on several phones that use the same services.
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

// Testers can start the game several times, as if on several phones. All of these processes then use the same file. This lets only
// one of them change it at a time: the file is locked until the result is destroyed.
std::shared_ptr<void> SealedFile::Lock() const {
    const int lockFile = open((path.string() + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lockFile < 0) return nullptr;   // the folder isn't writable, so nobody can change the file
    const auto tryToLock = [=] { return flock(lockFile, LOCK_EX | LOCK_NB) == 0; };
    // If another process keeps the lock for too long, it probably hangs. Then go on without the lock.
    for (int waitedMs = 0; !tryToLock() && waitedMs < lockTimeoutMs; ++waitedMs) usleep(1000);
    const auto unlock = [lockFile](void*) { close(lockFile); };
    return {nullptr, unlock};   // points to nothing, and calls unlock() when it is destroyed
}

// Writes a JSON document to the file, compressed and encrypted like the saved game. Returns the encrypted text, by which the caller
// can notice later whether another process has changed the file.
std::string SealedFile::Write(const Json& content) const {
    const std::string wrapper = CompressionWrapper::Wrap(content).dump();
    std::string text = Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump();
    Files::Write(path, text);
    return text;
}

}  // namespace Services
