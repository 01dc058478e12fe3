#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/foundation/commands/Holders.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/views/TrunkTileView.h"

namespace Corvex::Zuzivaz {

class GameController;

// Shows what specials do, whether the player used a power-up, took a special tile or brought a booster.
class PowerUpPlayback : public Engine::Object {
public:
    explicit PowerUpPlayback(GameController& controller) : controller(controller) {}

    void PlaySpecialResult(const SpecialResult& result);   // nothing before it can be undone any more
    void EnqueueShuffle();
    void AddHighlightBoost();
    void ShowBoardAnew();   // its tiles move in as the model has them

    bool IsPlayingStormEffects() const { return playingStormEffects; }

private:
    void PlayResult(const BombSpecialResult& result);
    void PlayResult(const StormSpecialResult& result);
    void PlayResult(const DartSpecialResult& result);
    void PlayResult(const HintSpecialResult& result);
    void PlayResult(const ShuffleSpecialResult& result);
    void PlayResult(const ComboSpecialResult& result);
    void PlayResult(const TimeSpecialResult& result);

    CommandLibrary::CommandEnumerator PlayBomb(BombSpecialResult result);
    CommandLibrary::CommandEnumerator PlayStorm(StormSpecialResult result);
    float GetStormMultiplier(int index, int count) const;
    void BeginMatches();
    using Matches = std::vector<MatchResultRef>;
    void PlayMatch(const Matches& matches, int index, const MovePlayback::BySpecial& special);
    void EndMatches();

    CommandLibrary::CommandEnumerator Shuffle();
    void OnShuffledTilesMovedIn();
    void OnBoosterTilesSwitched();

    Engine::Handle<GameController> controller;
    std::vector<std::pair<TilePosition, TrunkViewData>> trunkData;   // of open trunks, while their views are made anew
    bool playingStormEffects = false;
    bool waitingForShuffle = false;
    CommandLibrary::Token newTiles, highlight;   // no tile takes a tap until they are shown
    CommandLibrary::Token specialCam;            // draws the shuffle
};

}  // namespace Corvex::Zuzivaz
