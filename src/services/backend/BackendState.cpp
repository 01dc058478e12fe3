#include "services/backend/BackendState.h"

#include "engine/platform/Files.h"
#include "services/Durations.h"

namespace Services {

using Engine::Files;

// Returns how many levels the player has won between two times. Only whole days are known: the day of `from` counts completely.
int Account::CountWins(std::int64_t from, std::int64_t to) const {
    int count = 0;
    for (const auto& [dayNumber, wins] : winsByDay) {
        if (from / day <= dayNumber && dayNumber * day < to) count += wins;
    }
    return count;
}

BackendStore::BackendStore() : path(GetServicesFolder() / "backend.json"), file(path) {}

// Locks the file until the result is destroyed, and makes sure that `state` is up to date. Decoding the file is slow, so this only
// happens if another simulated phone has changed it.
std::shared_ptr<void> BackendStore::Open() {
    auto fileLock = file.Lock();
    auto text = Files::Read(path);
    const bool isUpToDate = !savedState.is_null() && text == lastText;   // null at the start, and after a failed call
    if (isUpToDate) return fileLock;
    state = file.Read<BackendState>();
    savedState = Engine::ToJson(state);
    lastText = std::move(text);
    return fileLock;
}

// Saves the data of all players after a call from the game, if the call has changed something.
void BackendStore::Save() {
    Engine::Json json = Engine::ToJson(state);
    if (json == savedState) return;
    savedState = nullptr;   // if Write() throws an exception, this tells Open() to read the old data from the file again
    // Several simulated phones can share the file. Open() compares it with this text, to notice if another phone has changed it.
    lastText = file.Write(json);
    savedState = std::move(json);
}

}  // namespace Services
