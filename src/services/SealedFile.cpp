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

std::filesystem::path GetServicesFolder() {
    const char* chosen = std::getenv("LANTERN_HARBOR_SERVICES");
    if (!chosen) return Files::GetDataFolder();
    std::error_code error;
    std::filesystem::create_directories(chosen, error);
    return chosen;
}

bool SealedFile::Take(const std::function<void(const Json&)>& read) const {
    const auto file = Files::Read(path);
    if (!file) return false;
    const auto open = [&] { read(CompressionWrapper::Unwrap(Corvex::Extension::JsonExtension::GetDecryptedJson(*file))); };
    const bool isRead = Engine::Guard(open, "while reading what a service knows");
    if (!isRead) Files::SetAside(path);
    return isRead;
}

void SealedFile::Write(const Json& content) const {
    const std::string wrapper = CompressionWrapper::Wrap(content).dump();
    Files::Write(path, Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump());
}

}  // namespace Services
