#pragma once

#include "engine/text/Text.h"
#include "game/board/content/LevelContext.h"
#include "game/play/popups/LosingContent.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class GameController;
class ILevelStartLocation;

struct FailPUData : PopupDataBase, LosingContent {
    Engine::Handle<GameController> gameController;
    Engine::Handle<ILevelStartLocation> levelStarter;
    LevelResultData levelResult;
};

// Ends a lost level, and leaves it.
class PopupFail : public PopupBase {
public:
    void ClosePU(int closeLevel = 0) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> heartsText;   // lives that are left
    Engine::Handle<ILevelStartLocation> levelStarter;
};

}  // namespace Corvex::Zuzivaz
