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

// Opens, stacks and closes all popups, and owns what lies over every screen: spinner, toasts, the transition between
// scenes, the banners of a level. It is made on first use and stays across scenes.
//
//     popups.ShowPU<PopupMessage>(OpenFlags::None, data);    // a tap has asked for it
//     co_yield popups.ShowUnasked<PopupSurvey>();            // nobody has
//
// Popups open one at a time, in the order in which they were asked for, each on top of those that are open. A popup closes
// itself: PopupBase::Close.
class PopupManager : public Engine::Component, public IBackButtonListener, public Zuzivaz::IResizable {
public:
    using Action = std::function<void()>;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    static PopupManager& GetInstance();
    static bool IsNull() { return !instance; }

    // The popup is returned before it shows. A forced one doesn't wait for others that are opening.
    template <class T>
    T& ShowPU(OpenFlags actions = OpenFlags::None, const PopupData& data = {}, bool forced = false) {
        T& popup = GetPu<T>();
        ShowPU(popup, actions, data, forced);
        return popup;
    }
    PopupBase& ShowPU(PopupBase& popup, OpenFlags actions, const PopupData& data, bool forced = false);

    // A copy for ShowPU, in its place, not yet shown.
    template <class T>
    T& GetPu() { return dynamic_cast<T&>(GetPu(Engine::ComponentTypes::GetName(typeid(T)))); }
    PopupBase& GetPu(std::string_view type);

    // For longer sequences: the popup opens at once, also while others wait, and the command ends when it has gone, or the
    // message that tells why it can't open.
    template <class T>
    CommandEnumerator ShowPUAndWaitForClose(PopupData data = {}, OpenFlags flags = OpenFlags::None) {
        return ShowPUAndWaitForClose(GetPu<T>(), std::move(data), flags);
    }
    CommandEnumerator ShowPUAndWaitForClose(Engine::Handle<PopupBase> popUp, PopupData data = {},
                                            OpenFlags flags = OpenFlags::None);
    template <class T>
    void ShowPopupSafe(PopupData popupData = {}, OpenFlags flags = OpenFlags::None) {
        Run(ShowPUAndWaitForClose<T>(std::move(popupData), flags));
    }

    // Whatever nobody has asked for: news, offers, questions. It gets ready out of sight, and opens if the map is free in that
    // very moment; the command ends when it has gone. Else he is busy with something of his own, and the answer is no: none of
    // the data's functions was called, and whoever wasn't shown keeps his news.
    template <class T>
    CommandLibrary::CommandWithAnswer ShowUnasked(PopupData data = {}, OpenFlags flags = OpenFlags::None) {
        return ShowUnasked(GetPu<T>(), std::move(data), flags);
    }
    CommandLibrary::CommandWithAnswer ShowUnasked(Engine::Handle<PopupBase> popup, PopupData data = {},
                                                  OpenFlags flags = OpenFlags::None);

    // The same for what he has to hear, as of goods that he was given: if he is busy, it comes once the map is free.
    template <class T>
    CommandEnumerator ShowWhenFree(PopupData data = {}) {
        if (!(co_yield ShowUnasked<T>(data))) EnqueueUiBlockingCommands(ShowWhenFree<T>(data));
    }

    // Closes the popup as soon as it lies on top, and goes on half a second later. Nothing follows if it closes already. One that
    // is still on its way doesn't open.
    void Close(PopupBase& popup, Action next = {});
    void ClosePU(Action finishAction = {});   // whichever lies on top; not while one closes
    void ClearAllStack() { Run(ClearStacks()); }

    static bool IsOpening() { return opening.IsHeld(); }
    static bool IsClosing() { return closing.IsHeld(); }
    static bool IsAnimating() { return IsOpening() || IsClosing(); }
    bool HasOpenPu() const { return !popupStack.empty() || IsOpening() || GetInPlaneTransition(); }
    bool IsExpectingPu() const { return IsOpening() || asked.IsHeld(); }   // one opens, or waits for its turn
    bool IsPlayerBusy() const;   // with a popup, even if it is still to come, a lesson, or waiting for what he has asked for
    bool IsQuiet() const;        // nothing needs him, and nothing moves that may lead on
    bool IsElsewhere() const;    // he looks at a popup, another page or a level, where no news opens
    bool HasUnclearablePopup() const;
    bool IsClear() const { return popupStack.empty(); }

    Engine::Handle<PopupBase> GetCurrentPopup() const { return popupStack.empty() ? nullptr : popupStack.back(); }
    std::string GetCurrentPopupName() const;    // empty if there is none
    std::string GetStackedPopupNames() const;   // from the top down: "PopupYesNo, PopupPause"
    template <class T> Engine::Handle<T> GetPopup() const { return Find<T>(popupStack); }

    static inline Engine::Event<> firstPopupOpening, lastPopupClosing;

    // Automatic popups, by the names that the configuration has for them.
    Engine::Handle<PopupBase> GetAutoPopup(std::string_view popupType);
    static std::string GetAutoPopupNameByType(const PopupBase& popup);

    // Those of the configuration that fit the moment, one after another.
    CommandEnumerator ShowAutoPopups(Placements placement, std::optional<LevelEndgameState> levelEndgameState = {},
                                     Action afterAction = {});
    CommandEnumerator ShowAutoPopup(AutoPopup popup, Placements placement,
                                    std::optional<LevelEndgameState> levelEndgameState = {});

    // The darkness behind the popup on top.
    void FadeInBackgroundImage(const PopupBase& obj);
    void FadeOutBackgroundImage();

    // Sequences that need the level map for themselves. One with a name waits or runs only once.
    void EnqueueUiBlockingCommands(CommandEnumerator commands, std::string name = {}) {
        blockingQueue->Enqueue(std::move(commands), std::move(name));
    }
    bool HasUiBlockingCommands() const { return blockingQueue->IsWaiting(); }
    void FlushUiBlockingCommands() { blockingQueue->Flush(); }
    void InjectLevelMap(Engine::Handle<ILevelMap> map) { blockingQueue->levelMap = map; }
    const Engine::Handle<ILevelMap>& GetLevelMap() const { return blockingQueue->levelMap; }
    bool PlayCurrentLevel();

    // What covers the screen while scenes change. No popup opens behind the plane.
    void TransitionIn(TransitionType type, Action onMovedIn = {}) { transition->In(type, std::move(onMovedIn)); }
    void TransitionOut(Action onTransitionOut = {}) { transition->Out(std::move(onTransitionOut)); }
    CommandEnumerator WaitForTransitionIn(TransitionType type) { return transition->WaitForIn(type); }
    CommandEnumerator WaitForTransitionOut() { return transition->WaitForOut(); }
    [[nodiscard]] CommandLibrary::Token HoldWay() { return transition->HoldWay(); }   // until it is out again
    bool IsCovered() const { return transition->IsCovered(); }   // the whole screen
    bool GetInPlaneTransition() const { return transition->IsInPlaneTransition(); }
    bool IsInTransition() const { return transition->GetObject().IsActive(); }   // of any kind, on its way in or out
    void SetPlaneLayerToPu(bool isOverPopups);

    void ShowToast(const std::string& text, int ignoreCharCount = 0);   // for as long as it takes to read
    bool IsShowingToast() const;
    [[nodiscard]] CommandLibrary::Token ShowSpinner() { return waiting.Hold(); }   // over everything; it takes all touches
    bool GetShowSpinner() const { return waiting.IsHeld(); }
    void OnSpinnerClicked() { spinnerClicked(); }
    static inline Engine::Event<> spinnerClicked;
    void ListenForTapAnywhere(Action onTapAction, bool disableAfter);   // where no popup lies; nothing needs it yet

    void ShowHelpPu(HelpPuType helpPuType);
    PopupBase& ShowErrorPU(ErrorType errorType);
    PopupBase& ShowServerUnreachablePU(ErrorCodes errorCode);
    PopupBase& ShowServerUnreachablePU(const ComposedErrorCode& errorCode);

    // Banners of a level, which come over everything and go by themselves.
    void ShowStageBannerPU(const std::string& text, bool doSlow);
    CommandEnumerator ShowStageBannerFirstWinPU(int retryCount);

    void UpdateLayers() { haveChildrenChanged = true; }   // for popups that get new children while they are open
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
    using Stack = std::vector<Engine::Handle<PopupBase>>;   // the last one is on top

    static constexpr int baseSorting = 30000;

    template <class T>
    static Engine::Handle<T> Find(const Stack& stack) {
        const auto isExactly = [name = Engine::ComponentTypes::GetName(typeid(T))](const auto& popup) {
            return popup->GetTypeName() == name;
        };
        const auto found = std::find_if(stack.rbegin(), stack.rend(), isExactly);
        return found == stack.rend() ? nullptr : dynamic_cast<T*>(found->Get());
    }

    struct Answer {   // to who wants to open a popup: that, the message that tells why it can't, or nothing
        Engine::Handle<PopupBase> popup;
        Engine::RunningRoutine opening;
    };
    Answer TryToOpen(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced);
    Answer Refuse(PopupBase& popup, const Action& callback);
    Engine::RunningRoutine Run(CommandEnumerator commands);
    Engine::RunningRoutine RunOpening(CommandEnumerator commands, Engine::Handle<PopupBase> popup, PopupData data);

    CommandEnumerator Open(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, bool forced);
    CommandEnumerator OpenIfFree(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, std::shared_ptr<bool> wasFree);
    CommandEnumerator HoldTaps(Engine::Handle<PopupBase> popup);
    CommandEnumerator ShowThatHeWaits(Engine::Handle<PopupBase> popup, Engine::RunningRoutine loading);
    CommandEnumerator Present(Engine::Handle<PopupBase> popup, OpenFlags flags, PopupData data, CommandLibrary::Token opening);
    CommandEnumerator Load(Engine::Handle<PopupBase> popup, PopupData data);
    bool Prepare(PopupBase& popup, const PopupData& data, OpenFlags flags);
    CommandEnumerator Push(Engine::Handle<PopupBase> popup);
    CommandEnumerator AnimateOpen(Engine::Handle<PopupBase> obj);

    CommandEnumerator CloseOnTop(Engine::Handle<PopupBase> popup, std::shared_ptr<Action> next);
    CommandEnumerator Pop();
    CommandEnumerator ClearStacks();
    void AnimateClosePu(PopupBase& obj, bool forced);
    Engine::Routine AfterClose(Engine::Handle<PopupBase> obj, bool forced);
    void PutAway(PopupBase& popup);
    void Drop(PopupBase& popup, const PopupData& data);

    CommandEnumerator ShowBanner(std::string text);
    CommandEnumerator ShowFirstWinBanner(int retryCount);
    CommandEnumerator CloseBanner(Engine::Handle<PopupBase> banner);
    bool IsQueueBlocked() const;

    static bool IsOpen(const PopupBase& popup) {
        return popup.phase == PopupBase::Phase::Open || popup.phase == PopupBase::Phase::Leaving;
    }
    bool IsStacked(const PopupBase& popup) const;
    int GetUsedLayers() const;
    void PutBackgroundUnder(const PopupBase& popup, int order);
    void FadeBackground(float alpha, double duration);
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
    std::string moveAnimations;   // whose clips MoveIn and MoveOut tell how long popups take

    Stack popupStack;
    CommandLibrary::Holders asked;      // by openings that wait for their turn
    CommandLibrary::Holders waiting;    // for an answer that he has to wait for
    CommandLibrary::Holders covering;   // what lies below takes no touches: of popups, and until what follows one has begun
    CommandLibrary::Token cover;        // of the stack
    CommandLibrary::Token waitingBlock, coveringBlock;   // no page is dragged meanwhile
    bool unclearablePuOpened = false;   // nothing else opens, unless it goes by itself
    double queueBlockedUntil = 0;       // by a banner; unscaled time
    bool haveChildrenChanged = true;
    float moveInLength = 0, moveOutLength = 0;
    Engine::RunningRoutine backgroundFade;
};

}  // namespace Popup
}  // namespace Corvex
