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

namespace {

constexpr int neverUnlocked = std::numeric_limits<int>::max();   // the level that unlocks an event that isn't configured

}  // namespace

void PageEvents::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    LIST_FIELDS(fields, blocks, emptyMessage, emptyText, ahead);
}

// This page of the menu lists the events in which the player can take part. Keeps the list up to date from now on.
void PageEvents::OnStart() {
    UIPageBase::OnStart();
    // The progress can change several times in a frame. OnUpdate() then updates the list once.
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { isOutdated = true; });
    // Also update the list whenever the player comes back to the game, because another day may have begun, with other events. The
    // game requests its configuration at that time, and raises this event even if the request fails.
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

// This page lists the events in which the player can take part. Called if there are none at the moment. A text says when the player
// can come back, and pictures show which events they will unlock in later levels.
void PageEvents::ShowUpcomingEvents() {
    const auto& pictures = ahead;   // in the same order as `blocks`, which are the parts of the page that belong to the events
    const int currentLevel = GetPlayer().GetProgress().GetCurrentLevelNumber();
    int firstUnlockLevel = neverUnlocked;   // the lowest level that unlocks an event
    for (std::size_t i = 0; i < blocks.size(); ++i) {
        const int unlockLevel = blocks[i]->GetFirstLevel();
        firstUnlockLevel = std::min(firstUnlockLevel, unlockLevel);
        if (i >= pictures.size()) continue;   // the page's template can leave out the last pictures
        const bool isStillLocked = unlockLevel > currentLevel && unlockLevel != neverUnlocked;
        pictures[i]->SetActive(isStillLocked);
        pictures[i]->GetComponentInChildren<Engine::Text>(/*withInactive=*/true)->SetText(std::to_string(unlockLevel));
    }
    // The daily tasks always have such a level, so `firstUnlockLevel` is a real level now.
    const bool isAnyUnlocked = firstUnlockLevel <= currentLevel;   // then the next event begins soon, for example tomorrow
    emptyText->SetText(isAnyUnlocked ? Translate("pa_events_soon") : Translate("pa_events_unlock", firstUnlockLevel));
}

// Updates all events on the page, and counts the gifts that the player can take there.
void PageEvents::Refresh() {
    isOutdated = false;
    int count = 0;
    bool isEmpty = true;
    for (const auto& block : blocks) {
        const bool canTakePart = block->IsReached();
        block->GetObject().SetActive(canTakePart);
        if (!canTakePart) continue;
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
