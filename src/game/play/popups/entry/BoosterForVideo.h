#pragma once

#include <vector>

#include "game/ads/buttons/RewardedAdButton.h"
#include "game/play/popups/entry/PreLevelBoosters.h"

namespace Corvex::Zuzivaz {

// Lets the player watch a video to get a booster for the level. An event decides which booster is offered: a random one, or
// the next in a given order. If the player doesn't start the level, they keep the booster for another level.
class BoosterForVideo : public Engine::Component {
public:
    void Open(const LevelData& level);
    // Starts the tutorial about boosters for videos, even if the player still has some of the offered boosters. Returns false
    // if the tutorial can't start now, for example because another tutorial is running.
    bool StartFTUE();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ReadEventOrder();
    void OnlyKeepBoostersForThisLevel();
    void SelectBoostersFromVideos(bool isNew);
    const BoosterKind* Choose() const;
    const BoosterKind* FindNextInOrder() const;
    const BoosterKind* ChooseAtRandom() const;
    bool IsNeeded(const BoosterKind& kind) const;   // false if the player gets this booster without a video
    bool CanOffer(const BoosterKind& kind) const;
    bool NeedsBooster() const;
    bool IsShown() const;
    void ShowButton();
    void Update();
    void OnClicked();
    void OnWatched();

    Engine::Handle<PreLevelBoosters> boosters;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<RewardedAdButton> rewardedAd;
    Engine::Handle<Engine::Image> boosterIcon;

    int levelNumber = 0;
    bool levelHasVideos = false;   // false in the first levels of the game, and at the Lantern Festival
    bool canStartTutorial = false;
    // True once StartFTUE() was called for this popup. Update() then calls it again, because the tutorial can't start before the
    // video is loaded.
    bool isTutorialRequested = false;
    std::vector<const BoosterKind*> eventOrder;   // in which a running event offers boosters; empty if there is no such event
    const BoosterKind* offered = nullptr;
    bool hasTutorialBegun = false;
};

}  // namespace Corvex::Zuzivaz
