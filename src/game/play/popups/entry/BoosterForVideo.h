#pragma once

#include <vector>

#include "game/ads/buttons/RewardedAdButton.h"
#include "game/play/popups/entry/PreLevelBoosters.h"

namespace Corvex::Zuzivaz {

// Offers one of the boosters before a level for a video. Which one is drawn by the weights of the calendar's event, or goes
// by its order, which then offers one after another. What was watched stays for the next level that is played.
class BoosterForVideo : public Engine::Component {
public:
    void Open(const LevelData& level);
    bool StartFTUE();   // explains the first one, also to who still has some; unless another tutorial runs
    bool StartOverdueFTUE() { return isOverdue && StartFTUE(); }   // then it comes before those of the next level

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void TakeWatched(bool isNew);
    const BoosterKind* Choose() const;
    const BoosterKind* Draw() const;
    bool IsNeeded(const BoosterKind& kind) const;   // he doesn't get it anyway
    bool CanOffer(const BoosterKind& kind) const;
    bool IsShown() const;
    void Show();
    void OnClicked();
    void OnWatched();

    Engine::Handle<PreLevelBoosters> boosters;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<RewardedAdButton> rewardedAd;
    Engine::Handle<Engine::Image> boosterIcon;

    int levelNumber = 0;
    bool isFarEnough = false, canBeExplained = false;   // with this level
    bool isSeen = false;   // and the popup has begun what else it explains
    std::vector<const BoosterKind*> order;   // none: by chance
    const BoosterKind* offered = nullptr;
    bool isExplained = false;   // the one that is offered now
    bool isOverdue = false;     // another tutorial ran when it could have been
};

}  // namespace Corvex::Zuzivaz
