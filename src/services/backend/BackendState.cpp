#include "services/backend/BackendState.h"

#include "services/Durations.h"

namespace Services {

// Returns how many levels the player has won between two times. Only whole days are known: the day of `from` counts completely.
int Account::CountWins(std::int64_t from, std::int64_t to) const {
    int count = 0;
    for (const auto& [dayNumber, wins] : winsByDay) {
        if (from / day <= dayNumber && dayNumber * day < to) count += wins;
    }
    return count;
}

BackendStore::BackendStore() : file(GetServicesFolder() / "backend.json") {
    state = file.Read<BackendState>();
    savedState = Engine::ToJson(state);
}

// Saves the data of all players after a call from the game, if the call has changed something.
void BackendStore::Save() {
    Engine::Json json = Engine::ToJson(state);
    if (json == savedState) return;
    file.Write(json);
    savedState = std::move(json);
}

void BackendStore::Discard() { state = Engine::FromJson<BackendState>(savedState); }

}  // namespace Services
