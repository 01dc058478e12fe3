#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class CatchTheDog;
class DogChallengeSetting;
class LevelMapBehaviour;

// Keeps the dog of the running dog challenge on its level, and rewards the player who has come to it.
class DogOnMap : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> GetDog() const;     // if one is here
    void Refresh();                                          // it comes, moves on or goes
    void Remove();
    CommandLibrary::CommandEnumerator ClaimReachedDog(Attention attention);   // its gift, if he has come to it; then the next dog
    CommandLibrary::CommandEnumerator ShowDog(Attention attention);           // the map moves there

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    static DogChallengeSetting& GetSetting();
    LevelMapBehaviour& GetMap() const;
    bool IsDogHere() const;                                  // in the city that is shown
    CommandLibrary::CommandEnumerator Place();
    CommandLibrary::CommandEnumerator PlaceAt(int levelIndex);
    CommandLibrary::CommandEnumerator ShowNextDog(Attention attention);
    CommandLibrary::CommandEnumerator FocusLevel(Attention attention, int levelIndex, double seconds);
    bool HasRoomForButton() const;
    void OnTimeOver();

    Engine::Handle<CatchTheDog> catchTheDogTemplate;
    Engine::Handle<Engine::SceneObject> catchTheDogButton;   // at the map's side
    Engine::Handle<CatchTheDog> dog;
    CommandLibrary::Holders rewarding;
};

}  // namespace Corvex
