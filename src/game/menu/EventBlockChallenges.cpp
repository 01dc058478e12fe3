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

// Shows today's tasks, except those whose reward the player has already taken. In their place, a text says that there will be new
// tasks tomorrow.
void EventBlockChallenges::Refresh() {
    const auto& tasks = DataFramework::Get<Challenges>()->dailyChallenges;
    std::size_t shownCount = 0;
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        const bool isEmptySlot = tasks[i]->GetType() == ChallengeType::None;   // no task fitted when the tasks were drawn
        if (tasks[i]->GetClaimed() || isEmptySlot) continue;
        if (shownCount == rows.size()) rows.emplace_back(Engine::SceneObject::Instantiate(itemTemplate, list.Get()));
        rows[shownCount]->GetObject().SetActive(true);
        rows[shownCount]->Init(tasks[i], static_cast<int>(i));
        ++shownCount;
    }
    for (std::size_t i = shownCount; i < rows.size(); ++i) rows[i]->GetObject().SetActive(false);
    description->SetActive(shownCount < tasks.size());
    description->GetTransform().SetAsLastSibling();   // below the tasks
}

}  // namespace Corvex
