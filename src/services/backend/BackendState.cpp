#include "services/backend/BackendState.h"

namespace Services {

BackendStore::BackendStore() : file(GetServicesFolder() / "backend.json") {
    state = file.Read<BackendState>();
    saved = Engine::ToJson(state);
}

void BackendStore::Save() {
    Engine::Json json = Engine::ToJson(state);
    if (json == saved) return;
    file.Write(json);
    saved = std::move(json);
}

}  // namespace Services
