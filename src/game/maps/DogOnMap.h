#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class CatchTheDog;
class DogChallengeSetting;
class LevelMapBehaviour;
struct Bundle;

// Shows the dog of the current dog challenge at its level, and rewards the player for reaching that level.
class DogOnMap : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> GetDog() const;     // null if there is no dog in this city
    void Refresh();                                          // adds, moves or removes the dog
    void Remove();
    CommandLibrary::CommandEnumerator ClaimReachedDog(Attention attention);   // rewards the player, then shows the next dog
    CommandLibrary::CommandEnumerator ShowDog(Attention attention);           // scrolls the map to the dog

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    static DogChallengeSetting& GetSetting();
    LevelMapBehaviour& GetMap() const;
    bool IsDogHere() const;
    CommandLibrary::CommandEnumerator Place();
    void MoveDogOutOfShortCity();
    CommandLibrary::CommandEnumerator PlaceAt(int levelIndex);
    CommandLibrary::CommandEnumerator ShowReward(Bundle reward);
    CommandLibrary::CommandEnumerator ShowNextDog(Attention attention);
    CommandLibrary::CommandEnumerator FocusLevel(Attention attention, int levelIndex, double seconds);
    bool HasRoomForButton() const;
    void OnTimeOver();

    Engine::Handle<CatchTheDog> catchTheDogTemplate;
    Engine::Handle<Engine::SceneObject> catchTheDogButton;   // at the side of the map
    Engine::Handle<CatchTheDog> dog;
    CommandLibrary::Holders rewarding;
};

}  // namespace Corvex
