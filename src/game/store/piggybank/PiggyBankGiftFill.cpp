#include "game/store/piggybank/PiggyBankGiftFill.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/store/piggybank/PiggyBankStatusIcon.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(PiggyBankGiftFill)

void PiggyBankGiftFill::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, fillAnimator, piggyIcon); }

// Called when a gift box after a level contains gold for the player's piggy bank. A counter above the box counts this gold. Shows a
// piggy bank near the box, which fills with the gold, and disappears again.
void PiggyBankGiftFill::Show(const GiftBox& box, int goldBefore, int addedGold) {
    const int maxGold = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase;
    const bool isFull = goldBefore >= maxGold;
    GetTransform().SetAnchoredPosition({box.GetTransform().GetAnchoredPosition().x, GetTransform().GetAnchoredPosition().y});
    GetTransform().SetLocalScale(Engine::Vector3(1));   // it was 0 after the previous gift box
    GetObject().SetActive(false);                       // this and the next line start the animation from the beginning
    GetObject().SetActive(true);
    fillAnimator->SetBool("Full", isFull);
    piggyIcon->ForceUpdate(goldBefore, maxGold, /*showMaxNotifications=*/isFull, /*isInMap=*/false);

    // The piggy bank starts to fill shortly before the counter has counted all gold.
    constexpr int uncountedGoldAtStart = 10;
    constexpr int timeoutFrames = 600;
    const int countedGoldAtStart = std::max(addedGold - uncountedGoldAtStart, 1);
    const auto isTooEarly = [counter = box.FindCounter(GoodType::PiggyGold), countedGoldAtStart] {
        return counter && counter->GetAmount() < countedGoldAtStart;
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitWhile(isTooEarly, timeoutFrames),
                                       piggyIcon->ShowProgress(goldBefore, goldBefore + addedGold, maxGold),
                                       Commands::ScaleTo(*this, 0, 0.25, Ease::InSin()), Commands::SetActive(GetObject(), false)),
                    *this);
}

}  // namespace Corvex
