#pragma once

#include <string>

#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/ErrorType.h"
#include "game/popups/framework/OpenFlags.h"
#include "game/popups/framework/PopupData.h"
#include "game/popups/pool/PoolableBehaviour.h"
#include "game/widgets/help/HelpPuType.h"
#include "game/words/PopupShopReason.h"

namespace Engine {
class Button;
class Canvas;
class CanvasGroup;
class SortingGroup;
}

namespace Corvex {

class InterfaceCurrency;
class SpriteGroup;

namespace Popup {
class PopupManager;
}

namespace AnalyticsDataDispatching {
struct AnalyticsNavigationData;
}

namespace Zuzivaz {

// A popup, which only Popup::PopupManager opens and closes. It comes from the pool, is filled by UpdatePopup, and then
// shown. A new one needs little:
//
// - its template, which extends Popup and bears the name of the class;
// - its data, derived from PopupDataBase, if it is opened with any;
// - UpdatePopup, which shows them;
// - buttons. Those whose names contain CloseButton or CloseBG close it, and the phone's back button presses the first.
class PopupBase : public PoolableBehaviour {
public:
    using PopupDataBase = Zuzivaz::PopupDataBase;

    std::function<void()> onClose;        // runs once for each opening, when it has gone
    std::function<void()> onSeen;         // when he closes or answers it; not if another popup sweeps it away
    std::function<void()> onBackButton;
    bool hidesPreviousPus = false;        // moves those below it out of view

    virtual void ClosePU() { Close(); }            // what its close button does, and the phone's back button
    void Close(std::function<void()> next = {});   // once it lies on top; then something else may follow
    void MarkSeen();                               // also when what he has chosen sweeps it away
    virtual void SetButtonsInteractable(bool interactable);
    bool GetIsUnclearable() const { return isUnclearable; }
    bool GetStartedAsAutoPu() const { return startedAsAutoPu; }

    void ConfirmAutoPopup() { SetAutoPopupConfirmation(true); }   // the player agreed, for this version of the game
    void DeConfirmAutoPopup() { SetAutoPopupConfirmation(false); }
    CommandLibrary::CommandEnumerator OpenShopWithWiggleAnimation(PopupShopReason reason,
                                                                  std::function<void()> afterAction,
                                                                  int missedPrice = 0);   // at which his gold shakes

    // How it differs from others.
    virtual float GetBgAlpha() const { return 0.26f; }   // how much darker the screen behind it becomes
    virtual bool GetUseBackgroundImage() const { return true; }
    virtual bool GetUseOwnAnimateOpen() const { return false; }   // OnUseOwnAnimateOpen moves it in
    virtual bool GetPlayOpenSound() const { return true; }
    virtual bool GetPlayCloseSound() const { return true; }
    virtual int GetUsedCanvasLayers() const { return 4; }         // sorting orders that it takes up
    virtual bool HasBGEffect() const { return true; }
    virtual bool GetActivateAllButtonsOnOpen() const { return true; }
    virtual bool IsHelpOnTheRight() const { return false; }       // where its help button stands

    // What the manager asks of it, in this order.
    virtual ErrorType CheckOpenConditions(const PopupData& data) { return ErrorType::None; }
    virtual void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) { onComplete(); }
    void PreparePopup(const PopupData& data, Popup::OpenFlags flags);
    virtual void Show(const std::string& currentScreen);
    virtual void SetSorting(int order);
    virtual void OnUseOwnAnimateOpen() {}
    virtual void OnLeaving();   // it lies on top, and closes now
    void InitHelp(Engine::Button& helpPrefab);
    void TryBackButtonTrigger();
    virtual void ReleaseAssets() {}
    virtual void Hide();

    void LockWhileArriving(float seconds);   // or a second tap on what opened it would choose something

    HelpPuType GetHelpPuType() const { return helpPuType; }
    void Restore() override {}
    void Describe(Engine::Fields& fields) override;

protected:
    virtual void UpdatePopup(const PopupData& newData) {}
    virtual void OnCloseButton() { ClosePU(); }
    virtual void FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& data) {}

    // Called by its animation.
    virtual void OnCloseAnimationStarted();
    virtual void OnFadedIn() {}
    virtual void OnFadedOut() {}

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    void TriggerTrackingEvent(const std::string& currentScreen);
    Engine::Routine PlayCurrencyBarIntroAnimation(bool animateCurrencyBar);

    // The data as the record that the popup wants; none, and a warning, if it got another.
    template <class Record>
    static std::shared_ptr<Record> Expect(const PopupData& data) {
        auto record = data.As<Record>();
        if (!record) WarnOfData(typeid(Record));
        return record;
    }

    Engine::Handle<InterfaceCurrency> currencyBar;
    bool interactable = true;   // the last word of SetButtonsInteractable

private:
    static void WarnOfData(const std::type_info& expected);
    void SetAutoPopupConfirmation(bool isConfirmed);
    Engine::Routine Arrive(float seconds);
    void RefreshButtons();
    void PlaceHelpButton(Engine::Transform& place) const;
    void ShowHelp();

    Engine::Handle<Engine::Canvas> canvas;
    Engine::Handle<Engine::CanvasGroup> group;
    Engine::Handle<Engine::SortingGroup> sorting;
    Engine::Handle<SpriteGroup> spriteGroup;
    HelpPuType helpPuType = HelpPuType::None;
    Engine::Handle<Engine::Button> helpButton;

    std::string autoPopupType;
    friend class Popup::PopupManager;
    enum class Phase {
        Away,
        Expected,   // somebody wants it to open
        Open,       // from when it is filled
        Leaving,    // as soon as nothing lies above it
    };
    Phase phase = Phase::Away;
    bool isUnclearable = false;
    bool startedAsAutoPu = false;
    bool isArriving = false;
    Engine::RunningRoutine arrival;
};

}  // namespace Zuzivaz
}  // namespace Corvex
