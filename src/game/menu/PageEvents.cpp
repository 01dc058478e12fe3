#include "game/menu/PageEvents.h"

#include <algorithm>
#include <limits>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(PageEvents)

void PageEvents::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, blocks, emptyMessage, emptyText);
}

void PageEvents::OnStart() {
    UIPageBase::OnStart();
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { Refresh(); });
    Refresh();
}

void PageEvents::OnScreenScrolledIn() {
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // the wheel turns again for it
    Refresh();
    for (const auto& block : blocks) block->OnPageOpened();
}

std::string PageEvents::DescribeBeginning() const {
    int first = std::numeric_limits<int>::max();
    for (const auto& block : blocks) first = std::min(first, block->GetFirstLevel());
    const bool isAhead = first > GetPlayer().GetProgress().GetCurrentLevelNumber();
    return isAhead ? Translate("pa_events_unlock", first) : Translate("pa_events_soon");
}

void PageEvents::Refresh() {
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
    if (isEmpty) emptyText->SetText(DescribeBeginning());
    if (std::exchange(claimableCount, count) != count) claimableUpdateTriggered(count);
}

}  // namespace Corvex
