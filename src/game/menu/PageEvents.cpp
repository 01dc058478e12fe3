#include "game/menu/PageEvents.h"

#include <algorithm>
#include <limits>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/ScrollView.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/backend/GameConfigLoader.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

REGISTER_COMPONENT(PageEvents)

void PageEvents::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, blocks, emptyMessage, emptyText, ahead);
}

void PageEvents::OnStart() {
    UIPageBase::OnStart();
    // OnUpdate() refreshes an outdated page, but not while a popup is opening.
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { isOutdated = true; });
    // The configuration is requested whenever the player comes back to the game. That may be on another day, with other
    // events.
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &PageEvents::Refresh);
    Refresh();
}

// Updates an outdated list, but not while a popup is opening. Otherwise players who open a gift would see the list jump.
void PageEvents::OnUpdate() {
    if (isOutdated && !Popup::PopupManager::GetInstance().IsExpectingPopup()) Refresh();
}

// Called when the player has opened this page.
void PageEvents::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // players can watch an ad for another spin of the wheel
    Refresh();
    for (const auto& block : blocks) block->OnPageOpened();
}

void PageEvents::ScrollToTop() { scrollView->GetComponent<Engine::ScrollView>()->SetNormalizedPosition({0, 1}); }

// Called if the page has nothing else to show. Shows a picture of each event that the player hasn't unlocked yet, with the level
// that unlocks it. `ahead` has these pictures, in the order of `blocks`, which are the events' parts of this page.
void PageEvents::ShowUpcomingEvents() {
    constexpr int never = std::numeric_limits<int>::max();   // the event isn't configured
    const int currentLevel = GetPlayer().GetProgress().GetCurrentLevelNumber();
    int firstUnlockLevel = never;   // the daily tasks always have a level, so this doesn't stay `never`
    for (std::size_t i = 0; i < blocks.size(); ++i) {
        const int unlockLevel = blocks[i]->GetFirstLevel();
        firstUnlockLevel = std::min(firstUnlockLevel, unlockLevel);
        const bool hasPicture = i < ahead.size();   // the last blocks may have none
        if (!hasPicture) continue;
        ahead[i]->SetActive(unlockLevel > currentLevel && unlockLevel != never);
        ahead[i]->GetComponentInChildren<Engine::Text>(/*withInactive=*/true)->SetText(std::to_string(unlockLevel));
    }
    const bool isAnyUnlocked = firstUnlockLevel <= currentLevel;
    emptyText->SetText(isAnyUnlocked ? Translate("pa_events_soon") : Translate("pa_events_unlock", firstUnlockLevel));
}

// Updates all events on the page, and counts the gifts that the player can take there.
void PageEvents::Refresh() {
    isOutdated = false;
    int count = 0;
    bool isEmpty = true;
    for (const auto& block : blocks) {
        const bool isReached = block->IsReached();
        block->GetObject().SetActive(isReached);
        if (!isReached) continue;
        isEmpty = false;
        block->Refresh();
        count += block->GetClaimableCount();
    }
    emptyMessage->SetActive(isEmpty);
    if (isEmpty) ShowUpcomingEvents();
    if (count == claimableCount) return;
    claimableCount = count;
    claimableUpdateTriggered(count);
}

}  // namespace Corvex
