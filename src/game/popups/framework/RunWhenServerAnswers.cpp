#include "game/popups/framework/RunWhenServerAnswers.h"

#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Popup {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

namespace {

constexpr int timeoutFrames = 600;

bool IsFirstAnswerPending() { return DataFramework::Get<AWSCognitoLambda>()->IsFirstAnswerPending(); }

CommandEnumerator WaitForFirstAnswer() {
    const CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();
    co_yield Commands::WaitWhile(IsFirstAnswerPending, timeoutFrames);
}

}  // namespace

void RunWhenServerAnswers(std::function<void()> act) {
    if (!IsFirstAnswerPending()) return act();
    Commands::RunOn(Commands::Sequence(WaitForFirstAnswer(), Commands::Do(std::move(act))), PopupManager::GetInstance());
}

}  // namespace Corvex::Popup
