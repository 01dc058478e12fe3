#pragma once

#include "engine/core/Object.h"
#include "game/board/content/LevelContext.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/popups/framework/PopupData.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex::Zuzivaz {

class LevelData;

// A won level, and what has changed for the player. Gifts that are opened later are added to `progress`.
struct WinPuData : PopupDataBase {
    Engine::Handle<ILevelStartLocation> levelStarter;
    ProgressStruct progress;
    std::shared_ptr<LevelData> level;
    std::shared_ptr<LevelContext> levelContext;
    LevelResultData levelResult;
    bool wasFirstWinOfLevel = false;
    int winCount = 0;
    int playedTileSetId = 0;

    bool IsOfTileSet() const { return dynamic_cast<const TileSetLevelContext*>(levelContext.get()) != nullptr; }
    bool IsEOC() const { return dynamic_cast<const EOCLevelContext*>(levelContext.get()) != nullptr; }
    bool IsOfMap() const { return !IsOfTileSet() && !IsEOC(); }
};

}  // namespace Corvex::Zuzivaz
