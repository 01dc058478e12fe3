#pragma once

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

class WorldSetting;

// Base class for the signs of places on the world map. A sign looks locked until the player can go there. For that, each sprite
// has a second version: "world/card_locked" belongs to "world/card".
class GenericSign : public Engine::Component, public Engine::IPointerClickHandler {
public:
    void Init(int newId, int newPlace);
    int GetId() const { return id; }         // id of the city, or -100 for the Lantern Festival
    int GetPlace() const { return place; }   // position on the map, counted from the bottom
    virtual std::string GetCityName() const = 0;

    virtual bool IsUnlocked() const;
    void SetActivated(bool isActivated);     // whether the map accepts touches
    const Engine::Handle<Engine::Button>& GetCityButton() const { return cityButton; }

    // For a newly unlocked city. PrepareUnlockAnimation() makes the sign look locked. PlayUnlockAnimation() then opens the
    // padlock, and fills the sign with colour.
    void PrepareUnlockAnimation();
    CommandLibrary::CommandEnumerator PlayUnlockAnimation();
    void EndUnlockAnimation();   // shows the final state, even if the animation hasn't ended

    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual void UpdateCitySign();
    virtual CommandLibrary::CommandEnumerator FadeTextsIn() { co_return; }   // runs at the end of the unlock animation
    WorldSetting& GetWorldSetting() const;
    bool LooksUnlocked() const { return IsUnlocked() && !isStillGrey; }

    bool isInAnimationMode = false;
    Engine::Handle<Engine::Button> cityButton;
    std::vector<Engine::SpriteRef> unlockedSprites;   // one for each of `colourImages`

private:
    void OnProgressChanged(const SettingTexts& changes);
    void RaiseFurthestWorld() const;
    CommandLibrary::CommandEnumerator OpenPadlock();
    CommandLibrary::CommandDelegate FloodWithColour();

    Engine::Handle<Engine::Text> cityNameText;
    Engine::Handle<Engine::SpriteRenderer> padlock;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> lockableImages;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> colourImages;   // cover the grey images of the sign with colour
    Engine::Handle<Engine::SceneObject> celebration;

    int id = 0, place = 0;
    bool activated = false, isStillGrey = false;
    Engine::RunningRoutine wobble;
};

// The sign of the Lantern Festival.
class EndOfContentSign : public GenericSign {
public:
    std::string GetCityName() const override;
    bool IsUnlocked() const override;
};

}  // namespace Corvex
