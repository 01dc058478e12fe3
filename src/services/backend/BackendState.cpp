#include "services/backend/BackendState.h"

namespace Services {

int Account::CountWins(std::int64_t from, std::int64_t to) const {
    constexpr std::int64_t day = 24 * 3'600'000;
    int count = 0;
    for (auto each = winsByDay.lower_bound(from / day); each != winsByDay.end() && each->first * day < to; ++each) count += each->second;
    return count;
}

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
