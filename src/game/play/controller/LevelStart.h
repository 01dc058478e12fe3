#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class LevelData;
struct LevelContext;

// Brings a level onto the screen: the tiles fly in behind the curtain that opens, boosters act, and then the player may
// tap.
class LevelStart : public Engine::Object {
public:
    explicit LevelStart(GameController& controller) : controller(controller) {}

    void Begin();
    void Stop() { intro = nullptr; }   // he leaves, or has won
    static void GiveUp(const LevelData& level, LevelContext& context);   // it can't begin, costs him nothing, and he comes to a map
    std::optional<int> GetSnowGlobeRetryCount() const { return snowGlobeRetryCount; }   // as long as a first win is worth more

private:
    std::optional<int> FindSnowGlobeRetryCount() const;
    CommandLibrary::Token HoldPlayer() const;
    CommandLibrary::CommandEnumerator ShowBoard();
    void Cancel();
    void OnTilesMovedIn();
    void BeginLesson();
    CommandLibrary::CommandEnumerator ShowPossibleEffectsAndAnimations();
    CommandLibrary::CommandEnumerator PlayStorm();
    CommandLibrary::CommandEnumerator PlayLuckyStreak();
    bool IsIntroHeldUp() const;
    void ShowHighlight();
    void ShowCombo();
    void Finish();

    Engine::Handle<GameController> controller;
    std::optional<int> snowGlobeRetryCount;
    bool isBoardThere = false, playingStartAnim = true;
    CommandLibrary::Token intro;   // no tile takes a tap meanwhile
};

}  // namespace Corvex::Zuzivaz
