#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/events/BattlePassState.h"
#include "game/events/pass/BattlePassArt.h"
#include "game/events/pass/BattlePassLifecycle.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/state/ports/IBattlePass.h"
#include "game/store/page/ICityPass.h"

namespace Corvex {

class BattlePassSetting;
struct BattlePass;
struct Bundle;

// The monthly city pass. Players earn points by winning levels, and the points raise them from stage to stage. Each stage has a
// free reward, and a second reward for players with the golden ticket.
//
// In this class, a `level` is the number of a stage, counted from 0. The points start again from 0 in each stage.
class BattlePassManager : public Engine::Component, public IBattlePass, public ICityPass {
public:
    using ImgType = BattlePassAddressableImgType;

    static Engine::Handle<BattlePassManager> GetInstance();

    Engine::Event<> onGoldenActivePopupClose;   // the player has bought the golden ticket, and closed the popups about it
    Engine::Event<> onAddressableReady;         // the art of the pass is loaded

    // State and progress
    BattlePassState GetBPState() const { return state; }
    void UpdateState();
    static const BattlePass* GetBPConfig();
    static bool HasBattlePass() { return GetBPConfig() != nullptr; }
    bool HasEnded() const;
    Extension::TimeSpan GetRemainTimeSpan() const;
    std::string GetRemainingTimeText() const override;
    int GetBPMaxLevel() const;
    std::vector<int> GetPointsRequired() const;   // points from each stage to the next; 0 for the last stage
    int GetPointsRequired(int level) const;       // 0 for the last stage, and for stages that don't exist
    int GetCurrentLevel() const override;
    int GetCollectedPoints() const;
    bool IsGolden() const;

    // Points
    int CalculatePoints(int retry, bool isMarkedHard, const BattlePass* pass = nullptr) const;   // null means the current pass
    void AddCollectedPoints(int amount);
    int TakeAddedPointsOnMapReturn() { return std::exchange(pointsOfLastLevel, 0); }   // points from the level just played

    // The points and the stage that a progress bar showed the last time. The bar animates from there to the current values. The bar
    // on the pass's page has its own values, which are saved.
    void SaveShownProgress(BattlePassProgressType progressType);
    int GetLastPointInGame() const { return lastPointInGame; }
    int GetLastLevelInGame() const { return lastLevelInGame; }
    int GetPointsSeenOnPage() const;
    int GetLevelSeenOnPage() const;
    int GetPointsAddedSincePage() const;

    // The pass's page
    void OpenBattlePassPage();
    bool ReceiveReward(int level, bool isGoldenReward, bool isBrand, const Engine::SceneObject& buttonObj);
    int GetAvailableRewardsAmount() const;

    // The golden ticket. Players can't buy it after the pass has ended. But a payment may arrive late, so EnableGoldenPass()
    // accepts it until the last rewards have been granted.
    bool EnableGoldenPass(const std::string& purchasedId) override;
    bool IsPurchasable() const override { return state == BattlePassState::Running && !IsGolden(); }
    void ShowTicketPurchase() override;
    void AfterEnableGoldenPassPopup();

    // Starts or ends a pass. Call this when the player is on the map.
    CommandLibrary::CommandEnumerator CheckNewBattlePass() { return lifecycle.Check(); }
    CommandLibrary::CommandEnumerator StartUnannounced() { return lifecycle.StartUnannounced(); }

    // Art
    void LoadArt();
    bool IsAddressableReady() const { return art.IsReady(); }
    Engine::SpriteRef LoadImages(ImgType type) const { return art.Find(type); }
    bool HasAddressableKey(ImgType type) const { return art.Has(type); }
    void ForgetImages() { art.Forget(); }

protected:
    void OnCreate() override;
    void OnStart() override { LoadArt(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override { lifecycle.Update(); }

private:
    using Placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement;

    static BattlePassSetting& GetBPSetting();
    BattlePassState FindState() const;
    void ReachNextStages(BattlePassSetting& pass) const;
    bool Grant(Bundle& reward, int level, bool isGoldenReward, bool isBrand);   // false if the reward has already been granted
    void OfferTicket(Placement placement);
    CommandLibrary::CommandEnumerator ShowNewTicket();

    BattlePassState state = BattlePassState::Idle;
    int lastPointInGame = 0, lastLevelInGame = 0, pointsOfLastLevel = 0;
    BattlePassLifecycle lifecycle{*this};
    BattlePassArt art;
    Engine::RunningRoutine artLoading;
};

}  // namespace Corvex
