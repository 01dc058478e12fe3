#pragma once

#include "engine/text/Text.h"
#include "game/board/content/LevelContext.h"
#include "game/play/popups/LosingContent.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {

enum class LeaveLevelType;

namespace Zuzivaz {

class GameController;
class HardLook;
class ILevelStartLocation;
class LosingContentArea;
class LostHeart;

struct FailPUData : PopupDataBase, LosingContent {
    Engine::Handle<GameController> gameController;
    Engine::Handle<ILevelStartLocation> levelStarter;
    LevelResultData levelResult;
};

// Ends a lost level. The player tries it again, from the popup before it, or goes back to where he came from.
class PopupFail : public PopupBase {
public:
    void ClosePU() override;
    bool HasBGEffect() const override { return false; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void OnRestart();
    static void Retry(std::shared_ptr<FailPUData> lost);
    static void Leave(const FailPUData& lost, LeaveLevelType type);
    static void LoseRace(std::function<void()> andThen);

    Engine::Handle<Engine::Text> heartsText;   // lives that are left
    Engine::Handle<LostHeart> heart;
    Engine::Handle<Engine::Button> againButton, exitButton;   // a level of the tile festival is gone: that has the latter
    Engine::Handle<Engine::Text> contentWarningText;          // shown if nothing else is lost
    Engine::Handle<LosingContentArea> losingContentArea;
    Engine::Handle<HardLook> look;
    Engine::Handle<Engine::Transform> ranking;

    std::shared_ptr<FailPUData> failPUData;
    bool isClosing = false;   // the first way out counts
};

}  // namespace Zuzivaz
}  // namespace Corvex
