#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex::Zuzivaz {

class GameController;
class LevelData;
struct LevelContext;

// Shows a new level: the curtain opens, the tiles fly in, boosters take effect, and then the player can tap tiles.
class LevelStart : public Engine::Object {
public:
    explicit LevelStart(GameController& controller) : controller(controller) {}

    void Begin();
    void Stop() { tapBlock = nullptr; }   // call this if the level ends during the intro
    // For levels that can't start: gives back the player's boosters, and returns to a map.
    static void GiveUp(const LevelData& level, LevelContext& context);
    // How often the player has lost this level. Empty if a win earns no points in the first-wins tournament.
    std::optional<int> GetLossesBeforeFirstWin() const { return lossesBeforeFirstWin; }

private:
    std::optional<int> FindLossesBeforeFirstWin() const;
    CommandLibrary::Token BlockTaps() const;
    CommandLibrary::CommandEnumerator ShowBoard();
    void CountAsStarted() const;
    void Cancel();
    void OnTilesMovedIn();
    void BeginLesson();
    CommandLibrary::CommandEnumerator ShowBoosters();
    CommandLibrary::CommandEnumerator PlayStorm();
    CommandLibrary::CommandEnumerator PlayLuckyStreak();
    bool MustBoostersWait() const;
    bool HasLuckyStreak() const;
    void ShowHighlight();
    void ShowCombo();
    void Finish();

    Engine::Handle<GameController> controller;
    std::optional<int> lossesBeforeFirstWin;
    bool isBoardVisible = false;
    bool isOpening = true;         // true until the curtain is open and the banner about first wins has closed
    CommandLibrary::Token tapBlock;   // taps on tiles are ignored during the intro
};

}  // namespace Corvex::Zuzivaz
