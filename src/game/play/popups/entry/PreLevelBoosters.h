#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "game/play/popups/entry/InterfaceBoost.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// The boosters that can be taken into a level: what the player has of them, what he can buy, and which he chose. Nothing is
// taken from his stock before he plays.
class PreLevelBoosters : public Engine::Component {
public:
    void Open(const LevelData& level, const LevelContext& context);   // a level: nothing is chosen

    // Given along with the level. Once it is chosen it stays so.
    void AddForFree(BoostTypes boost) { given.push_back(boost); }
    void SelectForFree(InterfaceBoost& slot, bool selectedWithAds);
    bool IsForced(const InterfaceBoost& slot) const;

    void Teach(InterfaceBoost& slot, bool isForced = false);   // a tutorial shows how to choose it, and this one is free

    void Use(LevelContext& context);   // tells the level what goes into it, and charges that; afterwards no slot answers

    static void GiveBack(const LevelData& level, LevelContext& context);   // from one that can't begin

    InterfaceBoost& GetSlot(BoostTypes type) const;
    InterfaceBoost& GetSlot(const BoosterKind& kind) const { return GetSlot(kind.type); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(RefreshEachSecond()); }
    void OnFocus(bool) override { ShowStock(); }   // the phone may have slept for hours

private:
    void GiveLuckyStreakRewards(const LevelData& level, const LevelContext& context);
    void ShowStock();
    Engine::Routine RefreshEachSecond();
    void OnBoostSelected(InterfaceBoost& slot);
    void Buy(InterfaceBoost& slot);

    std::vector<Engine::Handle<InterfaceBoost>> slots;
    std::vector<BoostTypes> given;
    std::vector<const InterfaceBoost*> forced;
    const InterfaceBoost* taught = nullptr;
    bool isUsed = false;
};

}  // namespace Corvex::Zuzivaz
