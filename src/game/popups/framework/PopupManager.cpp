#include "game/popups/framework/PopupManager.h"

#include <ranges>

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/OwnLayers.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/audio/AudioController.h"
#include "game/content/AddressableManager.h"
#include "game/content/DownloadProgressBar.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/EnumeratorCommandDelegateExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/ILevelMap.h"
#include "game/popups/framework/Toast.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex::Popup {

using Assertions::Assert;
using CommandLibrary::CommandCondition;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Zuzivaz::DragDetector;
using Zuzivaz::ObjectPool;

REGISTER_COMPONENT(PopupManager)

namespace {

// Pause in seconds after a popup has opened or has started to close. No other popup opens or closes during the pause.
constexpr double holdAfterMove = 0.53;
constexpr double raysDelay = 0.35;
// The sorting orders of a popup's parts, counted from that of the dark background. The popup's canvas is just behind its pictures.
constexpr int raysLayer = 1, picturesLayer = 4;
constexpr double fadeInDuration = 0.3;
constexpr double loadTimeout = 5;     // seconds, after which a popup opens without its pictures
// If a requested popup is still loading after this many seconds, it stops blocking taps, and a spinner appears.
constexpr double maxHold = 1;
// Longer frames only count as 0.1 seconds towards maxHold, because the game may freeze while it loads a popup.
constexpr double maxFrameTime = 0.1;

struct AutoPopupName {
    std::string_view name, type;
};
constexpr AutoPopupName autoPopupNames[] = {
    {"PiggyBankOverviewInProgress", "PopupPiggyBankOverviewInProgress"},
    {"PiggyBankOverviewFull", "PopupPiggyBankOverviewFull"},
    {"NoAds", "PopupNoAds"},
    {"UnlimitedHearts", "PopupUnlimitedHearts"},
    {"RateMe", "PopupRateMe"},
    {"RateMeYesNo", "PopupRateMe"},
    {"ConnectNow", "PopupConnectNow"},
    {"FbLikeUs", "PopupFbLikeUs"},
    {"Invite", "PopupInvite"},
};

void Call(const std::function<void()>& action) {
    if (action) action();
}

// Waits as long as the condition is true, but for at most one second. Long frames count less, because the game may freeze while it
// loads a popup.
CommandDelegate WaitBrieflyWhile(CommandCondition condition) {
    return Commands::WaitWhile([condition = std::move(condition), secondsLeft = maxHold]() mutable {
        secondsLeft -= std::min(Engine::Clock::GetUnscaledDelta(), maxFrameTime);
        return secondsLeft > 0 && condition();
    });
}

CommandEnumerator FadeAway(Handle<Engine::Image> shade) {
    co_yield Commands::AlphaTo(shade, 0, fadeInDuration, Ease::InQuad());
    shade->GetObject().Destroy();
}

}  // namespace

Handle<PopupManager> PopupManager::instance;

PopupManager& PopupManager::GetInstance() {
    if (!instance) Engine::SceneObject::Instantiate("PopupManager").KeepAcrossScenes();   // OnCreate() sets `instance`
    return *instance;
}

void PopupManager::Describe(Engine::Fields& fields) {
    AUTHORED(fields, spinner, rays, toast, helpButton, tapAnywhereDetector, backgroundImage, backgroundCanvas,
             rayCanvas, popupParent, popupCamera, moveAnimations, downloadProgressBar, autoPopupManager,
             fBFriendsRanking);
}

// Connects the parts that tell others what covers the screen: the log, Attention, the spinner, and the popups.
void PopupManager::OnCreate() {
    instance = this;
    LogContextHandler::sources.popupStack = [self = Handle(this)] { return self ? self->GetStackedPopupNames() : ""; };
    ASSERT_PRESENT(fBFriendsRanking, autoPopupManager, backgroundCanvas, tapAnywhereDetector, downloadProgressBar);
    blockingQueue = GetComponent<UiBlockingQueue>();
    // Lessons, offers and so on only start by themselves while this is true.
    Attention::isPlayerFree = [self = Handle(this)] {
        return self && self->GetLevelMap() && self->GetLevelMap()->IsInView() && self->IsIdle();
    };

    Engine::SceneObject& transitionObject = Engine::SceneObject::Instantiate("SceneTransition");
    transitionObject.KeepAcrossScenes();
    transition = transitionObject.GetComponent<SceneTransition>();

    const auto moves = Engine::Animation::Find(moveAnimations);
    moveInLength = moves->FindClip("MoveIn")->length;
    moveOutLength = moves->FindClip("MoveOut")->length;

    helpButton->GetObject().SetActive(false);
    spinnerHolders.changed = [self = Handle(this)](bool isWaiting) {
        if (!self) return;
        self->spinnerDragBlock = isWaiting ? DragDetector::SetActiveBlock(UiBlocker::Spinner) : nullptr;
        // Taps pass through the spinner while it fades out.
        self->spinner->GetComponent<Engine::CanvasGroup>()->blocksRaycasts = isWaiting;
        self->spinner->GetComponent<Engine::Animator>()->SetBool("IsOver", !isWaiting);
        if (isWaiting) self->spinner->SetActive(true);
    };
    touchBlocks.changed = [self = Handle(this)](bool isCovered) {
        if (!self) return;
        self->popupDragBlock = isCovered ? DragDetector::SetActiveBlock(UiBlocker::Popup) : nullptr;
        // Taps pass through the background while it fades out. FadeInBackgroundImage() lets it block taps again.
        if (!isCovered) self->backgroundImage->SetRaycastTarget(false);
    };
    spinner->GetComponent<Engine::Button>()->clicked.Add(this, &PopupManager::OnSpinnerClicked);
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(*this, BackButtonListener::Popupmanager);
}

// Keeps popups clear of notches. The dark background still covers the whole screen, because it extends far beyond popupParent.
void PopupManager::ResizeUI() {
    const Engine::Rect safe = Engine::Screen::GetSafeArea();
    const float unit = Engine::Canvas::GetScaleFactor();
    const float above = Engine::Screen::GetSize().y - safe.GetMax().y;
    popupParent->SetOffsets({0, safe.min.y / unit}, {0, -above / unit});
}

// Popups have their own camera, which draws them above everything else. Switches it off while it has nothing to draw.
void PopupManager::OnLateUpdate() {
    const bool areLayersOutdated = std::exchange(haveChildrenChanged, false);
    if (areLayersOutdated) GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));
    Engine::ReserveLayersFor(*popupCamera);   // otherwise new cameras, such as those of a level, would draw the popups, too

    const bool isBusy = spinner->IsActiveSelf() || IsAnimating() || IsShowingToast() || GoodsFlight::IsUnderWay() ||
                        downloadProgressBar->GetObject().IsActiveSelf() ||
                        tapAnywhereDetector->GetObject().IsActiveSelf();   // needs the camera to detect taps
    const bool isNeeded = !popupStack.empty() || isBusy;
    if (popupCamera->IsEnabled() == isNeeded) return;
    popupCamera->SetEnabled(isNeeded);
    // The clouds between two scenes can be drawn by this camera, above all popups. They must stay visible without it.
    if (!isNeeded) SetTransitionOverPopups(/*isOverPopups=*/false);
}

void PopupManager::OnDisable() {
    if (!Engine::World::Get().IsQuitting()) Logger::Log(Logger::LogCode::PopupManagerDisabled, "");
}

Engine::RunningRoutine PopupManager::Run(CommandEnumerator commands) {
    return CommandLibrary::EnumeratorCommandDelegateExtension::RunOn(std::move(commands), *this);
}

// --- Opening

// Runs the commands that open a popup. If an error stops them before the popup is on the stack, the popup is dropped. If the error
// comes later, for example during the animation, the popup stays open.
Engine::RunningRoutine PopupManager::RunOpening(CommandEnumerator commands, Handle<PopupBase> popup, PopupData data) {
    const auto onError = [=, this] {
        const bool isClosedOrOnStack = !popup || popup->phase == PopupBase::Phase::Closed || IsStacked(*popup);
        if (!isClosedOrOnStack) Drop(*popup, data);
    };
    return Commands::RunOn(Commands::Try(std::move(commands), onError), *this);
}

// Returns an inactive popup of this type from the pool. If all of them are in use, creates another one.
PopupBase& PopupManager::TakePopup(std::string_view type) {
    ObjectPool& pool = ObjectPool::GetInstance();
    Handle<Zuzivaz::PoolableBehaviour> copy = pool.GetPoolObjectIfExist(type);
    if (!copy) {
        Zuzivaz::PoolableBehaviour& original = pool.GetPoolObjectTemplate(type);
        original.GetObject().SetActive(false);   // so that the copy is created inactive
        copy = Engine::SceneObject::Instantiate(Handle(original), popupParent.Get());
    }
    Engine::Transform& transform = copy->GetTransform();
    transform.SetParent(popupParent.Get(), /*keepWorldPlace=*/false);
    transform.SetAsLastSibling();
    transform.SetLocalScale({1, 1, 1});
    transform.SetLocalPosition({0, 0, 0});
    transform.SetAnchors({0, 0}, {1, 1});
    transform.SetOffsets({0, 0}, {0, 0});
    auto& popup = dynamic_cast<PopupBase&>(*copy);
    popup.onClose = nullptr;   // still set if the popup was requested before, but couldn't open
    popup.phase = PopupBase::Phase::Requested;
    return popup;
}

PopupBase& PopupManager::ShowPopup(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced) {
    TryToOpen(popup, flags, data, forced);
    return popup;
}

// Opens a popup, and waits until the player has closed it. If the popup can't open, `answer.popup` is a message that explains why.
// Then waits until that is closed.
CommandEnumerator PopupManager::ShowPopupAndWait(Handle<PopupBase> popUp, PopupData data, OpenFlags flags) {
    const Answer answer = TryToOpen(*popUp, flags, data, /*forced=*/true);   // doesn't wait until other popups have opened
    co_yield Commands::WaitWhile([answer] {
        return answer.opening.IsRunning() || (answer.popup && answer.popup->GetObject().IsActive());
    });
}

CommandLibrary::CommandWithAnswer PopupManager::ShowIfFree(Handle<PopupBase> popup, PopupData data, OpenFlags flags) {
    const auto wasFree = std::make_shared<bool>(true);
    return {OpenIfFree(popup, flags, std::move(data), wasFree), wasFree};
}

// Opens a popup that the player hasn't requested, such as news, and ends when it has closed. So callers can show several popups one
// after another. If the player is busy, sets `wasFree` to false instead, and the caller can try again later.
CommandEnumerator PopupManager::OpenIfFree(Handle<PopupBase> popup, OpenFlags flags, PopupData data,
                                           std::shared_ptr<bool> wasFree) {
    popup->phase = PopupBase::Phase::Requested;
    *wasFree = !isOpeningForbidden;   // false while a popup such as "Please update the game" is open
    if (!*wasFree) co_return popup->ReturnToPool();
    const bool isUseful = popup->CheckOpenConditions(data) == ErrorType::None;
    if (!isUseful) co_return popup->ReturnToPool();   // `wasFree` stays true, because there is no reason to try again
    co_yield Load(popup, data);
    // Let the player first see how goods arrive at their counters, because the popup would cover the counters. Also let other
    // popups finish closing.
    co_yield Commands::WaitWhile([] { return GoodsFlight::IsWatched() || IsClosing(); }, GoodsFlight::watchTimeout);

    // Only ask now whether the player is busy, because they may have started something while the popup was loading.
    *wasFree = static_cast<bool>(Attention::IfPlayerIsFree());
    if (!*wasFree) co_return PutAway(*popup);
    // The token from opening.Hold() lets other popups wait until Present() has ended.
    const Engine::RunningRoutine presenting = RunOpening(Present(popup, flags, data, opening.Hold()), popup, data);
    co_yield Commands::WaitWhile([=] { return presenting.IsRunning() || popup->GetObject().IsActive(); });
}

// Starts to open a popup, if it can open now. With `forced`, it doesn't wait for others that are opening.
PopupManager::Answer PopupManager::TryToOpen(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced) {
    popup.phase = PopupBase::Phase::Requested;
    popup.GetTransform().SetParent(popupParent.Get());
    // A blocking popup, such as "Please update the game", allows no others from its request until it closes.
    if (isOpeningForbidden) return Refuse(popup, data ? data->onUnopenable : nullptr);

    switch (const ErrorType error = popup.CheckOpenConditions(data)) {
        case ErrorType::None:
            popup.blocksOtherPopups = Has(flags, OpenFlags::IsUnclearable);
            if (popup.blocksOtherPopups) isOpeningForbidden = true;
            return {popup, RunOpening(Open(popup, flags, data, forced), popup, data)};
        case ErrorType::Silent:   // the player needn't know why the popup doesn't open
            return Refuse(popup, data ? data->onSilentError : nullptr);
        default:   // open a message with the reason instead
            Refuse(popup, nullptr);
            Zuzivaz::MessageData message;
            message.errorType = error;
            if (data) message.onClose = data->onClose;
            return TryToOpen(TakePopup<Zuzivaz::PopupMessage>(), OpenFlags::None, message, forced);
    }
}

// Puts back a requested popup that can't open now. `callback` informs the code that has requested the popup.
PopupManager::Answer PopupManager::Refuse(PopupBase& popup, const Action& callback) {
    Call(callback);
    popup.ReturnToPool();
    return {};
}

// Opens a requested popup, unless the player has started something else until it has loaded. It waits for other popups that are
// opening, unless `forced` is true.
CommandEnumerator PopupManager::Open(Handle<PopupBase> popup, OpenFlags flags, PopupData data, bool forced) {
    // The popup may also open if the player is busy now. `attention` only tells later whether they have started something else.
    const Attention attention = Attention::IfPlayerIsFree();
    CommandLibrary::Token queuedToken = queued.Hold();   // the rest of the game can ask whether a popup is queued or opening
    Run(HoldTaps(popup));   // a second tap would request the popup again
    while (MustWaitToOpen(forced)) co_yield nullptr;
    CommandLibrary::Token openingToken = opening.Hold();
    queuedToken = nullptr;

    co_yield LoadWithSpinner(popup, data);
    co_yield nullptr;   // lets popups that are closed in the same frame close first
    co_yield Commands::WaitWhile([this] { return HasBlockingPopup(); });   // it may have opened while this popup was loading

    const bool isStillExpected = !attention.IsOver() || Has(flags, OpenFlags::IsUnclearable);
    if (!isStillExpected) popup->Close();   // cancels the request
    const bool isCancelled = popup->phase != PopupBase::Phase::Requested;   // here, or by the player while it was loading
    if (isCancelled) co_return Drop(*popup, data);
    if (Has(flags, OpenFlags::ClearStack)) co_yield ClearStacks();
    co_yield Present(popup, flags, data, std::move(openingToken));
}

bool PopupManager::MustWaitToOpen(bool forced) const {
    const bool isOtherOpening = IsOpening() || GetInPlaneTransition();
    return MustWaitForBanner() || (isOtherOpening && !forced);
}

// Loads a requested popup. If that takes more than a second, shows a spinner, and the player can cancel the request.
CommandEnumerator PopupManager::LoadWithSpinner(Handle<PopupBase> popup, PopupData data) {
    const Engine::RunningRoutine loading = Run(Load(popup, data));
    co_yield WaitBrieflyWhile([=] { return loading.IsRunning(); });
    if (loading.IsRunning()) co_yield ShowSpinnerWhileLoading(popup, loading);
}

// Blocks taps until the requested popup opens, because a second tap would request it again.
CommandEnumerator PopupManager::HoldTaps(Handle<PopupBase> popup) {
    const Zuzivaz::ButtonHold taps;
    co_yield WaitBrieflyWhile([popup] { return popup && popup->phase == PopupBase::Phase::Requested; });
}

// Shows a spinner while the popup loads. The player can cancel with a tap or the back button.
CommandEnumerator PopupManager::ShowSpinnerWhileLoading(Handle<PopupBase> popup, Engine::RunningRoutine loading) {
    const CommandLibrary::Token spinnerToken = ShowSpinner();
    const auto cancelListener = spinnerClicked.Add(*popup, [popup] { popup->Close(); });
    co_yield Commands::WaitWhile([=] { return loading.IsRunning() && popup->phase == PopupBase::Phase::Requested; });
    spinnerClicked.Remove(cancelListener);
}

// Shows the popup, or drops it if it was cancelled, or if filling it with data fails. The unnamed parameter is a token from
// `opening`. While the coroutine holds it, IsOpening() returns true.
CommandEnumerator PopupManager::Present(Handle<PopupBase> popup, OpenFlags flags, PopupData data, CommandLibrary::Token) {
    if (!Prepare(*popup, data, flags)) co_return;
    co_yield Commands::Parallel(Push(popup), Commands::Delayed(raysDelay, [this, flags] {
        rays->SetBool("IsOn", Has(flags, OpenFlags::ShowBGRays));
    }));
}

// Loads the popup's atlas, and then the assets that the popup requests in PrewarmAssets().
CommandEnumerator PopupManager::Load(Handle<PopupBase> popup, PopupData data) {
    Engine::PreloadPictures(popup->GetObject());   // continues in the background
    const auto isLoaded = std::make_shared<bool>(false);
    const auto finish = [isLoaded] { *isLoaded = true; };
    const auto loadOwnAssets = [=] {
        if (!Engine::Guard([&] { popup->PrewarmAssets(data, finish); })) finish();
    };
    DataFramework::Get<AddressableManager>()->LoadPUAtlas(popup->GetEventGroup(), popup->GetTypeName(), loadOwnAssets);
    const double limit = Engine::Clock::GetUnscaledTime() + loadTimeout;
    co_yield Commands::WaitWhile([=] { return !*isLoaded && Engine::Clock::GetUnscaledTime() < limit; });
}

// Fills the popup with data. Returns false and drops the popup if that fails, or if the
// popup has been closed before it could open.
bool PopupManager::Prepare(PopupBase& popup, const PopupData& data, OpenFlags flags) {
    const bool isFilled = popup.phase == PopupBase::Phase::Requested &&
                          Engine::Guard([&] { popup.PreparePopup(data, flags); }, popup.GetTypeName());
    if (!isFilled) Drop(popup, data);
    return isFilled;
}

// Puts away a popup that was requested, but never opened. Still calls onClose, because other code may be waiting for it.
void PopupManager::Drop(PopupBase& popup, const PopupData& data) {
    if (popup.blocksOtherPopups) isOpeningForbidden = false;   // TryToOpen() has forbidden all other popups because of this one
    // The callback can be in `data` or in the popup. Clear it there, because popups are reused.
    const Action onCloseOfPopup = std::exchange(popup.onClose, nullptr);
    Call(data && data->onClose ? data->onClose : onCloseOfPopup);
    PutAway(popup);
}

// Puts a popup that is filled with data on top of the others, and plays its opening animation. Ends when the next popup may open.
CommandEnumerator PopupManager::Push(Handle<PopupBase> popup) {
    Assert::IsTrue(IsOpening(), "isOpening == true");
    if (popupStack.empty()) firstPopupOpening();
    popup->GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));
    Engine::Guard([&] { popup->Show(DataFramework::Get<ScreenObserver>()->GetCurrentSceneName()); });

    if (popup->hidesPopupsBelow) {   // they return when this popup closes
        for (const auto& below : popupStack | std::views::reverse) {
            if (below->GetObject().IsActive()) StartMovingOut(*below, /*staysOnStack=*/true);
        }
    }
    if (popup->GetPlayOpenSound()) PlayBannerSound();
    const int order = baseSorting + GetUsedLayers();
    PutBackgroundUnder(*popup, order);   // the dark background, which fades in below
    popup->SetSorting(order + picturesLayer);   // in front of the background

    if (popupStack.empty()) stackTouchBlock = touchBlocks.Hold();
    popupStack.push_back(popup);
    FastForward::StopIfCovered();   // the player may have tapped to speed up what is below this popup
    if (popup->GetUseBackgroundImage()) FadeInBackgroundImage(*popup);
    co_yield MoveIn(popup);
    co_yield Commands::WaitForSeconds(holdAfterMove);
}

// Moves a popup onto the screen: a new one, or one that was hidden while another popup covered it.
CommandEnumerator PopupManager::MoveIn(Handle<PopupBase> popup) {
    if (popup->GetHelpPuType() != HelpPuType::None) popup->InitHelp(*helpButton);
    const auto animator = popup->GetComponent<Engine::Animator>();
    if (!animator) co_return;
    if (popup->GetUseOwnAnimateOpen()) {
        popup->OnUseOwnAnimateOpen();
    } else {
        animator->Play("MoveIn");
    }
    popup->LockWhileArriving(moveInLength);
    co_yield Commands::WaitForSeconds(moveInLength);
    const bool isStillOpen = IsStacked(*popup);
    if (isStillOpen && popup->GetActivateAllButtonsOnOpen()) popup->SetButtonsInteractable(true);
}

// --- Closing

void PopupManager::ClosePopup(Action finishAction) {
    if (!IsClosing() && !popupStack.empty()) Close(*popupStack.back(), std::move(finishAction));
}

// Closes a popup, or cancels it if it hasn't opened yet. Only the first call has an effect, so a second tap does no harm. Its
// `next` is called exactly once, even if an error interrupts the closing.
void PopupManager::Close(PopupBase& popup, Action next) {
    using enum PopupBase::Phase;
    if (popup.phase == Requested) {
        popup.phase = Closed;
        return Call(next);
    }
    if (popup.phase != Open) return;
    popup.phase = Closing;
    popup.RefreshButtons();
    popup.MarkSeen();
    const auto pendingNext = std::make_shared<Action>(std::move(next));   // empty as soon as it was called
    const auto onError = [this, popup = Handle(popup), pendingNext] {
        CloseAfterError(popup, std::exchange(*pendingNext, nullptr));
    };
    Commands::RunOn(Commands::Try(CloseOnTop(popup, pendingNext), onError), *this);
}

// Called if an error has interrupted the closing of a popup. `next` is the action that should follow, for example to open another
// popup. It is null if it has already run.
void PopupManager::CloseAfterError(Handle<PopupBase> popup, Action next) {
    const bool isStillOpen = popup && IsStacked(*popup);
    if (!isStillOpen) return Call(next);
    popup->phase = PopupBase::Phase::Open;   // Close() ignores popups that are already closing
    Close(*popup, std::move(next));
}

// Waits until no other popup covers this one, and closes it. Then calls `next`, for example to open another popup. If an error
// interrupts this function, CloseAfterError() calls `next` instead.
CommandEnumerator PopupManager::CloseOnTop(Handle<PopupBase> popup, std::shared_ptr<Action> next) {
    CommandLibrary::Token touchBlock;   // held until `next` is called, so that the player can't open anything else first
    const auto isStillOpen = [popup] { return popup && IsOpen(*popup); };   // false if the whole stack was closed meanwhile
    const auto mustWait = [this, popup] { return IsClosing() || GetCurrentPopup() != popup; };
    while (isStillOpen() && mustWait()) co_yield nullptr;
    if (isStillOpen()) {
        const CommandLibrary::Token closingToken = closing.Hold();
        if (*next) touchBlock = touchBlocks.Hold();
        Engine::Guard([&] { popup->OnLeaving(); }, popup->GetTypeName());
        co_yield Pop();
        co_yield Commands::WaitForSeconds(holdAfterMove);
    }
    Call(std::exchange(*next, nullptr));   // empties `next` first, so that it can't be called twice
}

// Removes the popup on top, and gives the dark background to the one below. If the closed popup has hidden others, they return.
CommandEnumerator PopupManager::Pop() {
    const Handle<PopupBase> closed = popupStack.back();
    popupStack.pop_back();
    closed->phase = PopupBase::Phase::Closed;
    if (closed->blocksOtherPopups) isOpeningForbidden = false;   // no other popup could open while this one was requested or open
    if (!popupStack.empty()) {
        ReturnBackgroundTo(*popupStack.back(), *closed);
    } else {
        stackTouchBlock = nullptr;
        if (closed->GetUseBackgroundImage()) FadeOutBackgroundImage();
        lastPopupClosing();
    }
    if (closed->GetPlayCloseSound()) PlayBannerSound();
    StartMovingOut(*closed, /*staysOnStack=*/false);
    if (!closed->hidesPopupsBelow) co_return;

    CommandLibrary::CommandList returning;
    for (const auto& below : popupStack | std::views::reverse) {
        returning.push_back(MoveIn(below));
        if (below->hidesPopupsBelow) break;   // this popup already hides all popups below it
    }
    co_yield Commands::Parallel(std::move(returning));
}

CommandEnumerator PopupManager::ClearStacks() {
    const CommandLibrary::Token closingToken = closing.Hold();
    while (!popupStack.empty()) co_yield Pop();
}

// Moves a popup off the screen. If `staysOnStack` is true, another popup hides it, and it returns when that one has closed.
void PopupManager::StartMovingOut(PopupBase& popup, bool staysOnStack) {
    rays->SetBool("IsOn", false);   // rays of light behind the popup
    const auto animator = popup.GetComponent<Engine::Animator>();
    const bool hasOwnAnimation = popup.GetUseOwnAnimateOpen();   // these popups start it in OnLeaving()
    if (animator && !hasOwnAnimation) animator->Play("MoveOut");
    popup.SetButtonsInteractable(false);
    StartRoutine(AfterClose(popup, staysOnStack));
}

// Waits until the closing animation has ended, and then puts the popup away. A popup that was only moved off the screen
// stays on the stack.
Engine::Routine PopupManager::AfterClose(Handle<PopupBase> popup, bool staysOnStack) {
    const auto animator = popup->GetComponent<Engine::Animator>();
    const float ownLength = animator && animator->IsActiveAndEnabled() ? animator->GetClipLength("FadeOut") : 0;
    co_await Engine::Seconds{ownLength > 0 ? ownLength : moveOutLength};
    popup->SetButtonsInteractable(true);   // for the next time that the popup appears
    if (!staysOnStack) PutAway(*popup);
}

// Returns a closed popup to the pool, and releases the pictures that were only loaded for it.
void PopupManager::PutAway(PopupBase& popup) {
    Engine::Guard([&] { popup.ReleaseAssets(); }, popup.GetTypeName());
    DataFramework::Get<AddressableManager>()->ReleasePUAtlas(popup.GetEventGroup(), popup.GetTypeName());
    popup.ReturnToPool();
}

// --- Stack and background

bool PopupManager::IsPlayerBusy() const {
    const bool isElsewhere = DragDetector::IsBlockedBy(UiBlocker::PartnerScreen);
    return isElsewhere || GetShowSpinner() || !IsClear() || IsExpectingPopup() || FTUEManager::GetInstance()->IsRunning();
}

bool PopupManager::IsIdle() const {
    return !IsPlayerBusy() && !IsClosing() && !IsInTransition() && !GoodsFlight::IsUnderWay();
}

// Returns false during transitions, and before the level map exists.
bool PopupManager::IsPlayerAwayFromMap() const {
    return GetLevelMap() && !IsInTransition() && (!IsClear() || !GetLevelMap()->IsInView());
}

bool PopupManager::HasBlockingPopup() const {
    return std::ranges::any_of(popupStack, [](auto& each) { return each->BlocksOtherPopups(); });
}

std::string PopupManager::GetCurrentPopupName() const {
    return popupStack.empty() ? std::string() : std::string(popupStack.back()->GetTypeName());
}

std::string PopupManager::GetStackedPopupNames() const {
    return fmt::format("{}", fmt::join(popupStack | std::views::reverse | std::views::transform([](auto& each) {
                                           return each->GetTypeName();
                                       }),
                                       ", "));
}

Handle<PopupBase> PopupManager::GetAutoPopup(std::string_view popupType) {
    const auto found = std::ranges::find(autoPopupNames, popupType, &AutoPopupName::name);
    if (found == std::end(autoPopupNames) || !Engine::Templates::Find(found->type)) return nullptr;
    return TakePopup(found->type);
}

std::string PopupManager::GetAutoPopupNameByType(const PopupBase& popup) {
    const auto found = std::ranges::find(autoPopupNames, popup.GetTypeName(), &AutoPopupName::type);
    return std::string(found == std::end(autoPopupNames) ? popup.GetTypeName() : found->name);
}

bool PopupManager::IsStacked(const PopupBase& popup) const {
    return std::ranges::any_of(popupStack, [&](auto& each) { return each == &popup; });
}

int PopupManager::GetUsedLayers() const {
    int layers = 0;
    for (const auto& popup : popupStack) layers += popup->GetUsedCanvasLayers();
    return layers;
}

// Moves the dark background behind the popup that is now on top, because the one above it has closed.
void PopupManager::ReturnBackgroundTo(const PopupBase& top, const PopupBase& closed) {
    if (top.phase == PopupBase::Phase::Closing) return;   // it will disappear in a moment, too
    const int layersBelowTop = GetUsedLayers() - top.GetUsedCanvasLayers();
    PutBackgroundUnder(top, baseSorting + layersBelowTop + 1);   // in front of everything that belongs to the popup below `top`
    const bool staysBright = !closed.GetUseBackgroundImage();   // flying rewards, for example, don't bring the background back
    FadeBackground(staysBright ? 0 : top.GetBgAlpha(), fadeInDuration);
}

// Moves the dark background behind another popup. If it is still visible behind the previous popup, a copy fades out there while
// the original fades in at its new place.
void PopupManager::PutBackgroundUnder(const PopupBase& popup, int order) {
    Engine::Transform& background = backgroundImage->GetTransform();
    const float alpha = backgroundImage->GetAlpha();
    const bool isBehindOtherPopup = alpha > 0 && !popupStack.empty();   // without popups, it is only visible while it fades out
    if (isBehindOtherPopup) {
        Engine::Image& shade = Engine::SceneObject::Instantiate(backgroundImage, popupParent.Get());
        shade.SetRaycastTarget(false);
        Commands::RunOn(FadeAway(shade), *this);
        backgroundImage->SetAlpha(0);
        FadeBackground(alpha, fadeInDuration);
    }
    // Objects are drawn in the order of their sibling index, so the background must come directly before the popup.
    // SetSiblingIndex() first takes the background out of the list. If it was before the popup, this lowers the popup's index by 1.
    const int popupIndex = popup.GetTransform().GetSiblingIndex();
    const bool wasBeforePopup = background.GetSiblingIndex() < popupIndex;
    background.SetSiblingIndex(wasBeforePopup ? popupIndex - 1 : popupIndex);
    backgroundCanvas->sortingOrder = order;
    rayCanvas->sortingOrder = order + raysLayer;   // rays of light, between the background and the popup
}

void PopupManager::FadeInBackgroundImage(const PopupBase& popup) {
    backgroundImage->SetEnabled(true);
    backgroundImage->SetRaycastTarget(true);
    FadeBackground(popup.GetBgAlpha(), popup.GetBgAlpha() > 0 ? fadeInDuration : 0);
}

void PopupManager::FadeOutBackgroundImage() { FadeBackground(0, moveOutLength); }

void PopupManager::FadeBackground(float alpha, double duration) {
    backgroundFade.Stop();
    backgroundFade = Commands::RunOn(Commands::AlphaTo(backgroundImage, alpha, duration, Ease::InQuad()), *this);
}

void PopupManager::PlayBannerSound() { AudioController::GetInstance().PlayPUSound(SoundEffectType::ShowBanner); }

// --- Overlays

void PopupManager::SetTransitionOverPopups(bool isOverPopups) {
    transition->SetOverPopups(isOverPopups ? popupCamera : nullptr);
}

bool PopupManager::PlayCurrentLevel() { return GetLevelMap() && GetLevelMap()->PlayCurrentLevel(); }

void PopupManager::ShowToast(const std::string& text, int ignoreCharCount) {
    toast->Show(text, ignoreCharCount);
}

bool PopupManager::IsShowingToast() const { return toast->GetObject().IsActive(); }

// Covers the whole screen with an invisible button, and calls the action when the player taps it. With `disableAfter`, the button
// disappears then. Otherwise, it stays and blocks the next taps.
void PopupManager::ListenForTapAnywhere(Action onTapAction, bool disableAfter) {
    tapAnywhereDetector->GetObject().SetActive(true);
    tapAnywhereDetector->clicked.Add(*this, [this, onTapAction = std::move(onTapAction), disableAfter] {
        tapAnywhereDetector->clicked.Clear();   // removes this listener, but the event keeps it alive until it returns
        if (disableAfter) tapAnywhereDetector->GetObject().SetActive(false);
        Call(onTapAction);
    });
}

bool PopupManager::MustWaitForBanner() const { return Engine::Clock::GetUnscaledTime() < queueBlockedUntil; }

// The device's back button cancels what the spinner waits for, or closes the popup on top. Returns true if nothing covers the level
// or the map, so that these can react.
bool PopupManager::OnGoogleBackButtonPressed() {
    if (GetShowSpinner()) OnSpinnerClicked();
    // A popup that OnSpinnerClicked() has just cancelled still counts as opening. So the same press doesn't close the one below it.
    if (IsAnimating() || GetShowSpinner()) return false;
    if (popupStack.empty()) return !IsExpectingPopup() && !IsInTransition();   // ignore the button while a popup or scene opens
    popupStack.back()->TryBackButtonTrigger();
    return false;
}

}  // namespace Corvex::Popup
