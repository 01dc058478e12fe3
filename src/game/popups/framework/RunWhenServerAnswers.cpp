#include "game/popups/framework/RunWhenServerAnswers.h"

#include "game/backend/AWSCognitoLambda.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

namespace {

constexpr int timeoutFrames = 600;

// True if the backend can be reached, but hasn't sent anything yet since the player came back to the game.
bool IsFirstResponsePending() {
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    return network->IsLastReachable() && network->GetLastLambdaReached() &&
           !DataFramework::Get<AWSCognitoLambda>()->HasSeenServer();
}

CommandEnumerator WaitForFirstResponse() {
    const CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();
    co_yield Commands::WaitWhile(IsFirstResponsePending, timeoutFrames);
}

}  // namespace

void RunWhenServerAnswers(std::function<void()> act) {
    if (!IsFirstResponsePending()) return act();
    Commands::RunOn(Commands::Sequence(WaitForFirstResponse(), Commands::Do(std::move(act))), PopupManager::GetInstance());
}

}  // namespace Corvex::Popup
