#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/Setting.h"

namespace Engine {
class Button;
}

namespace Corvex {

class WorldSetting;

// What stands for a place on the world map, locked until the player may go there. Each lockable picture has a locked one
// beside it: "world/card" and "world/card_locked".
class GenericSign : public Engine::Component {
public:
    void Init(int newId, int newIndex);
    int GetId() const { return id; }         // of the city; -100 behind the last one
    int GetIndex() const { return index; }   // its place on the map, from below
    virtual std::string GetCityName() const = 0;

    virtual bool IsUnlocked() const;
    void SetActivated(bool isActivated);     // the map takes touches
    const Engine::Handle<Engine::Button>& GetCityButton() const { return cityButton; }

    // A city that was won stays grey until its padlock has gone; then colour floods in.
    void PrepareUnlockAnimation();
    CommandLibrary::CommandEnumerator GetUnlockCommands();
    void EndUnlockAnimation();   // at once, wherever it is

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    virtual void UpdateCitySign();
    WorldSetting& GetWorldSetting() const;
    bool LooksUnlocked() const { return IsUnlocked() && !isStillGrey; }

    bool isInAnimationMode = false;
    Engine::Handle<Engine::Button> cityButton;

private:
    void OnProgressChanged(const SettingTexts& changes);
    void RaiseFurthestWorld() const;
    CommandLibrary::CommandEnumerator OpenPadlock();
    CommandLibrary::CommandDelegate FloodWithColour();

    Engine::Handle<Engine::Text> cityNameText;
    Engine::Handle<Engine::SpriteRenderer> padlock;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> lockableImages;
    std::vector<Engine::Handle<Engine::SpriteRenderer>> floodingImages;   // one on each of these
    std::vector<Engine::SpriteRef> unlockedSprites;
    Engine::Handle<Engine::SceneObject> celebration;

    int id = 0, index = 0;
    bool activated = false, isStillGrey = false;
};

// The sign of the levels that never end.
class EndOfContentSign : public GenericSign {
public:
    std::string GetCityName() const override;
    bool IsUnlocked() const override;
};

}  // namespace Corvex
