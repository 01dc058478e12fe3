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

// Base class of all popups. Only Popup::PopupManager opens and closes them: it takes a popup from the pool, calls
// UpdatePopup(), and shows it. A new popup needs:
//
// - a template that extends "Popup" and has the same name as the class
// - a data struct derived from PopupDataBase, if the popup needs parameters
// - an override of UpdatePopup() that displays the data
// - a button that closes the popup. Its name must contain "CloseButton" or "CloseBG". The device's back button presses it.
class PopupBase : public PoolableBehaviour {
public:
    using PopupDataBase = Zuzivaz::PopupDataBase;

    std::function<void()> onClose;        // called once after the popup has disappeared
    std::function<void()> onSeen;         // called when the player closes or answers the popup; see PopupDataBase
    std::function<void()> onBackButton;
    bool hidesPopupsBelow = false;        // if true, popups below this one move off the screen
    bool comesBack = true;                // if false, this popup stays hidden after another one has moved it off the screen

    virtual void ClosePopup() { Close(); }            // called by the close button and the device's back button
    // Closes the popup as soon as no other popup covers it. Then calls `next`.
    void Close(std::function<void()> next = {});
    // Calls onSeen now. Use this before opening another popup that replaces this one.
    void MarkSeen();
    virtual void SetButtonsInteractable(bool interactable);
    bool BlocksOtherPopups() const { return blocksOtherPopups; }
    bool HasOpenedByItself() const { return hasOpenedByItself; }

    // Call ConfirmAutoPopup() when the popup needn't open by itself any more, for example because the player has done what it asks
    // for. This only has an effect if the configuration sets `ignoreIfConfirmed`. With `reactivateOnNewVersion`, the popup opens
    // again in the next version of the game.
    void ConfirmAutoPopup() { SetAutoPopupConfirmation(true); }
    void DeConfirmAutoPopup() { SetAutoPopupConfirmation(false); }

    // Opens the shop. If the player has less gold than `price`, the gold counter shakes first.
    CommandLibrary::CommandEnumerator OpenShopWithWiggleAnimation(PopupShopReason reason,
                                                                  std::function<void()> afterAction,
                                                                  int price = 0);

    // Override these functions to change the popup's appearance and behaviour.
    virtual float GetBgAlpha() const { return 0.26f; }   // opacity of the dark background behind the popup
    virtual bool GetUseBackgroundImage() const { return true; }
    virtual bool GetUseOwnAnimateOpen() const { return false; }   // if true, OnUseOwnAnimateOpen() plays the opening animation
    virtual bool GetPlayOpenSound() const { return true; }
    virtual bool GetPlayCloseSound() const { return true; }
    virtual int GetUsedCanvasLayers() const { return 4; }         // number of sorting orders that the popup needs
    virtual bool HasBGEffect() const { return true; }
    virtual bool GetActivateAllButtonsOnOpen() const { return true; }
    // If true, the help button is at the top right instead of the top left.
    virtual bool IsHelpOnTheRight() const { return false; }

    // Called by PopupManager, in this order.
    virtual ErrorType CheckOpenConditions(const PopupData& data) { return ErrorType::None; }
    virtual void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) { onComplete(); }
    void PreparePopup(const PopupData& data, Popup::OpenFlags flags);
    virtual void Show(const std::string& currentScreen);
    virtual void SetSorting(int order);
    void InitHelp(Engine::Button& buttonTemplate);
    virtual void OnUseOwnAnimateOpen() {}
    virtual void OnLeaving();   // called when the closing animation starts
    virtual void ReleaseAssets() {}
    virtual void ReturnToPool();

    void TryBackButtonTrigger();   // called when the player presses the device's back button
    void LockWhileArriving(float seconds);   // prevents a double tap from pressing a button in the new popup

    HelpPuType GetHelpPuType() const { return helpPuType; }
    void Restore() override {}
    void Describe(Engine::Fields& fields) override;

protected:
    virtual void UpdatePopup(const PopupData& newData) {}
    virtual void OnCloseButton() { ClosePopup(); }
    virtual void FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& data) {}

    // Called by events in the popup's animations.
    virtual void OnCloseAnimationStarted();
    virtual void OnFadedIn() {}
    virtual void OnFadedOut() {}

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

    void TriggerTrackingEvent(const std::string& currentScreen);
    Engine::Routine PlayCurrencyBarIntroAnimation(bool animateCurrencyBar);

    // Casts `data` to the type that the popup expects. Logs a warning and returns null if `data` has a different type.
    template <class Record>
    static std::shared_ptr<Record> Expect(const PopupData& data) {
        auto record = data.As<Record>();
        if (!record) WarnOfData(typeid(Record));
        return record;
    }

    Engine::Handle<InterfaceCurrency> currencyBar;
    bool interactable = true;   // the last value passed to SetButtonsInteractable()

private:
    static void WarnOfData(const std::type_info& expected);
    void SetAutoPopupConfirmation(bool isConfirmed);
    Engine::Routine DisableButtonsFor(float seconds);
    void RefreshButtons();
    void PlaceHelpButton(Engine::Transform& place) const;
    void ShowHelp();

    Engine::Handle<Engine::Canvas> canvas;
    Engine::Handle<Engine::CanvasGroup> group;
    Engine::Handle<Engine::SortingGroup> sorting;   // optional pictures in front of the canvas
    Engine::Handle<SpriteGroup> spriteGroup;
    HelpPuType helpPuType = HelpPuType::None;
    Engine::Handle<Engine::Button> helpButton;

    std::string autoPopupType;   // the popup's name in the configuration of automatic popups
    friend class Popup::PopupManager;
    enum class Phase {
        Closed,      // also if the request was cancelled
        Requested,   // not open yet
        Open,        // filled with data, and visible or about to appear
        Closing,     // closes as soon as no other popup covers it
    };
    Phase phase = Phase::Closed;
    bool blocksOtherPopups = false;   // set by OpenFlags::IsUnclearable
    bool hasOpenedByItself = false;
    bool isHidden = false;   // true if the popup has moved off the screen, also while it is still open
    bool isArriving = false;   // true while the popup moves into view; its buttons are disabled then
    Engine::RunningRoutine arrival;
};

}  // namespace Zuzivaz
}  // namespace Corvex
