#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "game/board/model/GameModel.h"

namespace Corvex::Zuzivaz {

// Chooses the faces of the tiles so that the board can be cleared. For this, it plays the board to the end without looking at
// faces, and gives the two tiles of each move a pair of matching faces. The same moves then also clear the real board.
//
// If no two free tiles are left, or if BoardOptions doesn't ask for a solvable board, a move can use blocked tiles. The board may
// then be unsolvable.
class FaceDeal {
public:
    FaceDeal(GameModel& board, const LevelData& levelData, const BoardOptions& options,
             std::vector<TileTypeTuple> pairs, Helper::Random& random);

    std::unordered_map<TilePosition, FaceType> Play();   // returns the face for each position; the board is empty afterwards

    bool IsSolvable() const { return isSolvableSoFar; }
    int GetRemovableTiles() const { return removableTiles; }   // number of tiles that can certainly be removed

private:
    struct DealtFace {
        TilePosition position;
        FaceType face;
    };
    struct Move {
        MatchableTileRef tile1, tile2;
    };

    using Group = std::vector<DealtFace*>;

    void RemoveTilesThatKeepFace();
    void RemoveTilesWithoutPartner();
    int RemoveAll(TileList (*find)(const GameModel&), bool countsAsRemovable);
    void CheckIfStillSolvable();
    Move ChooseMove();
    std::optional<Move> FindFreePair();
    MatchableTileRef ChooseTile(const FaceLookup::Tiles& tiles, int caseInErrorText);
    void RemovePair();
    std::vector<Group> GroupMatchingFaces();
    void VaryFaces();

    GameModel& board;
    const LevelData& levelData;
    const BoardOptions& options;
    std::vector<TileTypeTuple> pairs;
    Helper::Random& random;

    std::vector<DealtFace> faces;
    bool isSolvableSoFar = true;
    int removableTiles = 0;
};

}  // namespace Corvex::Zuzivaz
