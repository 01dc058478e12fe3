#pragma once

#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class LevelMapBehaviour;

namespace Zuzivaz {
class ILevelStartLocation;
class LevelData;
struct LevelContext;
struct TileSetData;
}  // namespace Zuzivaz

// The way from the map into a level: the popup before it, or the one for who has no life left; then, behind the bushes, the
// board is laid out.
class LevelEntry : public Engine::Component {
public:
    using LevelRef = std::shared_ptr<Zuzivaz::LevelData>;
    using ContextRef = std::shared_ptr<Zuzivaz::LevelContext>;

    void ShowPlayPU(LevelRef level, ContextRef context, bool force);   // forced: also while the map is busy
    bool PlayCurrentLevel();
    void PlayWorldLevel(int levelIndex);        // or what opens the gate before it
    static int CalculateWatermarkCount(const Zuzivaz::LevelData& level, const Zuzivaz::LevelContext& context);

    // The way itself, for events too: the bushes close and the selected tile set is loaded, the map makes room for the board,
    // and the level starts. Without a tile set the player keeps what he has paid, and the way back is the caller's.
    using TileSet = std::shared_ptr<const Zuzivaz::TileSetData>;
    static CommandLibrary::CommandEnumerator LoadTileSet(std::shared_ptr<TileSet> tileSet, LevelRef level, ContextRef context);
    static void RunOnWay(CommandLibrary::CommandEnumerator way, LevelRef level, ContextRef context);
    CommandLibrary::CommandEnumerator MakeRoomForBoard();
    static void PrepareTileSetToChoose();
    void StartLevel(Engine::Handle<Zuzivaz::ILevelStartLocation> from, TileSet tileSet, LevelRef level, ContextRef context);

    // The level that was entered, until the way back from it is over; and the gate at which the player stood then, or -1.
    std::optional<int> levelIndex;
    int lastProgressAtGateIndex = -1;

protected:
    void OnCreate() override;

private:
    LevelMapBehaviour& GetMap() const;
    void ShowMissingHearts(LevelRef level, ContextRef context);
    static void Cancel(const Zuzivaz::LevelData& level, Zuzivaz::LevelContext& context);
    void EnterLevel(LevelRef level, ContextRef context, Attention way);
    CommandLibrary::CommandEnumerator Enter(LevelRef level, ContextRef context, Attention way);
};

}  // namespace Corvex
