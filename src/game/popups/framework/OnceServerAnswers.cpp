#include "game/popups/framework/OnceServerAnswers.h"

#include "game/backend/AWSCognitoLambda.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

namespace {

constexpr int longestWait = 600;   // frames

bool IsAnswerExpected() {
    const auto network = DataFramework::Get<NetworkReachabilityChecker>();
    return network->IsLastReachable() && network->GetLastLambdaReached() &&
           !DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession();
}

CommandEnumerator WaitForAnswer() {
    const CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();
    co_yield Commands::WaitWhile(IsAnswerExpected, longestWait);
}

}  // namespace

void OnceServerAnswers(std::function<void()> act) {
    if (!IsAnswerExpected()) return act();
    Commands::RunOn(Commands::Sequence(WaitForAnswer(), Commands::Do(std::move(act))), PopupManager::GetInstance());
}

}  // namespace Corvex::Popup
