#pragma once

#include <vector>

#include "engine/core/Object.h"
#include "game/foundation/commands/Holders.h"
#include "game/play/controller/MovePlayback.h"
#include "game/play/views/TrunkTileView.h"

namespace Corvex::Zuzivaz {

class GameController;

// Shows the effects of power-ups, special tiles and boosters. In names, "special" means any of them.
class PowerUpPlayback : public Engine::Object {
public:
    explicit PowerUpPlayback(GameController& controller) : controller(controller) {}

    void PlaySpecialResult(const SpecialResult& result);   // afterwards, earlier matches can't be undone
    void EnqueueShuffle();
    void AddHighlightBoost();
    void RecreateTiles();   // recreates all tiles on the screen from the model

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
    float GetStormDurationFactor(int index, int count) const;
    void BeginMatches();
    using Matches = std::vector<MatchResultRef>;
    void PlayMatch(const Matches& matches, int index, const MovePlayback::BySpecial& special);
    void EndMatches();

    CommandLibrary::CommandEnumerator Shuffle();
    void StoreLuggageInTrunks();
    void OnShuffledTilesMovedIn();
    void OnBoosterTilesSwitched();

    Engine::Handle<GameController> controller;
    // Open trunks and their content, kept while the tiles on the screen are recreated.
    std::vector<std::pair<TilePosition, TrunkViewData>> trunkData;
    bool playingStormEffects = false;
    CommandLibrary::Token shuffleBlock, highlightBlock;   // ignore taps on tiles while the tiles fly in, or are highlighted
    CommandLibrary::Token cameraUse;            // keeps the effects camera on while tiles are shuffled
    CommandLibrary::Token disabledPowerUps;      // lets the power-ups look disabled meanwhile
};

}  // namespace Corvex::Zuzivaz
