#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "game/play/popups/entry/InterfaceBoost.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// The row of boosters in the popup before a level. It shows how many the player has, lets them buy more, and knows which ones
// are selected. Boosters are only taken from the player's stock when the level is started.
class PreLevelBoosters : public Engine::Component {
public:
    void Open(const LevelData& level, const LevelContext& context);   // call this for each new level; deselects all boosters

    // --- Free boosters, which the player can't deselect
    void AddForFree(BoostTypes boost) { presetBoosters.push_back(boost); }
    void SelectForFree(InterfaceBoost& slot, bool isFromVideo);
    bool IsForced(const InterfaceBoost& slot) const;

    // Call this when the tutorial about the booster in `slot` starts. The player can then use this booster once for free.
    void OfferInTutorial(InterfaceBoost& slot, bool isForced = false);

    // Adds the selected boosters to the level's context, and takes them from the player's stock. Afterwards, the slots
    // ignore taps.
    void Use(LevelContext& context);

    static void RefundBoosters(const LevelData& level, LevelContext& context);   // for levels that couldn't start

    InterfaceBoost& GetSlot(BoostTypes type) const;
    InterfaceBoost& GetSlot(const BoosterKind& kind) const { return GetSlot(kind.type); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { StartRoutine(RefreshEachSecond()); }
    void OnFocus(bool) override { ShowStock(); }   // unlimited times may have run out in the background

private:
    enum class Source { None, TutorialOrUnlimited, Video, LuckyStreak, Stock };

    Source FindSource(const BoosterKind& kind) const;
    void GiveLuckyStreakRewards(const LevelData& level, const LevelContext& context);
    void BlockFlashlightSlot();
    void ShowStock();
    Engine::Routine RefreshEachSecond();
    void OnSlotTapped(InterfaceBoost& slot);
    static void OpenBundlePopup(InterfaceBoost& slot);
    void OpenSalePopup(InterfaceBoost& slot);

    std::vector<Engine::Handle<InterfaceBoost>> slots;
    std::vector<BoostTypes> presetBoosters;           // the level gets these boosters in any case
    std::vector<const InterfaceBoost*> forcedSlots;   // once they are selected, the player can't deselect them
    const InterfaceBoost* slotInTutorial = nullptr;   // the player can use this booster once for free
    double lastTapInTutorial = 0;                     // when the player last tapped slotInTutorial; see Clock::GetWatchedTime()
    bool isUsed = false;                              // the level is starting
};

}  // namespace Corvex::Zuzivaz
