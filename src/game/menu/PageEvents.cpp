#include "game/menu/PageEvents.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(PageEvents)

void PageEvents::Describe(Engine::Fields& fields) {
    UIPageBase::Describe(fields);
    AUTHORED(fields, blocks, emptyMessage);
}

void PageEvents::OnStart() {
    UIPageBase::OnStart();
    GetPlayer().ProgressChanged().Add(*this, [this](const SettingTexts&) { Refresh(); });
    Refresh();
}

void PageEvents::OnScreenScrolledIn() {
    Refresh();
    for (const auto& block : blocks) block->OnPageOpened();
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
    if (std::exchange(claimableCount, count) != count) claimableUpdateTriggered(count);
}

}  // namespace Corvex
