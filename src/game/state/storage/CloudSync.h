#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Routine.h"
#include "game/backend/records/SyncRecords.h"
#include "game/state/storage/ConflictDialogs.h"

namespace Corvex {

class UserDataBehaviour;

// Keeps the player's state in step with the backend, which either takes what it is sent or refuses and gives its own
// copy. Then one of the two is chosen, by the backend or by the player, and sent again so that it counts.
//
// One sync runs at a time, unless a caller forces his; a conflict holds up all others. What they would have sent follows then.
class CloudSync {
public:
    enum class Result { Error, Success, AlreadySyncing, Pending };   // pending: the player is being asked
    using Callback = std::function<void(Result)>;

    explicit CloudSync(UserDataBehaviour& userData);
    ~CloudSync();

    void SyncProgress(Callback callback = {}, bool force = false, bool isThirdPartyLogin = false,
                      bool forceOverride = false);
    void SyncLevelScoreWithServer(int world, int level);
    bool IsSyncing() const { return (running || resolving) && !isWaitingForInput; }
    Engine::Routine WaitForSyncs(std::function<void()> afterAction);   // or until the player is asked

    Engine::Event<> syncSuccess;
    Engine::Event<> serverProgressApplied;
    bool isTakingOver = false;   // the backend's copy: what the player has less of now, he hasn't spent
    Engine::Event<> differentMaxWorldProgressLoaded;

    // Makes this device a new player's. Nothing is saved or sent any more until the next start.
    void ClearIdentityAndStopSyncing();
    Engine::Event<> identityCleared;   // whoever keeps something of his forgets it

    std::unique_ptr<ConflictDialogs> dialogs;

private:
    class Call;

    UserDataBehaviour& userData;
    bool canSync = true;
    std::shared_ptr<void> silence;     // once the player has gone
    std::shared_ptr<Call> running;     // holds up others that are not forced
    std::shared_ptr<Call> resolving;   // has a conflict to solve, and holds up all others
    bool isWaitingForInput = false;
    bool isBehind = false;             // somebody was held up since the last snapshot
    std::vector<LevelScore> levelScores;   // not yet taken by the backend
};

}  // namespace Corvex
