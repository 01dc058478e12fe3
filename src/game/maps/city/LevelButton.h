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

// A level on the map of its city. Shows what the player has reached in the level, and updates itself. A tap starts the level. If
// there is nothing left to win, the game asks first. Locked levels only wobble.
class LevelButton : public Engine::Component, public Engine::IPointerClickHandler {
public:
    using LevelRef = std::shared_ptr<Zuzivaz::LevelData>;

    void InjectReference(Engine::Handle<Zuzivaz::ILevelStartLocation> newStart, LevelRef newLevel);
    const LevelRef& GetData() const { return level; }      // null if the map has more buttons than the city has levels
    LevelSetting& GetLevelSetting() const;
    bool CanGiveSouvenir() const;                          // whether the level contains a souvenir that the player still needs
    bool CanGiveBlueStars() const;   // whether a tournament is running, and the player can still win stars for it here

    bool IsUnlocked() const { return isUnlocked; }
    void SetActivated(bool isActivated);                   // whether the map accepts touches
    void SetMustLookLocked(bool mustLookLocked);           // even if the level is unlocked
    CommandLibrary::CommandDelegate PlayUnlockAnimation();

    // A highlighted level has a ring. SetActiveHighlightForCollectibles() highlights levels with missing
    // souvenirs, and disables all other levels.
    bool IsHighlighted() const { return isHighlighted; }
    void SetActiveHighlight(bool active);
    void SetActiveHighlightForCollectibles();

    const std::vector<Engine::Handle<Engine::SceneObject>>& GetStarImages() const { return starImages; }
    std::vector<Engine::Handle<Engine::SceneObject>> GetBlueStarImages() const;   // empty unless a tournament counts this level
    Engine::Transform& GetAvatarAnchor() const { return *avatarAnchor; }

    static inline Engine::Event<> ticketWanted;            // the player wants to open the gate

    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnSelectionPressed();
    void CheckPlayPopup();
    bool IsStoppedByGate() const;
    bool IsWorthPlaying() const;
    bool HelpsWithTask() const;      // whether the level counts for a daily challenge
    void AskPlayPopup();
    void SuggestGate();
    void ShowPlayPopup();

    void OnSettingsChanged(const SettingTexts& changes);
    bool IsNextLevel() const;        // whether the player has to win this level next
    void ShowLook();
    void ShowTournaments();
    void ShowGoals();
    void RefreshInteractable();
    void ShowHighlight(bool isShown);
    CommandLibrary::CommandEnumerator FadeHighlight();

    Engine::Handle<Engine::SceneObject> lockedGo, activeGo, hardButton, normalButton, blueStarBar, globeGO, highlight, avatarTouch;
    Engine::Handle<Engine::Text> lockedLevelNumberText, levelNumberText;
    std::vector<Engine::Handle<Engine::SceneObject>> starImages, blueStarImages;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Transform> avatarAnchor;
    Engine::Handle<Engine::SpriteRenderer> goal;
    std::string goalSprites;         // common prefix of the sprite names, for example "map/goal" for map/goal_teddy_gold

    Engine::Handle<Zuzivaz::ILevelStartLocation> start;
    LevelRef level;
    int starCount = -1, blueStarCount = -1;   // how many stars are shown, including those that are still flying to the button
    bool isUnlocked = false;
    bool isActivated = false;
    bool isHighlighted = false;
    bool isDisabled = false;         // disabled while other levels are highlighted
    bool animationMode = false;      // true while the unlock animation controls how the level looks
    bool buttonPressed = false;
    Engine::RunningRoutine wobble;
};

}  // namespace Corvex
