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

void PiggyBankGiftFill::Describe(Engine::Fields& fields) { AUTHORED(fields, fillAnimator, piggyIcon); }

// The gold is first counted above the box. The piggy bank starts to fill when only a few coins are missing there, and disappears
// when it has got all of them.
void PiggyBankGiftFill::Show(const GiftBox& box, int goldBefore, int addedGold) {
    constexpr int maxMissingGold = 10;
    constexpr int timeoutFrames = 600;
    const int maxGold = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase;
    const bool isFull = goldBefore >= maxGold;
    GetTransform().SetAnchoredPosition({box.GetTransform().GetAnchoredPosition().x, GetTransform().GetAnchoredPosition().y});
    GetTransform().SetLocalScale(Engine::Vector3(1));
    GetObject().SetActive(false);   // starts the animation again for each gift box
    GetObject().SetActive(true);
    fillAnimator->SetBool("Full", isFull);
    piggyIcon->ForceUpdate(goldBefore, maxGold, /*showMaxNotifications=*/isFull, /*isInMap=*/false);
    const int countedGoldAtStart = std::max(addedGold - maxMissingGold, 1);
    const auto mustWait = [counter = box.FindCounter(GoodType::PiggyGold), countedGoldAtStart] {
        return counter && counter->GetAmount() < countedGoldAtStart;
    };
    Commands::RunOn(Commands::Sequence(Commands::WaitWhile(mustWait, timeoutFrames),
                                       piggyIcon->ShowProgress(goldBefore, goldBefore + addedGold, maxGold),
                                       Commands::ScaleTo(*this, 0, 0.25, Ease::InSin()), Commands::SetActive(GetObject(), false)),
                    *this);
}

}  // namespace Corvex
