#pragma once

#include <unordered_map>
#include <vector>

#include "game/board/model/GameModel.h"

namespace Corvex::Zuzivaz {

// Finds faces with which a board can be cleared. It plays the board to its end without looking at faces, and gives the
// two tiles of each move the two faces of a pair: the same moves then clear the real board.
//
// Where no two tiles are free, any two are taken, and the board may turn out to be unsolvable.
class FaceDeal {
public:
    FaceDeal(GameModel& board, const LevelData& levelData, const BoardOptions& options,
             std::vector<TileTypeTuple> pairs, Helper::Random& random);

    std::unordered_map<TilePosition, FaceType> Play();   // takes every tile off the board

    bool IsSolvable() const { return isSolvable; }
    int GetRemovableTiles() const { return removableTiles; }   // before it ceased to be solvable

private:
    struct DealtFace {
        TilePosition position;
        FaceType face;
    };

    void RemoveWhatNeedsNoPair();
    void RemovePair();
    void SwapEqualGroups();

    GameModel& board;
    const LevelData& levelData;
    const BoardOptions& options;
    std::vector<TileTypeTuple> pairs;
    Helper::Random& random;

    std::vector<DealtFace> faces;
    bool isSolvable = true;
    int removableTiles = 0;
};

}  // namespace Corvex::Zuzivaz
