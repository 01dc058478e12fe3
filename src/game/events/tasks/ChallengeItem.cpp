#include "game/events/tasks/ChallengeItem.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/events/Challenges.h"
#include "game/events/tasks/PopupChallenge.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"

namespace Corvex::Zuzivaz {

using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(ChallengeItem)

Engine::Event<ChallengeType> ChallengeItem::challengeRequested;

namespace {

struct Look {
    const char* text;
    const char* picture;
};

// The text and the picture of each task, indexed by ChallengeType.
constexpr Look looks[] = {
    {"", "tasks/score"},
    {"challenge_score", "tasks/score"},
    {"challenge_stars", "tasks/stars"},
    {"challenge_matches", "tasks/matches"},
    {"challenge_teddies", "tasks/teddies"},
    {"challenge_trunk", "tasks/trunks"},
    {"challenge_goldMatches", "tasks/golden_tiles"},
    {"challenge_wins", "tasks/wins"},
    {"challenge_blueStars", "tasks/blue_stars"},
    {"challenge_usePowerUp", "tasks/power_ups"},
    {"challenge_useBooster", "tasks/boosters"},
    {"challenge_useGold", "tasks/gold"},
};
constexpr float giftAboveButton = 6, giftAlone = -12;
constexpr GiftType giftTypes[] = {GiftType::Challenge1, GiftType::Challenge2, GiftType::Challenge3};

}  // namespace

void ChallengeItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, description, progressText, image, giftTop, giftBottom, progress, claimButton, findButton);
}

void ChallengeItem::OnCreate() {
    claimButton->clicked.Add(this, &ChallengeItem::OnPressed);
    findButton->clicked.Add(this, &ChallengeItem::OnFindButtonPressed);
}

// Shows a daily task. `newIndex` is 0 for the easiest task and 2 for the hardest. Each of them has its own gift box.
void ChallengeItem::Init(const std::shared_ptr<Challenge>& newChallenge, int newIndex) {
    challenge = newChallenge;
    const Look& look = looks[static_cast<int>(challenge->GetType())];
    image->SetSprite(Engine::Sprite::Find(look.picture));
    const std::string box = fmt::format("gifts/challenge_{}", newIndex + 1);
    giftTop->SetSprite(Engine::Sprite::Find(box + "_lid"));
    giftBottom->SetSprite(Engine::Sprite::Find(box + "_body"));
    description->SetText(Translate(look.text, challenge->GetGoalAmount()));
    UpdateProgress();
}

// Shows the player's progress in a daily task. If they have completed it, there is a button to claim the reward. If not, there can
// be a button that finds levels on the map which are good for this task.
void ChallengeItem::UpdateProgress() {
    const int goal = std::max(challenge->GetGoalAmount(), 1), collected = std::clamp(challenge->GetCollected(), 0, goal);
    progress->SetFillAmount(static_cast<float>(collected) / static_cast<float>(goal));
    progressText->SetText(fmt::format("{} / {}", collected, goal));

    const bool isClaimable = challenge->IsClaimable();
    claimButton->GetObject().SetActive(isClaimable);
    // The player can only look for levels if this task is shown in a popup on the map, and not during a level or on another page.
    const bool canFindLevels = PopupChallenge::GetEnableFind() && GetComponentInParent<PopupChallenge>();
    findButton->GetObject().SetActive(!isClaimable && canFindLevels);

    // Moves the picture of the gift up if there is a button below it.
    const bool hasButton = isClaimable || canFindLevels;
    Engine::Transform& gift = giftBottom->GetTransform();
    gift.SetAnchoredPosition({gift.GetAnchoredPosition().x, hasButton ? giftAboveButton : giftAlone});
}

// Claims the reward of the task. Shows an error if that should have been possible, but has failed.
void ChallengeItem::OnPressed() {
    const auto difficulty = challenge->GetDifficulty();
    auto reward = DataFramework::Get<Challenges>()->Claim(*challenge);
    if (!reward) {
        if (challenge->IsClaimable()) PopupManager::GetInstance().ShowErrorPopup(ErrorType::Unknown);
        return;
    }
    GiftEffectData data;
    data.gift = {.goods = std::move(*reward), .giftType = giftTypes[difficulty]};
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

// Closes the list of tasks. The map then highlights levels in which the player can complete this task.
void ChallengeItem::OnFindButtonPressed() {
    if (challengeRequested.IsEmpty()) return;
    GetComponentInParent<PopupBase>()->Close([type = challenge->GetType()] { challengeRequested(type); });
}

}  // namespace Corvex::Zuzivaz
