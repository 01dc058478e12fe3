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
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { isOutdated = true; });
    // The configuration is requested whenever the player comes back to the game. That may be on another day, with other
    // events.
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &PageEvents::Refresh);
    Refresh();
}

// Updates an outdated list, but not while a popup is opening. Otherwise players who open a gift would see the list jump.
void PageEvents::OnUpdate() {
    if (isOutdated && !Popup::PopupManager::GetInstance().IsExpectingPu()) Refresh();
}

void PageEvents::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // players can watch an ad for another spin of the wheel
    Refresh();
    for (const auto& block : blocks) block->OnPageOpened();
}

void PageEvents::ScrollToTop() { scrollView->GetComponent<Engine::ScrollView>()->SetNormalizedPosition({0, 1}); }

void PageEvents::ShowUpcomingEvents() {
    constexpr int never = std::numeric_limits<int>::max();
    const int now = GetPlayer().GetProgress().GetCurrentLevelNumber();
    int first = never;
    for (std::size_t i = 0; i < blocks.size(); ++i) {
        const int level = blocks[i]->GetFirstLevel();
        first = std::min(first, level);
        if (i >= ahead.size()) continue;   // the block has no picture
        ahead[i]->SetActive(level > now && level != never);
        ahead[i]->GetComponentInChildren<Engine::Text>(true)->SetText(std::to_string(level));
    }
    emptyText->SetText(first > now ? Translate("pa_events_unlock", first) : Translate("pa_events_soon"));
}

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
    if (std::exchange(claimableCount, count) != count) claimableUpdateTriggered(count);
}

}  // namespace Corvex
