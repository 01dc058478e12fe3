#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/ports/IBattlePass.h"
#include "game/store/page/ICityPass.h"

namespace Corvex {

// The battle pass is still to come.
class BattlePassManager : public Engine::Component, public IBattlePass, public ICityPass {
public:
    bool HasBattlePass() const { return false; }
    CommandLibrary::CommandEnumerator CheckNewBattlePass() { co_return; }
    int GetCurrentLevel() const override { return 0; }
    int GetBPMaxLevel() const { return 0; }
    int CalculatePoints(int retry, bool isMarkedHard) const { return 0; }
    void AddCollectedPoints(int amount) {}
    bool EnableGoldenPass(const std::string& purchasedId) override { return false; }

    bool IsPurchasable() const override { return false; }
    std::string GetRemainingTimeText() const override { return {}; }
    void ShowTicketPurchase() override {}
};

}  // namespace Corvex
