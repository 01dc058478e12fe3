#include "game/menu/EventBlockChallenges.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/ChallengeItem.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

using Zuzivaz::Challenges;
using Zuzivaz::ChallengeType;

REGISTER_COMPONENT(EventBlockChallenges)

void EventBlockChallenges::Describe(Engine::Fields& fields) { AUTHORED(fields, itemTemplate, list, description); }

bool EventBlockChallenges::IsReached() const { return DataFramework::Get<Challenges>()->HasStartedDailies(); }
int EventBlockChallenges::GetFirstLevel() const { return Challenges::GetMinDailyChallengesAbsLevelIndex() + 1; }

int EventBlockChallenges::GetClaimableCount() const {
    return DataFramework::Get<Challenges>()->GetClaimableDailyChallengeCount();
}

void EventBlockChallenges::Refresh() {
    const auto& all = DataFramework::Get<Challenges>()->dailyChallenges;
    std::size_t shown = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (all[i]->GetClaimed() || all[i]->GetType() == ChallengeType::None) continue;
        if (shown == challenges.size()) challenges.emplace_back(Engine::SceneObject::Instantiate(itemTemplate, list.Get()));
        challenges[shown]->GetObject().SetActive(true);
        challenges[shown++]->Init(all[i], static_cast<int>(i));
    }
    for (std::size_t i = shown; i < challenges.size(); ++i) challenges[i]->GetObject().SetActive(false);
    description->SetActive(shown < all.size());
    description->GetTransform().SetAsLastSibling();   // below the tasks
}

}  // namespace Corvex
