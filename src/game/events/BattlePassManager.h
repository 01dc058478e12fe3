#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/events/BattlePassState.h"
#include "game/events/pass/BattlePassArt.h"
#include "game/events/pass/BattlePassCourse.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/state/ports/IBattlePass.h"
#include "game/store/page/ICityPass.h"

namespace Corvex {

class BattlePassSetting;
struct BattlePass;
struct Bundle;

// The month's city pass. Won levels bring points, and points raise the player from stage to stage. Each stage has a reward for
// everybody, and a second one for whoever holds the golden ticket. Stages count from 0, and points within a stage.
class BattlePassManager : public Engine::Component, public IBattlePass, public ICityPass {
public:
    using ImgType = BattlePassAddressableImgType;

    static Engine::Handle<BattlePassManager> GetInstance();

    Engine::Event<> onGoldenActivePopupClose;     // the player has seen that he holds the ticket now
    Engine::Event<> onAddressableReady;           // the pass's pictures are there

    // Where the player stands
    BattlePassState GetBPState() const { return state; }
    void UpdateState();
    static const BattlePass* GetBPConfig();
    static bool HasBattlePass() { return GetBPConfig() != nullptr; }
    bool HasEnded() const;
    Extension::TimeSpan GetRemainTimeSpan() const;
    std::string GetRemainingTimeText() const override;
    int GetBPMaxLevel() const;
    std::vector<int> GetPointsRequired() const;   // to leave each level; 0 for the last
    int GetPointsRequired(int level) const;       // 0 also for a level that the pass doesn't have
    int GetCurrentLevel() const override;
    int GetColletedPoints() const;
    bool IsGolden() const;

    // Points
    int CalculatePoints(int retry, bool isMarkedHard, const BattlePass* pass = nullptr) const;   // none: the running one
    void AddCollectedPoints(int amount);
    int TakeAddedPointsOnMapReturn() { return std::exchange(addedPointsOnMapReturn, 0); }   // those of the level just left

    // What was seen of them: in a level, for as long as the game runs, and on the pass's page.
    void UpdateLastStateOfProgressBar(BattlePassProgressType progressType);
    int GetLastPointInGame() const { return lastPointInGame; }
    int GetLastLevelInGame() const { return lastLevelInGame; }
    int GetLastPointInPage() const;
    int GetLastLevelInPage() const;
    int GetLastAddedPointsInPage() const;

    // Its page
    void OpenBattlePassPage();
    bool ReceiveReward(int level, bool isGoldenReward, bool isBrand, const Engine::SceneObject& buttonObj);
    int GetAvailableRewardsAmount() const;

    // The golden ticket. Whoever buys one after the end, but before the rest is handed out, has that for it.
    bool EnableGoldenPass(const std::string& purchasedId) override;
    bool IsPurchasable() const override { return state == BattlePassState::InCurrentBattlePass && !IsGolden(); }
    void ShowTicketPurchase() override;
    void AfterEnableGoldenPassPopup();

    CommandLibrary::CommandEnumerator CheckNewBattlePass() { return course.Check(); }   // on the map

    // Its pictures
    void CheckAllAddressables();
    bool IsAddressableReady() const { return art.IsReady(); }
    Engine::SpriteRef LoadImages(ImgType type) const { return art.Find(type); }
    bool HasAddressableKey(ImgType type) const { return art.Has(type); }
    void ForgetImages() { art.Forget(); }

protected:
    void OnCreate() override;
    void OnStart() override { CheckAllAddressables(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override { course.Update(); }

private:
    using Placement = Zuzivaz::BattlePassTicketPurchasePopupData::Placement;

    static BattlePassSetting& GetBPSetting();
    BattlePassState FindState() const;
    bool Grant(Bundle& reward, int level, bool isGoldenReward, bool isBrand);   // once
    void OfferTicket(Placement placement);

    BattlePassState state = BattlePassState::Idle;
    int lastPointInGame = 0, lastLevelInGame = 0, addedPointsOnMapReturn = 0;
    BattlePassCourse course{*this};
    BattlePassArt art;
    Engine::RunningRoutine artLoading;
};

}  // namespace Corvex
