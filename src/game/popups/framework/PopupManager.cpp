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

CommandDelegate HoldWhile(CommandCondition isComing) {
    return Commands::WaitWhile([isComing = std::move(isComing), left = maxHold]() mutable {
        left -= std::min(Engine::Clock::GetUnscaledDelta(), maxFrameTime);
        return left > 0 && isComing();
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

void PopupManager::OnCreate() {
    instance = this;
    LogContextHandler::sources.popupStack = [self = Handle(this)] { return self ? self->GetStackedPopupNames() : ""; };
    ASSERT_PRESENT(fBFriendsRanking, autoPopupManager, backgroundCanvas, tapAnywhereDetector, downloadProgressBar);
    blockingQueue = GetComponent<UiBlockingQueue>();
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
        if (!isCovered) self->backgroundImage->SetRaycastTarget(false);   // taps pass through the background while it fades out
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

void PopupManager::OnLateUpdate() {
    if (std::exchange(haveChildrenChanged, false)) GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));
    Engine::ReserveLayersFor(*popupCamera);

    const bool isBusy = spinner->IsActiveSelf() || IsAnimating() || IsShowingToast() || GoodsFlight::IsUnderWay() ||
                        downloadProgressBar->GetObject().IsActiveSelf() ||
                        tapAnywhereDetector->GetObject().IsActiveSelf();   // needs the camera to detect taps
    const bool isNeeded = !popupStack.empty() || isBusy;
    if (popupCamera->IsEnabled() == isNeeded) return;
    popupCamera->SetEnabled(isNeeded);
    if (!isNeeded) SetPlaneLayerToPu(false);
}

void PopupManager::OnDisable() {
    if (!Engine::World::Get().IsQuitting()) Logger::Log(Logger::LogCode::PopupManagerDisabled, "");
}

Engine::RunningRoutine PopupManager::Run(CommandEnumerator commands) {
    return CommandLibrary::EnumeratorCommandDelegateExtension::RunOn(std::move(commands), *this);
}

// --- Opening

// Runs the commands that open a popup. If they fail before the popup is on the stack, the popup is dropped. If they
// fail later, for example during the animation, the popup stays open.
Engine::RunningRoutine PopupManager::RunOpening(CommandEnumerator commands, Handle<PopupBase> popup, PopupData data) {
    const auto settle = [=, this] {
        if (popup && popup->phase != PopupBase::Phase::Away && !IsStacked(*popup)) Drop(*popup, data);
    };
    return Commands::RunOn(Commands::Try(std::move(commands), settle), *this);
}

PopupBase& PopupManager::GetPu(std::string_view type) {
    ObjectPool& pool = ObjectPool::GetInstance();
    Handle<Zuzivaz::PoolableBehaviour> copy = pool.GetPoolObjectIfExist(type);
    if (!copy) {
        Zuzivaz::PoolableBehaviour& original = pool.GetPoolObjectTemplate(type);
        original.GetObject().SetActive(false);   // so that the copy is created inactive
        copy = Engine::SceneObject::Instantiate(Handle(original), popupParent.Get());
    }
    Engine::Transform& place = copy->GetTransform();
    place.SetParent(popupParent.Get(), false);
    place.SetAsLastSibling();
    place.SetLocalScale({1, 1, 1});
    place.SetLocalPosition({0, 0, 0});
    place.SetAnchors({0, 0}, {1, 1});
    place.SetOffsets({0, 0}, {0, 0});
    auto& popup = dynamic_cast<PopupBase&>(*copy);
    popup.onClose = nullptr;   // still set if the popup was requested before, but couldn't open
    popup.phase = PopupBase::Phase::Expected;
    return popup;
}

PopupBase& PopupManager::ShowPU(PopupBase& popup, OpenFlags actions, const PopupData& data, bool forced) {
    TryToOpen(popup, actions, data, forced);
    return popup;
}

CommandEnumerator PopupManager::ShowPUAndWaitForClose(Handle<PopupBase> popUp, PopupData data, OpenFlags flags) {
    const Answer answer = TryToOpen(*popUp, flags, data, true);
    co_yield Commands::WaitWhile([answer] {
        return answer.opening.IsRunning() || (answer.popup && answer.popup->GetObject().IsActive());
    });
}

CommandLibrary::CommandWithAnswer PopupManager::ShowIfFree(Handle<PopupBase> popup, PopupData data, OpenFlags flags) {
    const auto wasFree = std::make_shared<bool>(true);
    return {OpenIfFree(popup, flags, std::move(data), wasFree), wasFree};
}

// Loads the popup first, and then checks whether the player is free, because they may start something else while the popup loads.
CommandEnumerator PopupManager::OpenIfFree(Handle<PopupBase> popup, OpenFlags flags, PopupData data,
                                           std::shared_ptr<bool> wasFree) {
    popup->phase = PopupBase::Phase::Expected;
    *wasFree = !unclearablePuOpened;
    if (!*wasFree || popup->CheckOpenConditions(data) != ErrorType::None) co_return popup->Hide();
    co_yield Load(popup, data);
    co_yield Commands::WaitWhile([] { return GoodsFlight::IsWatched() || IsClosing(); }, GoodsFlight::watchTimeout);
    *wasFree = static_cast<bool>(Attention::Ask());
    if (!*wasFree) co_return PutAway(*popup);
    const Engine::RunningRoutine presenting = RunOpening(Present(popup, flags, data, opening.Hold()), popup, data);
    co_yield Commands::WaitWhile([=] { return presenting.IsRunning() || popup->GetObject().IsActive(); });
}

PopupManager::Answer PopupManager::TryToOpen(PopupBase& popup, OpenFlags actions, const PopupData& data, bool forced) {
    popup.phase = PopupBase::Phase::Expected;
    popup.GetTransform().SetParent(popupParent.Get());
    if (unclearablePuOpened) return Refuse(popup, data ? data->onUnopenable : nullptr);
    popup.isUnclearable = Has(actions, OpenFlags::IsUnclearable);
    if (popup.isUnclearable) unclearablePuOpened = true;

    switch (const ErrorType error = popup.CheckOpenConditions(data)) {
        case ErrorType::None: return {popup, RunOpening(Open(popup, actions, data, forced), popup, data)};
        case ErrorType::Silent: return Refuse(popup, data ? data->onSilentError : nullptr);
        default:
            Refuse(popup, nullptr);
            Zuzivaz::MessageData message;
            message.errorType = error;
            if (data) message.onClose = data->onClose;
            return TryToOpen(GetPu<Zuzivaz::PopupMessage>(), OpenFlags::None, message, forced);
    }
}

PopupManager::Answer PopupManager::Refuse(PopupBase& popup, const Action& callback) {
    Call(callback);
    popup.Hide();
    return {};
}

CommandEnumerator PopupManager::Open(Handle<PopupBase> popup, OpenFlags flags, PopupData data, bool forced) {
    const Attention attention = Attention::Ask();
    CommandLibrary::Token turn = queued.Hold();
    Run(HoldTaps(popup));
    while (IsQueueBlocked() || (!forced && (IsOpening() || GetInPlaneTransition()))) co_yield nullptr;
    turn = opening.Hold();
    const Engine::RunningRoutine loading = Run(Load(popup, data));
    co_yield HoldWhile([=] { return loading.IsRunning(); });
    if (loading.IsRunning()) co_yield ShowSpinnerWhileLoading(popup, loading);
    co_yield nullptr;   // lets popups that are closed in the same frame close first
    co_yield Commands::WaitWhile([this] { return HasUnclearablePopup(); });
    // Don't open the popup if the player has started something else while it was loading.
    if (attention.IsOver() && !Has(flags, OpenFlags::IsUnclearable)) popup->phase = PopupBase::Phase::Away;
    if (Has(flags, OpenFlags::ClearStack) && popup->phase == PopupBase::Phase::Expected) co_yield ClearStacks();
    co_yield Present(popup, flags, data, std::move(turn));
}

// Blocks taps until the requested popup opens, because a second tap would request it again.
CommandEnumerator PopupManager::HoldTaps(Handle<PopupBase> popup) {
    const Zuzivaz::ButtonHold taps;
    co_yield HoldWhile([popup] { return popup && popup->phase == PopupBase::Phase::Expected; });
}

// Shows a spinner while the popup loads. The player can cancel with a tap or the back button.
CommandEnumerator PopupManager::ShowSpinnerWhileLoading(Handle<PopupBase> popup, Engine::RunningRoutine loading) {
    const CommandLibrary::Token spinnerToken = ShowSpinner();
    const auto cancelListener = spinnerClicked.Add(*popup, [popup] { popup->Close(); });
    co_yield Commands::WaitWhile([=] { return loading.IsRunning() && popup->phase == PopupBase::Phase::Expected; });
    spinnerClicked.Remove(cancelListener);
}

// Shows the popup, unless filling it with data fails. The unnamed parameter is a token from `opening`. While the
// coroutine holds it, IsOpening() returns true.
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
    const bool isFilled = popup.phase == PopupBase::Phase::Expected &&
                          Engine::Guard([&] { popup.PreparePopup(data, flags); }, popup.GetTypeName());
    if (!isFilled) Drop(popup, data);
    return isFilled;
}

// Removes a popup that never opened. Still calls onClose, because other code may be waiting for it.
void PopupManager::Drop(PopupBase& popup, const PopupData& data) {
    if (popup.isUnclearable) unclearablePuOpened = false;
    const Action ownOnClose = std::exchange(popup.onClose, nullptr);
    Call(data && data->onClose ? data->onClose : ownOnClose);
    PutAway(popup);
}

CommandEnumerator PopupManager::Push(Handle<PopupBase> popup) {
    Assert::IsTrue(IsOpening(), "isOpening == true");
    if (popupStack.empty()) firstPopupOpening();
    popup->GetObject().SetLayerOfTree(Engine::GetRenderLayer("Popups"));
    Engine::Guard([&] { popup->Show(DataFramework::Get<ScreenObserver>()->GetCurrentSceneName()); });

    if (popup->hidesPreviousPus) {
        for (const auto& below : popupStack | std::views::reverse) {
            if (below->GetObject().IsActive()) AnimateClosePu(*below, true);
        }
    }
    if (popup->GetPlayOpenSound()) PlayBannerSound();
    const int order = baseSorting + GetUsedLayers();
    PutBackgroundUnder(*popup, order);
    popup->SetSorting(order + 4);

    if (popupStack.empty()) stackTouchBlock = touchBlocks.Hold();
    popupStack.push_back(popup);
    FastForward::StopIfCovered();   // the player may have tapped to speed up what is below this popup
    if (popup->GetUseBackgroundImage()) FadeInBackgroundImage(*popup);
    co_yield AnimateOpen(popup);
    co_yield Commands::WaitForSeconds(holdAfterMove);
}

CommandEnumerator PopupManager::AnimateOpen(Handle<PopupBase> obj) {
    if (obj->GetHelpPuType() != HelpPuType::None) obj->InitHelp(*helpButton);
    const auto animator = obj->GetComponent<Engine::Animator>();
    if (!animator) co_return;
    if (obj->GetUseOwnAnimateOpen()) {
        obj->OnUseOwnAnimateOpen();
    } else {
        animator->Play("MoveIn");
    }
    obj->LockWhileArriving(moveInLength);
    co_yield Commands::WaitForSeconds(moveInLength);
    if (IsStacked(*obj) && obj->GetActivateAllButtonsOnOpen()) obj->SetButtonsInteractable(true);
}

// --- Closing

void PopupManager::ClosePU(Action finishAction) {
    if (!IsClosing() && !popupStack.empty()) Close(*popupStack.back(), std::move(finishAction));
}

void PopupManager::Close(PopupBase& popup, Action next) {
    using enum PopupBase::Phase;
    if (popup.phase == Expected) {
        popup.phase = Away;
        return Call(next);
    }
    if (popup.phase != Open) return;
    popup.phase = Leaving;
    popup.RefreshButtons();
    popup.MarkSeen();
    const auto then = std::make_shared<Action>(std::move(next));
    // Called if an error interrupts the closing. If the popup is still open, tries to close it again.
    const auto goOn = [this, popup = Handle(popup), then] {
        Action next = std::exchange(*then, nullptr);
        if (!popup || !IsStacked(*popup)) return Call(next);
        popup->phase = Open;
        Close(*popup, std::move(next));
    };
    Commands::RunOn(Commands::Try(CloseOnTop(popup, then), goOn), *this);
}

CommandEnumerator PopupManager::CloseOnTop(Handle<PopupBase> popup, std::shared_ptr<Action> next) {
    CommandLibrary::Token touches;   // blocks touches until `next` is called, so that the player can't open anything else first
    while (popup && IsOpen(*popup) && (IsClosing() || GetCurrentPopup() != popup)) co_yield nullptr;
    if (popup && IsOpen(*popup)) {
        const CommandLibrary::Token hold = closing.Hold();
        if (*next) touches = touchBlocks.Hold();
        Engine::Guard([&] { popup->OnLeaving(); }, popup->GetTypeName());
        co_yield Pop();
        co_yield Commands::WaitForSeconds(holdAfterMove);
    }
    Call(std::exchange(*next, nullptr));
}

CommandEnumerator PopupManager::Pop() {
    const Handle<PopupBase> obj = popupStack.back();
    popupStack.pop_back();
    obj->phase = PopupBase::Phase::Away;
    if (obj->isUnclearable) unclearablePuOpened = false;
    if (!popupStack.empty()) {
        const PopupBase& top = *popupStack.back();
        if (top.phase != PopupBase::Phase::Leaving) {   // a popup that is about to close doesn't need the background
            PutBackgroundUnder(top, baseSorting + GetUsedLayers() - top.GetUsedCanvasLayers() + 1);
            FadeBackground(obj->GetUseBackgroundImage() ? top.GetBgAlpha() : 0, fadeInDuration);
        }
    } else {
        stackTouchBlock = nullptr;
        if (obj->GetUseBackgroundImage()) FadeOutBackgroundImage();
        lastPopupClosing();
    }
    if (obj->GetPlayCloseSound()) PlayBannerSound();
    AnimateClosePu(*obj, false);
    if (!obj->hidesPreviousPus) co_return;

    CommandLibrary::CommandList returning;
    for (const auto& below : popupStack | std::views::reverse) {
        returning.push_back(AnimateOpen(below));
        if (below->hidesPreviousPus) break;   // this popup already hides all popups below it
    }
    co_yield Commands::Parallel(std::move(returning));
}

CommandEnumerator PopupManager::ClearStacks() {
    const CommandLibrary::Token hold = closing.Hold();
    while (!popupStack.empty()) co_yield Pop();
}

void PopupManager::AnimateClosePu(PopupBase& obj, bool staysOnStack) {
    rays->SetBool("IsOn", false);
    const auto animator = obj.GetComponent<Engine::Animator>();
    if (animator && !obj.GetUseOwnAnimateOpen()) animator->Play("MoveOut");
    obj.SetButtonsInteractable(false);
    StartRoutine(AfterClose(obj, staysOnStack));
}

// Waits until the closing animation has ended, and then puts the popup away. A popup that was only moved off the screen
// stays on the stack.
Engine::Routine PopupManager::AfterClose(Handle<PopupBase> obj, bool staysOnStack) {
    const auto animator = obj->GetComponent<Engine::Animator>();
    const float ownLength = animator && animator->IsActiveAndEnabled() ? animator->GetClipLength("FadeOut") : 0;
    co_await Engine::Seconds{ownLength > 0 ? ownLength : moveOutLength};
    obj->SetButtonsInteractable(true);
    if (!staysOnStack) PutAway(*obj);
}

void PopupManager::PutAway(PopupBase& popup) {
    Engine::Guard([&] { popup.ReleaseAssets(); }, popup.GetTypeName());
    DataFramework::Get<AddressableManager>()->ReleasePUAtlas(popup.GetEventGroup(), popup.GetTypeName());
    popup.Hide();
}

// --- Stack and background

bool PopupManager::IsPlayerBusy() const {
    const bool isElsewhere = DragDetector::IsBlockedBy(UiBlocker::PartnerScreen);
    return isElsewhere || GetShowSpinner() || !IsClear() || IsExpectingPu() || FTUEManager::GetInstance()->IsRunning();
}

bool PopupManager::IsIdle() const {
    return !IsPlayerBusy() && !IsClosing() && !IsInTransition() && !GoodsFlight::IsUnderWay();
}

// Returns false during transitions, and before the level map exists.
bool PopupManager::IsPlayerAwayFromMap() const {
    return GetLevelMap() && !IsInTransition() && (!IsClear() || !GetLevelMap()->IsInView());
}

bool PopupManager::HasUnclearablePopup() const {
    return std::ranges::any_of(popupStack, [](auto& each) { return each->GetIsUnclearable(); });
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
    return GetPu(found->type);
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

// Moves the dark background behind another popup. If the background is visible, a copy fades out at the old position
// while the original fades in at the new position.
void PopupManager::PutBackgroundUnder(const PopupBase& popup, int order) {
    Engine::Transform& background = backgroundImage->GetTransform();
    if (const float alpha = backgroundImage->GetAlpha(); alpha > 0 && !popupStack.empty()) {
        Engine::Image& shade = Engine::SceneObject::Instantiate(backgroundImage, popupParent.Get());
        shade.SetRaycastTarget(false);
        Commands::RunOn(FadeAway(shade), *this);
        backgroundImage->SetAlpha(0);
        FadeBackground(alpha, fadeInDuration);
    }
    const int place = popup.GetTransform().GetSiblingIndex();
    background.SetSiblingIndex(background.GetSiblingIndex() < place ? place - 1 : place);
    backgroundCanvas->sortingOrder = order;
    rayCanvas->sortingOrder = order + 1;
}

void PopupManager::FadeInBackgroundImage(const PopupBase& obj) {
    backgroundImage->SetEnabled(true);
    backgroundImage->SetRaycastTarget(true);
    FadeBackground(obj.GetBgAlpha(), obj.GetBgAlpha() > 0 ? fadeInDuration : 0);
}

void PopupManager::FadeOutBackgroundImage() { FadeBackground(0, moveOutLength); }

void PopupManager::FadeBackground(float alpha, double duration) {
    backgroundFade.Stop();
    backgroundFade = Commands::RunOn(Commands::AlphaTo(backgroundImage, alpha, duration, Ease::InQuad()), *this);
}

void PopupManager::PlayBannerSound() { AudioController::GetInstance().PlayPUSound(SoundEffectType::ShowBanner); }

// --- Overlays

void PopupManager::SetPlaneLayerToPu(bool isOverPopups) {
    transition->SetOverPopups(isOverPopups ? popupCamera : nullptr);
}

bool PopupManager::PlayCurrentLevel() { return GetLevelMap() && GetLevelMap()->PlayCurrentLevel(); }

void PopupManager::ShowToast(const std::string& text, int ignoreCharCount) {
    toast->Show(text, ignoreCharCount);
}

bool PopupManager::IsShowingToast() const { return toast->GetObject().IsActive(); }

void PopupManager::ListenForTapAnywhere(Action onTapAction, bool disableAfter) {
    tapAnywhereDetector->GetObject().SetActive(true);
    tapAnywhereDetector->clicked.Add(*this, [this, onTapAction = std::move(onTapAction), disableAfter] {
        tapAnywhereDetector->clicked.Clear();
        if (disableAfter) tapAnywhereDetector->GetObject().SetActive(false);
        Call(onTapAction);
    });
}

bool PopupManager::IsQueueBlocked() const { return Engine::Clock::GetUnscaledTime() < queueBlockedUntil; }

bool PopupManager::OnGoogleBackButtonPressed() {
    if (GetShowSpinner()) OnSpinnerClicked();
    if (IsAnimating() || GetShowSpinner()) return false;
    if (popupStack.empty()) return !IsExpectingPu() && !IsInTransition();   // ignore the button while a popup or scene is opening
    popupStack.back()->TryBackButtonTrigger();
    return false;
}

}  // namespace Corvex::Popup
