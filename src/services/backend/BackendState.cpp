#include "services/backend/BackendState.h"

#include "engine/core/Barrier.h"
#include "engine/core/Encoding.h"
#include "engine/platform/Files.h"
#include "game/backend/CompressionWrapper.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/foundation/extensions/JsonExtension.h"

namespace Services {
namespace {

using Corvex::AESUtility;
using Corvex::CompressionWrapper;
using Engine::Files;
using Engine::Json;

std::filesystem::path GetPath() { return Files::GetDataFolder() / "backend.json"; }

}  // namespace

BackendStore::BackendStore() {
    const auto file = Files::Read(GetPath());
    if (!file) return;
    const bool isRead = Engine::Guard([&] {
        const Json wrapper = Corvex::Extension::JsonExtension::GetDecryptedJson(*file);
        Engine::ReadJson(CompressionWrapper::Unwrap(wrapper), state);
    }, "while reading what the backend knows");
    if (!isRead) Files::SetAside(GetPath());
    saved = Engine::ToJson(state).dump();
}

void BackendStore::Save() {
    const Json json = Engine::ToJson(state);
    std::string text = json.dump();
    if (text == saved) return;
    const std::string wrapper = CompressionWrapper::Wrap(json).dump();
    Files::Write(GetPath(), Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(wrapper))}}.dump());
    saved = std::move(text);
}

}  // namespace Services
