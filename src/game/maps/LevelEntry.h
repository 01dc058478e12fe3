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

// Leads the player from the map into a level. First opens the start popup of the level, or a popup that offers lives if the player
// has none left. Then a curtain of bushes closes, and the level is loaded behind it.
class LevelEntry : public Engine::Component {
public:
    using LevelRef = std::shared_ptr<Zuzivaz::LevelData>;
    using ContextRef = std::shared_ptr<Zuzivaz::LevelContext>;

    void ShowPlayPopup(LevelRef level, ContextRef context, bool force);   // `force`: opens the popup even if the map is locked
    bool PlayCurrentLevel();
    void PlayWorldLevel(int levelIndex);        // if the gate before the level is closed, shows how to open it
    static int ChooseFireflyCount(const Zuzivaz::LevelData& level, const Zuzivaz::LevelContext& context);

    // The steps between the start popup and the level. TileSetEventLevelStarter also uses them. If LoadTileSetBehindCurtain()
    // fails, it leaves `result` null and gives back the boosters that the player has chosen. The caller then has to return to the
    // map.
    using TileSetRef = std::shared_ptr<const Zuzivaz::TileSetData>;
    static CommandLibrary::CommandEnumerator LoadTileSetBehindCurtain(std::shared_ptr<TileSetRef> result, LevelRef level,
                                                                      ContextRef context);
    static void RunEntry(CommandLibrary::CommandEnumerator steps, LevelRef level, ContextRef context);
    CommandLibrary::CommandEnumerator MakeRoomForBoard();
    static void PreloadTileSetToChoose();
    void StartLevel(Engine::Handle<Zuzivaz::ILevelStartLocation> from, TileSetRef tileSet, LevelRef level, ContextRef context);

    std::optional<int> levelIndex;   // the level that the player has entered; empty again after the map has shown its results

protected:
    void OnCreate() override;

private:
    LevelMapBehaviour& GetMap() const;
    void ShowMissingHearts(LevelRef level, ContextRef context);
    static void Cancel(const Zuzivaz::LevelData& level, Zuzivaz::LevelContext& context);
    void EnterLevel(LevelRef level, ContextRef context, Attention attention);
    CommandLibrary::CommandEnumerator Enter(LevelRef level, ContextRef context, Attention attention);
};

}  // namespace Corvex
