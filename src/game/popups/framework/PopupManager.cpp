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
#include "engine/input/Input.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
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

// Waits as long as the condition is true, but for at most one second.
CommandDelegate WaitBrieflyWhile(CommandCondition condition) {
    const double end = Engine::Clock::GetWatchedTime() + maxHold;
    return Commands::WaitWhile([=] { return Engine::Clock::GetWatchedTime() < end && condition(); });
}

CommandEnumerator FadeAway(Handle<Engine::Image> shade) {
    co_yield Commands::AlphaTo(shade, 0, fadeInDuration, Ease::InQuad());
    shade->GetObject().Destroy();
}

// Creates the clouds and bushes that cover the screen while the game changes to another scene.
Handle<SceneTransition> CreateSceneTransition() {
    Engine::SceneObject& transition = Engine::SceneObject::Instantiate("SceneTransition");
    transition.KeepAcrossScenes();
    return transition.GetComponent<SceneTransition>();
}

// Makes `moved` the sibling directly before `sibling`, so that it is drawn behind it.
void MoveDirectlyBefore(const Engine::Transform& sibling, Engine::Transform& moved) {
    const int siblingIndex = sibling.GetSiblingIndex();
    const bool wasBefore = moved.GetSiblingIndex() < siblingIndex;   // then the index of `sibling` falls by 1 when `moved` leaves
    moved.SetSiblingIndex(wasBefore ? siblingIndex - 1 : siblingIndex);
}

// Moves a popup in front of all others, and lets it fill `area`. Popups are reused, so it may still have another place and size.
void PlaceInFront(Engine::Transform& popup, Engine::Transform& area) {
    popup.SetParent(&area, /*keepWorldPlace=*/false);
    popup.SetAsLastSibling();
    popup.SetLocalScale({1, 1, 1});
    popup.SetLocalPosition({0, 0, 0});
    popup.SetAnchors({0, 0}, {1, 1});
    popup.SetOffsets({0, 0}, {0, 0});
}

}  // namespace

Handle<PopupManager> PopupManager::instance;

PopupManager& PopupManager::GetInstance() {
    if (!instance) Engine::SceneObject::Instantiate("PopupManager").KeepAcrossScenes();   // OnCreate() sets `instance`
    return *instance;
}

void PopupManager::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, spinner, rays, toast, helpButton, tapAnywhereDetector, backgroundImage, backgroundCanvas, rayCanvas,
                popupParent, popupCamera, moveAnimations, downloadProgressBar, autoPopupManager, fBFriendsRanking);
}

// Runs once, when the game first needs a popup, or anything else that can cover all screens, such as a spinner. This object then
// exists until the game ends.
void PopupManager::OnCreate() {
    instance = this;
    Engine::Input::isMultiTouchPaused = false;
    // Each entry in the log says which popups are open.
    LogContextHandler::sources.popupStack = [self = Handle(this)] { return self ? self->GetStackedPopupNames() : ""; };
    ASSERT_PRESENT(fBFriendsRanking, autoPopupManager, backgroundCanvas, tapAnywhereDetector, downloadProgressBar);
    blockingQueue = GetComponent<UiBlockingQueue>();
    // Lessons, offers and so on only start by themselves while this is true.
    Attention::isPlayerFree = [self = Handle(this)] {
        return self && self->GetLevelMap() && self->GetLevelMap()->IsInView() && self->IsIdle();
    };
    transition = CreateSceneTransition();

    // Most popups share an animation, which moves them onto the screen and off it. Other functions wait until it has ended.
    const auto moves = Engine::Animation::Find(moveAnimations);
    moveInLength = moves->FindClip("MoveIn")->length;
    moveOutLength = moves->FindClip("MoveOut")->length;

    helpButton->GetObject().SetActive(false);   // only a template: popups that have a help button create a copy
    spinnerHolders.changed = [self = Handle(this)](bool isWaiting) {
        if (self) self->CoverWithSpinner(isWaiting);
    };
    touchBlocks.changed = [self = Handle(this)](bool isBlocked) {
        if (self) self->BlockTouchesBelowPopups(isBlocked);
    };
    spinner->GetComponent<Engine::Button>()->clicked.Add(this, &PopupManager::OnSpinnerClicked);   // cancels a loading popup
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(*this, BackButtonListener::Popupmanager);
}

// Shows or hides the spinner, which covers the whole screen while the player has to wait, for example for the server.
void PopupManager::CoverWithSpinner(bool isWaiting) {
    spinnerDragBlock = isWaiting ? DragDetector::SetActiveBlock(UiBlocker::Spinner) : nullptr;   // no dragging to another page
    // The spinner takes a moment to fade out, but the player can tap on the screen below it at once.
    spinner->GetComponent<Engine::CanvasGroup>()->blocksRaycasts = isWaiting;
    spinner->GetComponent<Engine::Animator>()->SetBool("IsOver", !isWaiting);   // this animation also deactivates the spinner
    if (isWaiting) spinner->SetActive(true);
}

// Touches must not reach the screen below while a popup is open, or while the next one is about to replace it. Called when this
// time begins (`isBlocked` is true) and when it ends.
void PopupManager::BlockTouchesBelowPopups(bool isBlocked) {
    popupDragBlock = isBlocked ? DragDetector::SetActiveBlock(UiBlocker::Popup) : nullptr;   // no dragging to another page
    // The dark background behind the popups catches all taps. It takes a moment to fade out, but must let taps through at once.
    // When the next popup opens, FadeInBackgroundImage() lets it catch taps again.
    if (!isBlocked) backgroundImage->SetRaycastTarget(false);
}

// Keeps popups clear of notches. The dark background still covers the whole screen, because it extends far beyond popupParent.
void PopupManager::ResizeUI() {
    const Engine::Rect safe = Engine::Screen::GetSafeArea();
    const float unit = Engine::Canvas::GetScaleFactor();
    const float above = Engine::Screen::GetSize().y - safe.GetMax().y;
    popupParent->SetOffsets({0, safe.min.y / unit}, {0, -above / unit});
}

// Popups have their own camera, which draws them above everything else. This function switches it off while it has nothing to draw.
void PopupManager::OnLateUpdate() {
    // The camera only draws objects in the layer "Popups". If a popup has got new parts, they must be in this layer, too.
    const bool areLayersOutdated = std::exchange(haveChildrenChanged, false);
    if (areLayersOutdated) GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));
    Engine::ReserveLayersFor(*popupCamera);   // otherwise new cameras, such as those of a level, would draw the popups, too

    const bool isNeeded = IsCameraNeeded();
    if (popupCamera->IsEnabled() == isNeeded) return;
    popupCamera->SetEnabled(isNeeded);
    // This camera can also draw the clouds between two scenes, in front of all popups. They must stay visible without it.
    if (!isNeeded) SetTransitionOverPopups(/*isOverPopups=*/false);
}

// True while anything is visible that must be in front of all screens. The button that detects taps anywhere is invisible, but it
// only works with the camera.
bool PopupManager::IsCameraNeeded() const {
    const bool isDetectingTaps = tapAnywhereDetector->GetObject().IsActiveSelf();
    return !popupStack.empty() || spinner->IsActiveSelf() || IsAnimating() || IsShowingToast() || GoodsFlight::IsUnderWay() ||
           downloadProgressBar->GetObject().IsActiveSelf() || isDetectingTaps;
}

void PopupManager::OnDisable() {
    if (!Engine::World::Get().IsQuitting()) Logger::Log(Logger::LogCode::PopupManagerDisabled, "");
}

Engine::RunningRoutine PopupManager::Run(CommandEnumerator commands) {
    return CommandLibrary::EnumeratorCommandDelegateExtension::RunOn(std::move(commands), *this);
}

// --- Opening

// Runs the commands that open a popup. If an error stops them before the player sees the popup, gives up, and informs the code that
// waits until the popup has closed.
Engine::RunningRoutine PopupManager::RunOpening(CommandEnumerator commands, Handle<PopupBase> popup, PopupData data) {
    const auto onError = [=, this] {
        if (!popup || popup->phase == PopupBase::Phase::Closed) return;   // the popup has already been given up
        const bool isVisible = IsStacked(*popup);                         // then the player can close it as usual
        if (!isVisible) Drop(*popup, data);
    };
    return Commands::RunOn(Commands::Try(std::move(commands), onError), *this);
}

// Returns a hidden popup of this type, which the caller can fill with data and open. Closed popups are kept in a pool, and used
// again. If the pool contains none of this type, creates a popup.
PopupBase& PopupManager::TakePopup(std::string_view type) {
    ObjectPool& pool = ObjectPool::GetInstance();
    Handle<Zuzivaz::PoolableBehaviour> copy = pool.GetPoolObjectIfExist(type);
    if (!copy) {
        Zuzivaz::PoolableBehaviour& original = pool.GetPoolObjectTemplate(type);
        original.GetObject().SetActive(false);   // so that the copy is hidden, too
        copy = Engine::SceneObject::Instantiate(Handle(original), popupParent.Get());
    }
    PlaceInFront(copy->GetTransform(), *popupParent);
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
    // Callers use this function as a step of a sequence. With `forced`, the sequence goes on even if another popup is just opening.
    const Answer answer = TryToOpen(*popUp, flags, data, /*forced=*/true);
    co_yield Commands::WaitWhile([answer] {
        return answer.opening.IsRunning() || (answer.popup && answer.popup->GetObject().IsActive());
    });
}

CommandLibrary::CommandWithAnswer PopupManager::ShowIfFree(Handle<PopupBase> popup, PopupData data, OpenFlags flags) {
    const auto wasFree = std::make_shared<bool>(true);
    return {OpenIfFree(popup, flags, std::move(data), wasFree), wasFree};
}

// Opens a popup that the player hasn't asked for, such as news, and ends when they have closed it. If the player is busy, for
// example in a level, the popup doesn't open. Then `wasFree` becomes false, and the caller can try again later.
CommandEnumerator PopupManager::OpenIfFree(Handle<PopupBase> popup, OpenFlags flags, PopupData data,
                                           std::shared_ptr<bool> wasFree) {
    popup->phase = PopupBase::Phase::Requested;
    *wasFree = !isOpeningForbidden;   // false while a popup such as "Please update the game" is open
    // A popup can also refuse to open, for example because it has nothing to show. Then `wasFree` stays true, because it would be
    // useless to try again.
    const bool canOpen = *wasFree && popup->CheckOpenConditions(data) == ErrorType::None;
    if (!canOpen) co_return popup->ReturnToPool();
    co_yield Load(popup, data);

    // If the player sees how gold flies to its counter, wait, because the popup would cover the counter. If another popup is
    // closing, wait, because the player counts as busy until it has closed.
    co_yield Commands::WaitWhile([] { return GoodsFlight::IsWatched() || IsClosing(); }, GoodsFlight::watchTimeout);
    *wasFree = static_cast<bool>(Attention::IfPlayerIsFree());   // they may have started something while the popup was loading
    if (!*wasFree) co_return PutAway(*popup);   // also releases the pictures that Load() has loaded

    ++unrequestedCount;
    // The token tells the rest of the game that a popup is opening. Other popups wait until Present() ends and releases it.
    const Engine::RunningRoutine presenting = RunOpening(Present(popup, flags, data, opening.Hold()), popup, data);
    co_yield Commands::WaitWhile([=] { return presenting.IsRunning() || popup->GetObject().IsActive(); });   // until it has closed
}

// Starts to open a popup, and returns it. If the popup can't open, opens and returns a message that says why, or returns nothing.
// With `forced`, the popup doesn't wait for others that are opening.
PopupManager::Answer PopupManager::TryToOpen(PopupBase& popup, OpenFlags flags, const PopupData& data, bool forced) {
    popup.phase = PopupBase::Phase::Requested;
    popup.GetTransform().SetParent(popupParent.Get());
    // A popup such as "Please update the game" blocks the game: no other popup can open until the player has closed it.
    if (isOpeningForbidden) return Refuse(popup, data ? data->onUnopenable : nullptr);

    switch (const ErrorType error = popup.CheckOpenConditions(data)) {   // each kind of popup has its own conditions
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

// Opens a popup, usually because the player has tapped a button. The popup first has to load, and to wait for other popups that are
// opening. (With `forced`, it doesn't wait for them.) If the player starts something else meanwhile, such as a level, the popup
// doesn't open any more.
CommandEnumerator PopupManager::Open(Handle<PopupBase> popup, OpenFlags flags, PopupData data, bool forced) {
    // The popup also opens if the player is busy now. But `attention` ends when they start something else.
    const Attention attention = Attention::IfPlayerIsFree();
    // The rest of the game can ask whether a popup is queued or opening. While one of these tokens exists, the answer is yes.
    CommandLibrary::Token queuedToken = queued.Hold();
    Run(HoldTaps(popup));   // a second tap on the button would open the popup twice
    while (MustWaitToOpen(forced)) co_yield nullptr;
    CommandLibrary::Token openingToken = opening.Hold();
    queuedToken = nullptr;

    co_yield LoadWithSpinner(popup, data);
    co_yield nullptr;   // lets popups that are closed in the same frame close first
    co_yield Commands::WaitWhile([this] { return HasBlockingPopup(); });   // for example "Please update the game"

    const bool mustOpen = Has(flags, OpenFlags::IsUnclearable);   // a popup like "Please update the game" itself
    if (attention.IsOver() && !mustOpen) popup->Close();          // it isn't visible yet, so this only cancels it
    const bool isCancelled = popup->phase != PopupBase::Phase::Requested;   // by the line above, or by a tap on the spinner
    if (isCancelled) co_return Drop(*popup, data);
    if (Has(flags, OpenFlags::ClearStack)) co_yield ClearStacks();   // closes all other popups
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

// Loads the pictures that the popup shares with others of its group, and then everything else that it needs. If that takes too
// long, the popup opens with what is there.
CommandEnumerator PopupManager::Load(Handle<PopupBase> popup, PopupData data) {
    Engine::PreloadPictures(popup->GetObject());   // continues in the background
    const auto isLoaded = std::make_shared<bool>(false);
    const auto finish = [isLoaded] { *isLoaded = true; };
    const auto loadOwnAssets = [=] {
        const bool isStarted = Engine::Guard([&] { popup->PrewarmAssets(data, finish); });   // calls finish() when it is done
        if (!isStarted) finish();                                                            // an error has interrupted it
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

// Gives up a popup that was requested, but can't open. Still calls its onClose(), because other code may wait for that.
void PopupManager::Drop(PopupBase& popup, const PopupData& data) {
    // A popup such as "Please update the game" has prevented all others from opening since it was requested.
    if (popup.blocksOtherPopups) isOpeningForbidden = false;
    const Action onCloseOfPopup = std::exchange(popup.onClose, nullptr);   // removed, because the popup will be used again
    Call(data && data->onClose ? data->onClose : onCloseOfPopup);          // callers can set it in either place
    PutAway(popup);
}

// Shows a popup in front of all others, with an animation and a dark background. The next popup can open when this function has
// ended.
CommandEnumerator PopupManager::Push(Handle<PopupBase> popup) {
    Assert::IsTrue(IsOpening(), "isOpening == true");
    if (popupStack.empty()) firstPopupOpening();
    popup->GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));   // popups have their own camera, which draws this layer
    Engine::Guard([&] { popup->Show(DataFramework::Get<ScreenObserver>()->GetCurrentSceneName()); });
    if (popup->hidesPopupsBelow) HideOpenPopups();   // they return when this popup closes
    if (popup->GetPlayOpenSound()) PlayBannerSound();
    SortInFront(*popup);

    if (popupStack.empty()) stackTouchBlock = touchBlocks.Hold();   // touches don't reach the screen below any more
    popupStack.push_back(popup);
    // In levels, players use both thumbs. But on a wet screen, the phone also reports touches that nobody has made. These mustn't
    // buy anything.
    Engine::Input::isMultiTouchPaused = true;
    FastForward::StopIfCovered();   // the player may have tapped to speed up an animation, which this popup now covers
    // If the player is typing, the keyboard of a phone would cover the popup, and the back button would only end the typing.
    if (const auto field = Engine::InputField::GetSelected()) field->Deselect();
    if (popup->GetUseBackgroundImage()) FadeInBackgroundImage(*popup);
    co_yield MoveIn(popup);
    co_yield Commands::WaitForSeconds(holdAfterMove);
}

// Moves all open popups off the screen, but doesn't close them.
void PopupManager::HideOpenPopups() {
    for (const auto& popup : popupStack | std::views::reverse) {
        if (popup->GetObject().IsActive() && !popup->isHidden) StartMovingOut(*popup, /*staysOnStack=*/true);
    }
}

// Lets a new popup be drawn in front of all open popups, and the dark background between it and them.
void PopupManager::SortInFront(PopupBase& popup) {
    const int backgroundOrder = baseSorting + GetUsedLayers();   // what has a higher number is drawn further in front
    PutBackgroundUnder(popup, backgroundOrder);
    popup.SetSorting(backgroundOrder + picturesLayer);
}

// Moves a popup onto the screen: a new one, or one that was hidden while another popup covered it.
CommandEnumerator PopupManager::MoveIn(Handle<PopupBase> popup) {
    popup->isHidden = false;
    if (popup->GetHelpPuType() != HelpPuType::None) popup->InitHelp(*helpButton);
    const auto animator = popup->GetComponent<Engine::Animator>();
    if (!animator) co_return;
    if (popup->GetUseOwnAnimateOpen()) {
        popup->OnUseOwnAnimateOpen();
    } else {
        animator->Play("MoveIn");
    }
    popup->LockWhileArriving(moveInLength);   // the buttons don't react yet
    co_yield Commands::WaitForSeconds(moveInLength);
    // If the popup was hidden until a moment ago, its buttons may still be disabled from then.
    const bool isStillOpen = IsStacked(*popup);
    if (isStillOpen && popup->GetActivateAllButtonsOnOpen()) popup->SetButtonsInteractable(true);
}

// --- Closing

void PopupManager::ClosePopup(Action finishAction) {
    if (!IsClosing() && !popupStack.empty()) Close(*popupStack.back(), std::move(finishAction));
}

// Closes a popup, and then calls `next`, for example to open another popup. Only the first call has an effect, so a second tap on
// the close button does no harm.
void PopupManager::Close(PopupBase& popup, Action next) {
    using enum PopupBase::Phase;
    if (popup.phase == Requested) {
        popup.phase = Closed;   // the popup isn't visible yet, and now it won't open
        return Call(next);
    }
    if (popup.phase != Open) return;
    popup.phase = Closing;
    popup.RefreshButtons();   // disables them, because of the new phase
    popup.MarkSeen();         // tells the code that has opened the popup
    // `next` must run exactly once, even if an error interrupts the closing. So two functions share it: CloseOnTop() or
    // CloseAfterError() takes it out of `pendingNext`, and calls it.
    const auto pendingNext = std::make_shared<Action>(std::move(next));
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
    const auto isStillOpen = [popup] { return popup && IsOpen(*popup); };   // false if all popups were closed at once meanwhile
    // If another popup covers this one, both disappear together. Otherwise, this one would become visible only to close.
    const bool wasCovered = GetCurrentPopup() != popup;
    const auto mustWait = [=, this] { return GetCurrentPopup() != popup || (IsClosing() && !wasCovered); };
    while (isStillOpen() && mustWait()) co_yield nullptr;
    if (isStillOpen()) {
        const CommandLibrary::Token closingToken = closing.Hold();   // no other popup closes at the same time
        if (*next) touchBlock = touchBlocks.Hold();
        Engine::Guard([&] { popup->OnLeaving(); }, popup->GetTypeName());   // the popup closes even if this fails
        // If no popup is moving, the player only sees how the dark background fades out.
        const bool isMoving = wasCovered || !popup->isHidden;
        const double duration = isMoving ? holdAfterMove : moveOutLength;
        co_yield Pop();
        co_yield Commands::WaitForSeconds(duration);
    }
    Call(std::exchange(*next, nullptr));   // empties `next` first, so that it can't be called twice
}

// Closes the popup on top. The popup below it then gets the dark background, which all popups share.
CommandEnumerator PopupManager::Pop() {
    const Handle<PopupBase> closed = popupStack.back();
    popupStack.pop_back();
    closed->phase = PopupBase::Phase::Closed;
    if (closed->blocksOtherPopups) isOpeningForbidden = false;   // a popup such as "Please update the game" allows no others
    const bool isLast = popupStack.empty();
    if (isLast) {
        stackTouchBlock = nullptr;   // touches reach the screen below again
        Engine::Input::isMultiTouchPaused = false;
        if (closed->GetUseBackgroundImage()) FadeOutBackgroundImage();
        lastPopupClosing();
    } else {
        ReturnBackgroundTo(*popupStack.back(), *closed);
    }
    if (closed->GetPlayCloseSound() && !closed->isHidden) PlayBannerSound();
    StartMovingOut(*closed, /*staysOnStack=*/false);
    if (closed->hidesPopupsBelow) co_yield BringBackHiddenPopups();
}

// Some popups move all popups below them off the screen. Called when such a popup has closed: the others move in again, unless they
// would only close next.
CommandDelegate PopupManager::BringBackHiddenPopups() {
    CommandLibrary::CommandList moves;
    for (const auto& popup : popupStack | std::views::reverse) {
        const bool isAboutToClose = popup->phase == PopupBase::Phase::Closing;
        if (popup->comesBack && !isAboutToClose) moves.push_back(MoveIn(popup));
        if (popup->hidesPopupsBelow) break;   // the popups below this one stay hidden
    }
    return Commands::Parallel(std::move(moves));
}

CommandEnumerator PopupManager::ClearStacks() {
    const CommandLibrary::Token closingToken = closing.Hold();
    for (const auto& popup : popupStack) popup->comesBack = false;   // popups that are hidden now needn't appear to close
    while (!popupStack.empty()) co_yield Pop();
}

// Moves a popup off the screen. With `staysOnStack`, the popup isn't closed, but only makes room for another popup. It returns when
// that popup has closed.
void PopupManager::StartMovingOut(PopupBase& popup, bool staysOnStack) {
    rays->SetBool("IsOn", false);   // fades out the rays of light behind some popups
    const auto animator = popup.GetComponent<Engine::Animator>();
    const bool hasOwnAnimation = popup.GetUseOwnAnimateOpen();   // such popups have already started it in OnLeaving()
    const bool wasHidden = std::exchange(popup.isHidden, true);
    if (animator && !hasOwnAnimation && !wasHidden) animator->Play("MoveOut");
    popup.SetButtonsInteractable(false);
    StartRoutine(AfterClose(popup, staysOnStack));   // waits for the end of the animation
}

// Waits until the closing animation has ended, and then puts the popup away. A popup that was only moved off the screen
// stays on the stack.
Engine::Routine PopupManager::AfterClose(Handle<PopupBase> popup, bool staysOnStack) {
    const auto animator = popup->GetComponent<Engine::Animator>();
    // Popups share one closing animation. But a template can have its own, in a clip with the name "FadeOut".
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

// Called when `closed` was the popup on top, and has closed. Moves the dark background behind `top`, the popup that is on top now.
void PopupManager::ReturnBackgroundTo(const PopupBase& top, const PopupBase& closed) {
    if (top.phase == PopupBase::Phase::Closing) return;   // it will disappear in a moment, too
    // What has a higher number is drawn further in front. All popups below `top` have numbers up to this one.
    const int orderOfPopupsBelow = baseSorting + GetUsedLayers() - top.GetUsedCanvasLayers();
    PutBackgroundUnder(top, orderOfPopupsBelow + 1);
    // If the closed popup had no dark background, `top` gets none either. (At the moment, all popups have one.)
    FadeBackground(closed.GetUseBackgroundImage() ? top.GetBgAlpha() : 0, fadeInDuration);
}

// All popups share one dark background. Moves it behind `popup`, which is now on top. `order` is the background's sorting order.
// Objects with a higher sorting order are drawn further in front.
void PopupManager::PutBackgroundUnder(const PopupBase& popup, int order) {
    // If no popup is open, the background is invisible, or just fading out. Then it can simply move.
    const bool isBehindOtherPopup = backgroundImage->GetAlpha() > 0 && !popupStack.empty();
    if (isBehindOtherPopup) CrossFadeBackground();
    backgroundCanvas->sortingOrder = order;
    rayCanvas->sortingOrder = order + raysLayer;   // rays of light, between the background and the popup
    // If objects have the same sorting order, the later sibling is in front. So the background also has to be the sibling directly
    // before the popup.
    MoveDirectlyBefore(popup.GetTransform(), backgroundImage->GetTransform());
}

// Called just before the dark background moves behind another popup. A copy of it stays at the old place and fades out there, while
// the background itself fades in at its new place. So the screen doesn't flash.
void PopupManager::CrossFadeBackground() {
    const float alpha = backgroundImage->GetAlpha();
    Engine::Image& copy = Engine::SceneObject::Instantiate(backgroundImage, popupParent.Get());
    copy.SetRaycastTarget(false);   // taps pass through the copy
    Commands::RunOn(FadeAway(copy), *this);
    backgroundImage->SetAlpha(0);
    FadeBackground(alpha, fadeInDuration);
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
// disappears then. Otherwise, it stays and blocks the next taps. No screen uses this function at the moment.
void PopupManager::ListenForTapAnywhere(Action onTapAction, bool disableAfter) {
    tapAnywhereDetector->GetObject().SetActive(true);
    tapAnywhereDetector->clicked.Add(*this, [this, onTapAction = std::move(onTapAction), disableAfter] {
        tapAnywhereDetector->clicked.Clear();   // removes this listener, but the event keeps it alive until it returns
        if (disableAfter) tapAnywhereDetector->GetObject().SetActive(false);
        Call(onTapAction);
    });
}

bool PopupManager::MustWaitForBanner() const { return Engine::Clock::GetUnscaledTime() < queueBlockedUntil; }

// Called when the player presses the phone's back button. Closes the popup on top, or cancels a popup that is still loading.
// Returns true if there is nothing to close. Then the level or the map can react instead.
bool PopupManager::OnGoogleBackButtonPressed() {
    if (GetShowSpinner()) OnSpinnerClicked();   // like a tap on the spinner, which is visible while a popup is loading
    // A popup that OnSpinnerClicked() has just cancelled still counts as opening. So the same press doesn't close the one below it.
    if (IsAnimating() || GetShowSpinner()) return false;
    const bool isSomethingOpening = IsExpectingPopup() || IsInTransition();   // a popup or a scene
    if (popupStack.empty()) return !isSomethingOpening;                       // the map must not react in the meantime
    popupStack.back()->TryBackButtonTrigger();
    return false;
}

}  // namespace Corvex::Popup
