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

// Shown after a lost level. Players can try again, or return to the place where they started the level.
class PopupFail : public PopupBase {
public:
    void ClosePopup() override;
    bool HasBGEffect() const override { return false; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowLives();
    void ShowRanking();
    void OnRestart();
    static void OfferLives(std::shared_ptr<FailPUData> lostLevel);
    static void Retry(std::shared_ptr<FailPUData> lostLevel);
    static void Leave(const FailPUData& lostLevel, LeaveLevelType type);
    void ShowLostRegatta(std::function<void()> andThen);

    Engine::Handle<Engine::Text> heartsText;   // number of lives left
    Engine::Handle<LostHeart> heart;
    // exitButton is for levels of the tile set event, which can't be repeated.
    Engine::Handle<Engine::Button> againButton, exitButton;
    Engine::Handle<Engine::Text> nothingLostText;   // shown if losingContentArea is empty
    Engine::Handle<LosingContentArea> losingContentArea;
    Engine::Handle<HardLook> look;
    Engine::Handle<Engine::Transform> ranking;

    std::shared_ptr<FailPUData> failPUData;
    bool isClosing = false;   // further taps are ignored
};

}  // namespace Zuzivaz
}  // namespace Corvex
