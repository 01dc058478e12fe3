#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/content/AddressableManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex::Zuzivaz {

class TileSetEventLevelStarter;
class TileSetEventStepView;

// The panel of the tile set event. Each day, the event has three levels, one for each of three random tile sets. Players who win
// all of them get a gift. After playing all three, players can buy three more.
//
// TileSetEventLevelStarter is a component of the same object.
class TileSetEventItem : public Engine::Component, public IAddressesRegister {
public:
    enum class Status { None, Error, LevelsWaiting, GiftWaiting, LevelsPlayed, NoLevels };

    void UpdateStatus();
    Status GetCurrentStatus() const { return currentStatus; }
    static bool IsGiftClaimable();

    void OnMainButtonPressed();
    void BuyOtherLevels();
    void OnShowTileSetProgress(int index);

    const Engine::Handle<Engine::Button>& GetPlayButton() const { return playButton; }
    const Engine::Handle<Engine::Button>& GetRefreshButton() const { return refreshButton; }

    std::set<std::string> GetDynamicAddressesToStay() const override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Look;
    static const Look looks[];

    void SetCurrentStatus(Status status);
    void UpdateEventLevels();
    void LoadIcons();
    void OfferRefresh();
    static bool IsRefreshFree();

    void PlayNextLevel();
    void ClaimGift();
    void OfferOtherLevels();
    void OnLevelsReplaced();
    void PayForOtherLevels();

    void OnFinish(bool hasWon);
    CommandLibrary::CommandEnumerator ShowResult(bool hasWon, CommandLibrary::Token levelInProgress);
    void StartTutorial(bool hasWon, const Attention& attention);

    std::vector<Engine::Handle<TileSetEventStepView>> tileSetEventSteps;
    Engine::SpriteRef stepSuccessMark, stepFailureMark, giftProgressLockMark, giftProgressAchievedMark;
    Engine::Handle<Engine::Text> buttonLabel, eventItemLabel, refreshButtonLabel;
    Engine::Handle<Engine::Button> playButton, refreshButton, completeGift;
    Engine::Handle<Engine::SceneObject> lockedSceneObject;

    Engine::Handle<TileSetEventLevelStarter> levelStarter;
    Status currentStatus = Status::None;
    std::optional<GoldOffer> refreshOffer;     // what three more levels cost; the first time is free
    Engine::RunningRoutine resultAnimation;   // see ShowResult()
};

}  // namespace Corvex::Zuzivaz
