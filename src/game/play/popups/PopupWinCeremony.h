#pragma once

#include "engine/text/Text.h"
#include "game/board/content/LevelContext.h"
#include "game/popups/framework/PopupBase.h"
#include "game/state/trees/ProgressStruct.h"

namespace Corvex::Zuzivaz {

class ILevelStartLocation;
class LevelData;
class ScoreBar;

struct WinPuData : PopupDataBase {
    Engine::Handle<ILevelStartLocation> levelStarter;
    ProgressStruct progress;
    std::shared_ptr<LevelData> level;
    std::shared_ptr<LevelContext> levelContext;
    LevelResultData levelResult;
    bool wasFirstWinOfLevel = false;
    int winCount = 0;
    int playedTileSetId = 0;
};

// Celebrates a won level, and leaves it.
class PopupWinCeremony : public PopupBase {
public:
    void ClosePU(int closeLevel = 0) override;
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnFadedIn() override;

private:
    Engine::Handle<Engine::Text> headerText, praiseText;
    Engine::Handle<ScoreBar> scoreBar;
    std::shared_ptr<WinPuData> winPUData;
};

}  // namespace Corvex::Zuzivaz
