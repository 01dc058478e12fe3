#pragma once

#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/input/Input.h"
#include "engine/scene/Routine.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
}

namespace Corvex {

class LevelSetting;

namespace Zuzivaz {
class ILevelStartLocation;
class LevelData;
}

// One level on its city's map. It shows what the player has reached there, and follows that by itself. A tap leads into
// the level; before one that has nothing left to win it asks. A locked one only wobbles.
class LevelButton : public Engine::Component, public Engine::IPointerClickHandler {
public:
    using LevelRef = std::shared_ptr<Zuzivaz::LevelData>;

    void InjectReference(Engine::Handle<Zuzivaz::ILevelStartLocation> newStart, LevelRef newLevel);
    const LevelRef& GetData() const { return level; }      // none: the map has more buttons than levels
    LevelSetting& GetLevelSetting() const;
    bool CanGiveSouvenir() const;                          // one that is still wanted
    bool CanGiveBlueStars() const;                         // while their tournament runs

    bool IsUnlocked() const { return isUnlocked; }
    void SetActivated(bool isActivated);                   // the map takes touches
    void SetActiveAnimationMode(bool active);              // it looks locked until that has been shown
    CommandLibrary::CommandDelegate GetUnlockAnimationCommand();

    // A ring marks the levels that the player looks for; others may be left out meanwhile.
    bool IsHighlighted() const { return isHighlighted; }
    void SetActiveHighlight(bool active);
    void SetActiveHighlightForCollectibles();

    const std::vector<Engine::Handle<Engine::SceneObject>>& GetStarImages() const { return starImages; }
    std::vector<Engine::Handle<Engine::SceneObject>> GetBlueStarImages() const;   // none while they don't show
    Engine::Transform& GetAvatarAnchor() const { return *avatarAnchor; }

    static inline Engine::Event<> ticketWanted;            // the way through the gate

    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnSelectionPressed();
    void CheckPlayPu();
    bool IsWorthPlaying() const;
    bool HelpsWithTask() const;      // of the day
    void AskPlayPu();
    void AskForWayOn();
    void ShowPlayPu();

    void OnSettingsChanged(const SettingTexts& changes);
    void ShowLook();
    void ShowBlueStars();
    void ShowTournaments();
    void ShowGoals();
    void RefreshInteractable();

    Engine::Handle<Engine::SceneObject> lockedGo, activeGo, hardButton, normalButton, blueStarBar, globeGO, highlight;
    Engine::Handle<Engine::Text> lockedLevelNumberText, levelNumberText;
    std::vector<Engine::Handle<Engine::SceneObject>> starImages, blueStarImages;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Transform> avatarAnchor;
    Engine::Handle<Engine::SpriteRenderer> goal;
    std::string goalSprites;         // the beginning of their names: "map/goal" has map/goal_teddy_gold

    Engine::Handle<Zuzivaz::ILevelStartLocation> start;
    LevelRef level;
    int blueStarTournament = -1;     // whose stars it shows
    bool isUnlocked = false;
    bool isActivated = false;
    bool isHighlighted = false;
    bool isLeftOut = false;          // of a highlight
    bool animationMode = false;      // the unlocking shows both looks
    bool buttonPressed = false;
    Engine::RunningRoutine wobble;
};

}  // namespace Corvex
