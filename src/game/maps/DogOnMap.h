#pragma once

#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class CatchTheDog;
class DogChallengeSetting;
class LevelMapBehaviour;

// Keeps the dog of the running dog challenge on its level, and rewards the player who has come to it.
class DogOnMap : public Engine::Component {
public:
    bool HasDog() const { return static_cast<bool>(dog); }
    void Refresh();                                          // it comes, moves on or goes
    void Remove();
    CommandLibrary::CommandEnumerator ClaimReachedDog();     // its gift, if the player has come to it; then the next dog
    CommandLibrary::CommandEnumerator ShowDog();             // the map moves there

    struct Countdown {
        std::string timeLeft;
        float passed = 0;                                    // 0 to 1
        bool isOver = false;
    };
    static std::optional<Countdown> GetCountdown();          // of the running challenge
    static void ExplainDog();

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
    CommandLibrary::CommandEnumerator ShowNextDog();
    CommandLibrary::CommandEnumerator FocusLevel(int levelIndex, double seconds);
    void OnTimeOver();

    Engine::Handle<CatchTheDog> catchTheDogTemplate;
    Engine::Handle<Engine::SceneObject> catchTheDogButton;   // at the map's side
    Engine::Handle<CatchTheDog> dog;
    CommandLibrary::Holders rewarding;
};

}  // namespace Corvex
