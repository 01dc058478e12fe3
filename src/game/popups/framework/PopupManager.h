#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/ComponentTypes.h"
#include "game/config/liveops/CorvexConfigurable.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/popups/framework/PopupBase.h"
#include "game/popups/framework/SceneTransition.h"
#include "game/popups/framework/UiBlockingQueue.h"
#include "game/widgets/layout/IResizable.h"

namespace Engine {
class Animator;
class Button;
class Camera;
class Canvas;
class Image;
}

namespace Corvex {

class AutoPopupManager;
class ComposedErrorCode;
enum class ErrorCodes : std::int32_t;
class FBFriendsRanking;

namespace UI {
class DownloadProgressBar;
}

namespace Popup {

class Toast;

using Zuzivaz::ErrorType;
using Zuzivaz::HelpPuType;
using Zuzivaz::PopupBase;
using Zuzivaz::PopupData;

// Opens, stacks and closes all popups. Also owns everything else that can cover any screen: spinner, toasts, scene
// transitions and the banners of a level. It is created on first use and survives scene changes.
//
//     popups.ShowPopup<PopupMessage>(OpenFlags::None, data);    // for popups that the player has requested
//     co_yield popups.ShowIfFree<PopupSurvey>();             // for all others: only opens if the player isn't busy
//
// Popups open one at a time, in the order of the calls, each on top of the stack. To close a popup, call PopupBase::Close().
class PopupManager : public Engine::Component, public IBackButtonListener, public Zuzivaz::IResizable {
public:
    using Action = std::function<void()>;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static PopupManager& GetInstance();
    static bool IsNull() { return !instance; }

    // Requests a popup and returns it before it is visible. With `forced`, the popup
    // doesn't wait for other popups that are opening.
    template <class T>
    T& ShowPopup(OpenFlags flags = OpenFlags::None, const PopupData& data = {}, bool forced = false) {
        T& popup = TakePopup<T>();
        ShowPopup(popup, flags, data, forced);
        return popup;
    }
    PopupBase& ShowPopup(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced = false);

    // Returns an inactive popup that can be passed to ShowPopup().
    template <class T>
    T& TakePopup() { return dynamic_cast<T&>(TakePopup(Engine::ComponentTypes::GetName(typeid(T)))); }
    PopupBase& TakePopup(std::string_view type);

    // Opens the popup without waiting for other popups that are opening. The command ends when the popup has closed. If
    // the popup can't open, the command ends when the error message has closed.
    template <class T>
    CommandEnumerator ShowPopupAndWait(PopupData data = {}, OpenFlags flags = OpenFlags::None) {
        return ShowPopupAndWait(TakePopup<T>(), std::move(data), flags);
    }
    CommandEnumerator ShowPopupAndWait(Engine::Handle<PopupBase> popUp, PopupData data = {},
                                       OpenFlags flags = OpenFlags::None);
    template <class T>
    void ShowPopupWithoutWaiting(PopupData popupData = {}, OpenFlags flags = OpenFlags::None) {
        Run(ShowPopupAndWait<T>(std::move(popupData), flags));
    }

    // For popups that the player hasn't requested, such as news, offers and questions. Loads the popup in the background, and
    // opens it if the player isn't busy on the map at that moment. The command ends when the popup has closed.
    //
    // If the player is busy, the answer is false, the popup is discarded, and none of the callbacks in `data` is
    // called. The caller can then try again later. If the popup itself refuses to open (see CheckOpenConditions()), the
    // answer is true, because there is no reason to try again.
    template <class T>
    CommandLibrary::CommandWithAnswer ShowIfFree(PopupData data = {}, OpenFlags flags = OpenFlags::None) {
        return ShowIfFree(TakePopup<T>(), std::move(data), flags);
    }
    CommandLibrary::CommandWithAnswer ShowIfFree(Engine::Handle<PopupBase> popup, PopupData data = {},
                                                 OpenFlags flags = OpenFlags::None);
    static inline int unrequestedCount = 0;   // how many popups have opened in this way

    // Like ShowIfFree(), but if the player is busy, the popup opens later. For popups that the player must see, for
    // example because they contain a gift.
    template <class T>
    CommandEnumerator ShowWhenFree(PopupData data = {}) {
        if (!(co_yield ShowIfFree<T>(data))) EnqueueUiBlockingCommands(ShowWhenFree<T>(data));
    }

    // Closes the popup as soon as no other popup covers it, and calls `next` when it has disappeared. Does nothing, and
    // never calls `next`, if the popup is already closing or closed. If the popup hasn't opened yet, the opening is cancelled.
    void Close(PopupBase& popup, Action next = {});
    void ClosePopup(Action finishAction = {});   // closes the popup on top, unless a popup is closing already
    void ClearAllStack() { Run(ClearStacks()); }

    static bool IsOpening() { return opening.IsHeld(); }
    static bool IsClosing() { return closing.IsHeld(); }
    static bool IsAnimating() { return IsOpening() || IsClosing(); }
    bool HasOpenPopup() const { return !popupStack.empty() || IsOpening() || GetInPlaneTransition(); }
    bool IsExpectingPopup() const { return IsOpening() || queued.IsHeld(); }   // true if a popup is opening or queued
    // True if a popup is open or requested, a lesson is running, or a spinner, an ad or another app covers the game.
    bool IsPlayerBusy() const;
    // True if the player isn't busy, and no popup, transition or reward is moving.
    bool IsIdle() const;
    bool HasBlockingPopup() const;   // true if an open popup allows no others, for example "Please update the game"
    bool IsClear() const { return popupStack.empty(); }

    Engine::Handle<PopupBase> GetCurrentPopup() const { return popupStack.empty() ? nullptr : popupStack.back(); }
    std::string GetCurrentPopupName() const;    // empty if no popup is open
    std::string GetStackedPopupNames() const;   // from top to bottom, for example "PopupYesNo, PopupPause"
    template <class T> Engine::Handle<T> GetPopup() const { return Find<T>(popupStack); }

    static inline Engine::Event<> firstPopupOpening, lastPopupClosing;

    // The configuration has its own names for automatic popups, for example "NoAds" for the class PopupNoAds.
    // GetAutoPopup() returns a popup for such a name, and GetAutoPopupNameByType() returns the name of a popup.
    Engine::Handle<PopupBase> GetAutoPopup(std::string_view popupType);
    static std::string GetAutoPopupNameByType(const PopupBase& popup);

    // Opens the automatic popups that are configured for this occasion, one after another. levelEndgameState has no effect.
    CommandEnumerator ShowAutoPopups(Placements occasion, std::optional<LevelEndgameState> levelEndgameState = {},
                                     Action afterAction = {});
    CommandEnumerator ShowAutoPopup(AutoPopup autoPopup, Placements occasion);

    // Fade the dark background behind the popup on top.
    void FadeInBackgroundImage(const PopupBase& popup);
    void FadeOutBackgroundImage();

    // Queues commands that lock the level map while they run. If `name` isn't empty, the commands are ignored while
    // others with the same name are queued or running.
    void EnqueueUiBlockingCommands(CommandEnumerator commands, std::string name = {}) {
        blockingQueue->Enqueue(std::move(commands), std::move(name));
    }
    bool HasUiBlockingCommands() const { return blockingQueue->IsWaiting(); }
    void FlushUiBlockingCommands() { blockingQueue->Flush(); }
    void InjectLevelMap(Engine::Handle<ILevelMap> map) { blockingQueue->levelMap = map; }
    const Engine::Handle<ILevelMap>& GetLevelMap() const { return blockingQueue->levelMap; }
    bool PlayCurrentLevel();

    // Transitions cover the screen while scenes change. Popups wait while TransitionType::Plane covers the screen.
    void TransitionIn(TransitionType type, Action onMovedIn = {}) { transition->In(type, std::move(onMovedIn)); }
    void TransitionOut(Action onTransitionOut = {}) { transition->Out(std::move(onTransitionOut)); }
    CommandEnumerator WaitForTransitionIn(TransitionType type) { return transition->WaitForIn(type); }
    CommandEnumerator WaitForTransitionOut() { return transition->WaitForOut(); }
    [[nodiscard]] CommandLibrary::Token BeginSceneChange() { return transition->BeginSceneChange(); }   // see SceneTransition
    bool IsCovered() const { return transition->IsCovered(); }   // true if the transition covers the whole screen
    bool GetInPlaneTransition() const { return transition->IsInPlaneTransition(); }
    bool IsInTransition() const { return transition->GetObject().IsActive(); }   // true for all transition types, from start to end
    void SetTransitionOverPopups(bool isOverPopups);

    void ShowToast(const std::string& text, int ignoreCharCount = 0);   // visible for as long as it takes to read the text
    bool IsShowingToast() const;
    // Shows a spinner above everything else and blocks all touches while the token is held.
    [[nodiscard]] CommandLibrary::Token ShowSpinner() { return spinnerHolders.Hold(); }
    bool GetShowSpinner() const { return spinnerHolders.IsHeld(); }
    void OnSpinnerClicked() { spinnerClicked(); }
    static inline Engine::Event<> spinnerClicked;
    // Calls onTapAction when the player taps anywhere outside of popups. Unused.
    void ListenForTapAnywhere(Action onTapAction, bool disableAfter);

    void ShowHelpPopup(HelpPuType helpPuType);
    PopupBase& ShowErrorPopup(ErrorType errorType);
    PopupBase& ShowServerUnreachable(ErrorCodes errorCode);
    PopupBase& ShowServerUnreachable(const ComposedErrorCode& errorCode);
    // Calls `show`, which opens a message. If it would interrupt a level, waits until the player is back on the map. For answers
    // that can take several seconds.
    void ShowOutsideLevels(Action show);

    // Banners appear above everything else during a level, and close automatically.
    void ShowStageBanner(const std::string& text, bool doSlow);
    CommandEnumerator ShowStageBannerFirstWin(int retryCount);

    void UpdateLayers() { haveChildrenChanged = true; }   // call this after adding objects to an open popup
    bool OnGoogleBackButtonPressed() override;
    void ResizeUI() override;

    Engine::Transform& GetPopupParent() const { return *popupParent; }
    const Engine::Handle<Engine::Camera>& GetPopupCamera() const { return popupCamera; }
    const Engine::Handle<Engine::Image>& GetBackgroundImage() const { return backgroundImage; }
    const Engine::Handle<UI::DownloadProgressBar>& GetDownloadProgressBar() const { return downloadProgressBar; }
    const Engine::Handle<AutoPopupManager>& GetAutoPopupManager() const { return autoPopupManager; }
    const Engine::Handle<FBFriendsRanking>& GetFBFriendsRanking() const { return fBFriendsRanking; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { StartRoutine(Zuzivaz::ResizeInNextFrame(*this)); }
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnChildrenChanged() override { UpdateLayers(); }

private:
    using Stack = std::vector<Engine::Handle<PopupBase>>;   // the last popup is on top

    static constexpr int baseSorting = 30000;

    // Returns the topmost popup of the class T, or null. Popups of derived classes don't count.
    template <class T>
    static Engine::Handle<T> Find(const Stack& stack) {
        const auto isOfClass = [name = Engine::ComponentTypes::GetName(typeid(T))](const auto& popup) {
            return popup->GetTypeName() == name;
        };
        const auto found = std::find_if(stack.rbegin(), stack.rend(), isOfClass);
        return found == stack.rend() ? nullptr : dynamic_cast<T*>(found->Get());
    }

    // The result of TryToOpen(): the requested popup, or the message that explains why it can't open, or null.
    struct Answer {
        Engine::Handle<PopupBase> popup;
        Engine::RunningRoutine opening;
    };
    Answer TryToOpen(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced);
    Answer Refuse(PopupBase& popup, const Action& callback);
    Engine::RunningRoutine Run(CommandEnumerator commands);
    Engine::RunningRoutine RunOpening(CommandEnumerator commands, Engine::Handle<PopupBase> popup, PopupData data);

    CommandEnumerator Open(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, bool forced);
    CommandEnumerator OpenIfFree(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, std::shared_ptr<bool> wasFree);
    bool MustWaitToOpen(bool forced) const;
    CommandEnumerator LoadWithSpinner(Engine::Handle<PopupBase> popup, PopupData data);
    CommandEnumerator HoldTaps(Engine::Handle<PopupBase> popup);
    CommandEnumerator ShowSpinnerWhileLoading(Engine::Handle<PopupBase> popup, Engine::RunningRoutine loading);
    CommandEnumerator Present(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, CommandLibrary::Token opening);
    CommandEnumerator Load(Engine::Handle<PopupBase> popup, PopupData data);
    bool Prepare(PopupBase& popup, const PopupData& data, OpenFlags flags);
    CommandEnumerator Push(Engine::Handle<PopupBase> popup);
    void HideOpenPopups();
    CommandEnumerator MoveIn(Engine::Handle<PopupBase> popup);

    CommandEnumerator CloseOnTop(Engine::Handle<PopupBase> popup, std::shared_ptr<Action> next);
    void CloseAfterError(Engine::Handle<PopupBase> popup, Action next);
    CommandEnumerator Pop();
    CommandLibrary::CommandDelegate BringBackHiddenPopups();
    CommandEnumerator ClearStacks();
    void StartMovingOut(PopupBase& popup, bool staysOnStack);
    Engine::Routine AfterClose(Engine::Handle<PopupBase> popup, bool staysOnStack);
    void PutAway(PopupBase& popup);
    void Drop(PopupBase& popup, const PopupData& data);

    CommandEnumerator ShowBanner(std::string text);
    CommandEnumerator ShowFirstWinBanner(int retryCount);
    CommandEnumerator CloseBanner(Engine::Handle<PopupBase> banner);
    bool MustWaitForBanner() const;

    static bool IsOpen(const PopupBase& popup) {
        return popup.phase == PopupBase::Phase::Open || popup.phase == PopupBase::Phase::Closing;
    }
    bool IsStacked(const PopupBase& popup) const;
    int GetUsedLayers() const;
    void SortInFront(PopupBase& popup);
    void PutBackgroundUnder(const PopupBase& popup, int order);
    void CrossFadeBackground();
    void ReturnBackgroundTo(const PopupBase& top, const PopupBase& closed);
    void FadeBackground(float alpha, double duration);
    bool IsCameraNeeded() const;
    void CoverWithSpinner(bool isWaiting);
    void BlockTouchesBelowPopups(bool isBlocked);
    void PlayBannerSound();

    static Engine::Handle<PopupManager> instance;
    static inline CommandLibrary::Holders opening, closing;

    Engine::Handle<Engine::SceneObject> spinner;
    Engine::Handle<Engine::Animator> rays;
    Engine::Handle<Toast> toast;
    Engine::Handle<Engine::Button> helpButton, tapAnywhereDetector;
    Engine::Handle<Engine::Image> backgroundImage;
    Engine::Handle<Engine::Canvas> backgroundCanvas, rayCanvas;
    Engine::Handle<Engine::Transform> popupParent;
    Engine::Handle<Engine::Camera> popupCamera;
    Engine::Handle<UiBlockingQueue> blockingQueue;
    Engine::Handle<SceneTransition> transition;
    Engine::Handle<UI::DownloadProgressBar> downloadProgressBar;
    Engine::Handle<AutoPopupManager> autoPopupManager;
    Engine::Handle<FBFriendsRanking> fBFriendsRanking;
    std::string moveAnimations;   // name of an animation whose clips "MoveIn" and "MoveOut" define how long popups move

    Stack popupStack;
    CommandLibrary::Holders queued;           // each requested popup holds a token until it may start to open
    CommandLibrary::Holders spinnerHolders;   // the tokens from ShowSpinner(); the spinner is visible while there are any
    CommandLibrary::Holders touchBlocks;      // while there is a token, touches don't reach the screen below the popups
    CommandLibrary::Token stackTouchBlock;    // a token from `touchBlocks`, held while any popup is open
    // Prevent dragging to another page while the spinner is visible, or while `touchBlocks` has a token.
    CommandLibrary::Token spinnerDragBlock, popupDragBlock;
    // True while a popup with OpenFlags::IsUnclearable is requested or open. During this time, no other popup can open.
    bool isOpeningForbidden = false;
    double queueBlockedUntil = 0;       // unscaled time until which popups wait for a banner to close; 0 if there is no banner
    bool haveChildrenChanged = true;
    float moveInLength = 0, moveOutLength = 0;
    Engine::RunningRoutine backgroundFade;
};

}  // namespace Popup
}  // namespace Corvex
