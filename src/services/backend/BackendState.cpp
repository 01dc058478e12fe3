#include "services/backend/BackendState.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Files.h"
#include "services/Durations.h"

namespace Services {

using Engine::Files;

int Account::CountWins(std::int64_t from, std::int64_t to) const {
    int count = 0;
    for (auto each = winsByDay.lower_bound(from / day); each != winsByDay.end() && each->first * day < to; ++each) {
        count += each->second;
    }
    return count;
}

BackendStore::BackendStore() : path(GetServicesFolder() / "backend.json"), file(path) {}

std::shared_ptr<void> BackendStore::Open() {
    auto turn = file.Hold();
    auto found = Files::Read(path);
    if (!saved.is_null() && found == known) return turn;
    state = file.Read<BackendState>();
    saved = Engine::ToJson(state);
    known = std::move(found);
    return turn;
}

void BackendStore::Save() {
    Engine::Json json = Engine::ToJson(state);
    if (json == saved) return;
    saved = nullptr;   // if writing fails, the next request reads the old state from the file again
    file.Write(json);
    Engine::Guard([&] { known = Files::Read(path); }, "while reading the backend's state after saving");
    saved = std::move(json);
}

}  // namespace Services
