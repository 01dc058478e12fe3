#pragma once

#include "game/board/content/LevelData.h"
#include "game/play/popups/entry/GoalIndicators.h"
#include "game/play/popups/entry/PreLevelBoosters.h"

namespace Corvex::Zuzivaz {

class BoosterForVideo;

// Chooses the tutorial that starts in the popup before a level. This can be a tutorial that belongs to the level, or one
// about something that is new to the player.
class TutorialChoice {
public:
    TutorialChoice(const LevelData& level, PreLevelBoosters& boosters, BoosterForVideo& boosterForVideo,
                   Engine::Handle<Engine::Button> playButton, const GoalIndicators& goalIndicators)
        : level(level), boosters(boosters), boosterForVideo(boosterForVideo), playButton(playButton),
          goalIndicators(goalIndicators.GetObject()) {}

    void StartFTUE();

    static bool HasUndoIn(const LevelData& level);   // also true if the player gets undo in this level
    // If this returns false, the booster's slot is hidden.
    static bool IsFlashlightBoosterAvailable(const LevelData& level, const LevelContext& context);

private:
    using Features = LevelData::FeatureFlags;

    template <class FTUE> bool IsItsLevel() const;   // whether the tutorial belongs to this level
    bool IsNew(Features feature, const char* tutorial) const;

    bool TryGoals();
    bool TryUnlimitedTime();
    bool TryTiles();
    bool TryFlashlight();
    template <class FTUE> bool TryInItsLevel();
    template <class FTUE> bool TryGoal(bool isDue);
    template <class FTUE> bool TryBooster(BoostTypes type);
    template <class FTUE> bool TrySlot(InterfaceBoost& slot);

    const LevelData& level;
    PreLevelBoosters& boosters;
    BoosterForVideo& boosterForVideo;
    Engine::Handle<Engine::Button> playButton;
    Engine::Handle<Engine::SceneObject> goalIndicators;
};

}  // namespace Corvex::Zuzivaz
