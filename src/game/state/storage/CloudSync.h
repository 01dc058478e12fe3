#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Routine.h"
#include "game/backend/records/SyncRecords.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/storage/ConflictDialogs.h"

namespace Corvex {

class UserDataBehaviour;

// Syncs the player's state with the backend. The backend either accepts the state, or rejects it and returns its own
// copy. In that case, the backend or the player chooses one of the two states, and the game sends the chosen one again.
//
// Only one sync runs at a time, unless `force` is set. No other sync can start while a conflict is being resolved. If a
// sync was skipped for one of these reasons, another one starts when the running sync has finished.
class CloudSync {
public:
    enum class Result { Error, Success, AlreadySyncing, Pending };   // Pending: the player has to answer a question
    using Callback = std::function<void(Result)>;

    explicit CloudSync(UserDataBehaviour& userData);
    ~CloudSync();

    void SyncProgress(Callback callback = {}, bool force = false, bool isThirdPartyLogin = false,
                      bool forceOverride = false);
    void SyncLevelScoreWithServer(int world, int level);
    bool IsSyncing() const { return (running || conflictCall) && !isWaitingForInput; }
    // True if the player has other progress on another device, and still has to choose between the two.
    bool MustPlayerChoose() const { return isWaitingForInput; }
    Engine::Routine WaitForSyncs(std::function<void()> afterAction);   // doesn't wait for answers from the player
    // Wait for this before the player gets a gift, and don't give it to them if MustPlayerChoose() is true then. They could otherwise
    // lose the gift with the progress that they give up.
    CommandLibrary::CommandEnumerator LearnOfOtherDevices();

    Engine::Event<> syncSuccess;
    Engine::Event<> serverProgressApplied;
    Engine::Event<> differentMaxWorldProgressLoaded;

    // Resets this device to that of a new player. Nothing is saved or sent until the game restarts.
    void ClearIdentityAndStopSyncing();
    Engine::Event<> identityCleared;   // listeners must delete what they have stored about the player

    std::unique_ptr<ConflictDialogs> dialogs;

private:
    class Call;

    UserDataBehaviour& userData;
    bool canSync = true;
    std::shared_ptr<void> requestBlock;    // blocks web requests after the identity was cleared
    std::shared_ptr<Call> running;         // blocks other syncs, except forced ones
    std::shared_ptr<Call> conflictCall;    // the sync that is resolving a conflict; blocks all others
    bool isWaitingForInput = false;
    bool hasSkippedSync = false;           // true if a sync was skipped since the last snapshot
    std::vector<LevelScore> levelScores;   // scores that the backend hasn't received yet
};

}  // namespace Corvex
