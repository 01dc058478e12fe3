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

void EventBlockChallenges::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, itemTemplate, list, description); }

bool EventBlockChallenges::IsReached() const { return DataFramework::Get<Challenges>()->HasStartedDailies(); }
int EventBlockChallenges::GetFirstLevel() const { return Challenges::GetMinDailyChallengesAbsLevelIndex() + 1; }

int EventBlockChallenges::GetClaimableCount() const {
    return DataFramework::Get<Challenges>()->GetClaimableDailyChallengeCount();
}

// Each day, the player gets some tasks, and a reward for each of them. Shows today's tasks in a list, except those whose reward the
// player has already taken. If any are missing, a text below the list says that there will be new tasks tomorrow.
void EventBlockChallenges::Refresh() {
    const auto& tasks = DataFramework::Get<Challenges>()->dailyChallenges;
    std::size_t shownCount = 0;
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        const bool isEmpty = tasks[i]->GetType() == ChallengeType::None;   // there was no task that the player can do
        if (tasks[i]->GetClaimed() || isEmpty) continue;
        const bool needsNewRow = shownCount == rows.size();
        if (needsNewRow) rows.emplace_back(Engine::SceneObject::Instantiate(itemTemplate, list.Get()));
        rows[shownCount]->GetObject().SetActive(true);
        rows[shownCount]->Init(tasks[i], static_cast<int>(i));
        ++shownCount;
    }
    for (std::size_t i = shownCount; i < rows.size(); ++i) rows[i]->GetObject().SetActive(false);   // rows of earlier tasks
    description->SetActive(shownCount < tasks.size());
    description->GetTransform().SetAsLastSibling();   // puts the text below new rows
}

}  // namespace Corvex
