#include "game/popups/framework/PopupBase.h"

#include <ranges>

#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/widgets/sprites/SpriteGroup.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsNavigationData;
using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Popup::OpenFlags;
using Popup::PopupManager;

namespace {

// The names of close buttons contain one of these texts. If a popup has several, the device's back button presses a
// "CloseButton" rather than a "CloseBG".
constexpr std::string_view closeNames[] = {"CloseButton", "CloseBG"};

constexpr double helpDelay = 0.3, helpGrowDuration = 0.4;   // in seconds, for the help button
constexpr float helpScale = 1.25f;

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Scrolls all lists of a popup to the top, and resets its animations and particles. This is necessary because popups are used
// several times.
void ResetScrollingAndEffects(const PopupBase& popup) {
    constexpr bool withInactive = true;
    constexpr Engine::Vector2 top = {0, 1};
    for (const auto& list : popup.GetComponentsInChildren<Engine::ScrollView>(withInactive)) list->SetNormalizedPosition(top);
    for (const auto& animator : popup.GetComponentsInChildren<Engine::Animator>(withInactive)) animator->Rewind();
    for (const auto& emitter : popup.GetComponentsInChildren<Engine::ParticleEmitter>(withInactive)) emitter->Clear();
}

}  // namespace

void PopupBase::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, sorting, spriteGroup, helpPuType, currencyBar);
    // Events in the popup's animations call these methods.
    fields.AddMethod("OnCloseAnimationStarted", &PopupBase::OnCloseAnimationStarted);
    fields.AddMethod("OnFadedIn", &PopupBase::OnFadedIn);
    fields.AddMethod("OnFadedOut", &PopupBase::OnFadedOut);
}

// Finds the popup's close buttons by their names, so that templates needn't connect them.
void PopupBase::OnCreate() {
    canvas = GetComponent<Engine::Canvas>();
    group = GetComponent<Engine::CanvasGroup>();
    for (const auto& button : GetComponentsInChildren<Engine::Button>(/*withInactive=*/true)) {
        const bool isCloseButton = std::ranges::any_of(closeNames, [&](auto name) { return Contains(button->GetName(), name); });
        if (isCloseButton) button->clicked.Add(this, &PopupBase::OnCloseButton);
    }
}

void PopupBase::OnEnable() {
    if (currencyBar) StartRoutine(PlayCurrencyBarIntroAnimation(true));
}

void PopupBase::OnCloseAnimationStarted() {
    if (spriteGroup) spriteGroup->Disable();
}

// Called when the popup has disappeared. `onClose` lets the code that opened the popup continue.
void PopupBase::OnDisable() {
    isArriving = false;
    RefreshButtons();
    if (currencyBar) currencyBar->GetObject().SetActive(false);
    if (const auto action = std::exchange(onClose, nullptr)) action();
}

// Called just before a popup appears. Popups aren't destroyed when they close, but opened again with other data. So this function
// also replaces or resets everything that the last use has left behind.
void PopupBase::PreparePopup(const PopupData& data, OpenFlags flags) {
    autoPopupType = PopupManager::GetAutoPopupNameByType(*this);   // the popup's name in the list of those that open by themselves
    hasOpenedByItself = Has(flags, OpenFlags::IsAutoPu);           // false if the player has tapped a button to open it
    blocksOtherPopups = Has(flags, OpenFlags::IsUnclearable);      // no other popup can open before this one closes
    onSeen = data ? data->onSeen : nullptr;
    // The code that opens a popup can pass `onClose` in the data, or set it directly. In the second case, keep it.
    if (data && data->onClose) onClose = data->onClose;
    ResetScrollingAndEffects(*this);
    UpdatePopup(data);   // shows the data; each kind of popup has its own version of this function
    phase = Phase::Open;
    comesBack = true;
    RefreshButtons();   // the buttons only work in this phase
}

void PopupBase::Show(const std::string& currentScreen) {
    GetObject().SetActive(true);
    TriggerTrackingEvent(currentScreen);
}

// Reports to analytics that the player sees this popup.
void PopupBase::TriggerTrackingEvent(const std::string& currentScreen) {
    AnalyticsNavigationData data;
    data.SetScreenName(currentScreen).SetPopupName(std::string(GetTypeName())).SetIsAutoPu(hasOpenedByItself);
    FillViewAnalytics(data);
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePopupViewed(std::move(data));
}

// Returns the popup to the pool, which hands out the same object when a popup of this class is needed again.
void PopupBase::ReturnToPool() {
    hasOpenedByItself = false;
    phase = Phase::Closed;
    GetObject().SetActive(false);
    ObjectPool::GetInstance().ReturnPoolObject(*this);
}

// Sets the order in which the popup is drawn: higher numbers are in front.
void PopupBase::SetSorting(int order) {
    ASSERT_PRESENT(canvas);
    if (canvas) canvas->sortingOrder = order - 1;
    if (sorting) sorting->sortingOrder = order;
}

void PopupBase::Close(std::function<void()> next) { PopupManager::GetInstance().Close(*this, std::move(next)); }

void PopupBase::MarkSeen() {
    if (const auto seen = std::exchange(onSeen, nullptr)) seen();
}

void PopupBase::OnLeaving() {
    if (currencyBar) currencyBar->PlayOutroAnimation();
}

// Disables the whole CanvasGroup instead of each button. So buttons that were disabled before stay disabled afterwards,
// and no button changes its appearance while the popup moves.
void PopupBase::SetButtonsInteractable(bool newInteractable) {
    interactable = newInteractable;
    RefreshButtons();
}

void PopupBase::LockWhileArriving(float seconds) {
    arrival.Stop();
    arrival = StartRoutine(DisableButtonsFor(seconds));
}

// Runs while the popup moves into view. If the game hangs meanwhile, the player only sees the popup afterwards. Until then, their
// taps are meant for what was on the screen before.
Engine::Routine PopupBase::DisableButtonsFor(float seconds) {
    isArriving = true;
    RefreshButtons();
    const double end = Engine::Clock::GetWatchedTime() + seconds;
    co_await Engine::Until{[end] { return Engine::Clock::GetWatchedTime() >= end; }};
    isArriving = false;
    RefreshButtons();
}

// Buttons only react while the popup is open. After it has started to close, a second tap must not choose anything else.
void PopupBase::RefreshButtons() {
    if (group) group->isInteractable = interactable && !isArriving && phase == Phase::Open;
}

// The phone's back button does the same as the popup's close button, and nothing while that is disabled. Some popups handle it
// themselves, with `onBackButton`.
void PopupBase::TryBackButtonTrigger() {
    if (!interactable) return;   // for example while the gold counter shakes, before the shop opens
    if (onBackButton) return onBackButton();
    for (const std::string_view name : closeNames) {
        for (const auto& button : GetComponentsInChildren<Engine::Button>()) {   // skips inactive buttons
            if (!Contains(button->GetName(), name)) continue;
            if (button->IsEnabled() && button->IsInteractable()) button->clicked();
            return;
        }
    }
}

// Lets the popup's help button grow into view. Called each time the popup moves in; the first call creates the button.
void PopupBase::InitHelp(Engine::Button& buttonTemplate) {
    if (!helpButton) {
        Engine::SceneObject& copy = Engine::SceneObject::Instantiate(buttonTemplate.GetObject(), &GetTransform());
        helpButton = copy.GetComponent<Engine::Button>();
        helpButton->clicked.Add(this, &PopupBase::ShowHelp);
        PlaceHelpButton(copy.GetTransform());
        copy.SetActive(true);
    }
    helpButton->GetTransform().SetLocalScale({0, 0, 0});
    const auto grow = Commands::ScaleTo(helpButton, helpScale, helpGrowDuration, Ease::OutBounce());
    Commands::RunOn(Commands::Delayed(helpDelay, grow), *this);
}

// Puts the help button into a top corner of the popup area.
void PopupBase::PlaceHelpButton(Engine::Transform& place) const {
    const float side = IsHelpOnTheRight() ? 1 : 0;
    place.SetAnchors({side, 1}, {side, 1});
    place.SetAnchoredPosition({side == 1 ? -64 : 64, -56});
}

// Explains this popup in another popup, when the player taps the help button.
void PopupBase::ShowHelp() {
    PopupManager& manager = PopupManager::GetInstance();
    if (helpPuType == HelpPuType::PiggyBank) {   // has its own popup; all others share PopupHelp
        manager.ShowPopup(manager.TakePopup("PopupPiggyBankHelp"), OpenFlags::None, {});
    } else {
        manager.ShowHelpPopup(helpPuType);
    }
}

Engine::Routine PopupBase::PlayCurrencyBarIntroAnimation(bool animateCurrencyBar) {
    if (animateCurrencyBar) co_await Engine::Seconds{0.5};
    currencyBar->GetObject().SetActive(true);
    if (animateCurrencyBar) currencyBar->PlayIntroAnimation();
}

// For players who tap on something that costs more gold than they have: shakes the gold counter, and then opens the shop.
CommandEnumerator PopupBase::OpenShopWithWiggleAnimation(PopupShopReason reason, std::function<void()> afterAction,
                                                         int price) {
    const auto goldCounter = currencyBar ? currencyBar : GetComponentInChildren<InterfaceCurrency>();
    if (goldCounter) goldCounter->PlayWiggleAnimation(price);   // only shakes if the player has less gold than that
    SetButtonsInteractable(false);
    co_yield Commands::WaitWhile([goldCounter] { return goldCounter && goldCounter->IsAnimating(); });
    SetButtonsInteractable(true);
    DataFramework::Get<Popup::IShop>()->ShowShopPopup(reason, std::move(afterAction));
}

void PopupBase::SetAutoPopupConfirmation(bool isConfirmed) {
    DataFramework::Get<AutoPopupLogic>()->SetPopupConfirmation(autoPopupType, DataFramework::GetAppVersion(),
                                                               isConfirmed);
}

void PopupBase::WarnOfData(const std::type_info& expected) {
    const std::string name = Engine::DemangleTypeName(expected);
    Assert::IsTrue(false, "data is " + name.substr(name.rfind(':') + 1));
}

}  // namespace Corvex::Zuzivaz
