#include "game/events/tasks/InterfaceChallengeButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/PopupChallenge.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using Zuzivaz::Challenges;

REGISTER_COMPONENT(InterfaceChallengeButton)

void InterfaceChallengeButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, countBubble, claimableCount);
}

void InterfaceChallengeButton::OnCreate() {
    GetComponentInChildren<Engine::Button>(/*withInactive=*/true)->clicked.Add(this, &InterfaceChallengeButton::OnButtonPressed);
    const auto challenges = DataFramework::Get<Challenges>();
    challenges->dailyChallengesChanged.Add(this, &InterfaceChallengeButton::Refresh);
    challenges->onProgressBySpending.Add(this, &InterfaceChallengeButton::Refresh);
    Refresh();
}

// Shows how many rewards of daily tasks the player can claim. The button is hidden until the player has unlocked the tasks.
void InterfaceChallengeButton::Refresh() {
    const auto challenges = DataFramework::Get<Challenges>();
    GetObject().SetActive(challenges->HasStartedDailies());
    const int count = challenges->GetClaimableDailyChallengeCount();
    countBubble->SetActive(count > 0);
    claimableCount->SetText(fmt::to_string(count));
}

void InterfaceChallengeButton::OnButtonPressed() {
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupChallenge>(Popup::OpenFlags::None,
                                                                          Zuzivaz::PopupChallengeData(/*openedInLevelMap=*/true));
}

}  // namespace Corvex
