#include "game/events/tasks/PopupChallenge.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/ChallengeItem.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(PopupChallenge)

namespace {

constexpr float challengeHeight = 150, firstOffset = 5;

}  // namespace

void PopupChallenge::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, itemTemplate, list, nextText, allDone);
}

void PopupChallenge::OnCreate() {
    PopupBase::OnCreate();
    DataFramework::Get<Challenges>()->dailyChallengesChanged.Add(this, &PopupChallenge::FillList);
}

void PopupChallenge::OnDestroy() {
    if (const auto challenges = DataFramework::Get<Challenges>()) {
        challenges->dailyChallengesChanged.Remove(this, &PopupChallenge::FillList);
    }
}

void PopupChallenge::UpdatePopup(const PopupData& newData) {
    if (const auto data = Expect<PopupChallengeData>(newData)) enableFind = data->openedInLevelMap;
}

void PopupChallenge::OnEnable() {
    PopupBase::OnEnable();
    places.clear();
    FillList();
}

void PopupChallenge::OnUpdate() {
    const std::chrono::duration<double> left(GetPlayer().GetProgress().GetDailyChallengeSecondsLeft());
    const auto end = Engine::Clock::GetUtc() + std::chrono::duration_cast<std::chrono::microseconds>(left);
    nextText->SetText(Translate("pu_challenge_next", Extension::DateTimeExtension::FormatTimeLeft(end)));
}

// Lists the player's daily tasks. When they claim the reward of a task, it disappears from the list, and the tasks below slide up.
void PopupChallenge::FillList() {
    for (const auto& item : items) item->GetObject().Destroy();
    items.clear();
    const auto oldPlaces = std::exchange(places, {});
    const auto& challenges = DataFramework::Get<Challenges>()->dailyChallenges;
    for (std::size_t i = 0; i < challenges.size(); ++i) {
        const bool isMissing = challenges[i]->GetType() == ChallengeType::None;   // there was no suitable task for the player
        if (isMissing || challenges[i]->GetClaimed()) continue;
        ChallengeItem& item = Engine::SceneObject::Instantiate(itemTemplate, list.Get());
        item.Init(challenges[i], static_cast<int>(i));
        const float distanceFromTop = static_cast<float>(items.size()) * challengeHeight + firstOffset;
        item.GetTransform().SetLocalPosition(item.GetTransform().GetLocalPosition() - Engine::Vector3(0, distanceFromTop, 0));
        places[i] = item.GetTransform().GetLocalPosition();
        const auto oldPlace = oldPlaces.find(i);
        const bool hasMoved = oldPlace != oldPlaces.end() && oldPlace->second != places[i];
        if (hasMoved) {   // slide there from the old place
            Commands::RunOn(Commands::MoveFrom(item, oldPlace->second, 0.25, Ease::InOutSin(), /*isLocalSpace=*/true), item);
        }
        items.emplace_back(item);
    }
    allDone->SetActive(items.empty());
    Popup::PopupManager::GetInstance().UpdateLayers();   // required after adding objects to an open popup
}

}  // namespace Corvex::Zuzivaz
