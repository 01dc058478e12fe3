#include "game/popups/framework/PopupBase.h"

#include <ranges>

#include "engine/animation/Animator.h"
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

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

}  // namespace

void PopupBase::Describe(Engine::Fields& fields) {
    AUTHORED(fields, sorting, spriteGroup, helpPuType, currencyBar);
    fields.Method("OnCloseAnimationStarted", &PopupBase::OnCloseAnimationStarted);
    fields.Method("OnFadedIn", &PopupBase::OnFadedIn);
    fields.Method("OnFadedOut", &PopupBase::OnFadedOut);
}

void PopupBase::OnCreate() {
    canvas = GetComponent<Engine::Canvas>();
    group = GetComponent<Engine::CanvasGroup>();
    for (const auto& button : GetComponentsInChildren<Engine::Button>(true)) {
        if (std::ranges::any_of(closeNames, [&](auto name) { return Contains(button->GetName(), name); })) {
            button->clicked.Add(this, &PopupBase::OnCloseButton);
        }
    }
}

void PopupBase::OnEnable() {
    if (currencyBar) StartRoutine(PlayCurrencyBarIntroAnimation(true));
}

void PopupBase::OnCloseAnimationStarted() {
    if (spriteGroup) spriteGroup->Disable();
}

void PopupBase::OnDisable() {
    isArriving = false;
    RefreshButtons();
    if (currencyBar) currencyBar->GetObject().SetActive(false);
    if (const auto action = std::exchange(onClose, nullptr)) action();
}

void PopupBase::PreparePopup(const PopupData& data, OpenFlags flags) {
    autoPopupType = PopupManager::GetAutoPopupNameByType(*this);
    startedAsAutoPu = Has(flags, OpenFlags::IsAutoPu);
    isUnclearable = Has(flags, OpenFlags::IsUnclearable);
    if (data && data->onClose) onClose = data->onClose;
    onSeen = data ? data->onSeen : nullptr;
    // Popups are reused, so reset scroll positions, animations and particles.
    for (const auto& list : GetComponentsInChildren<Engine::ScrollView>(true)) list->SetNormalizedPosition({0, 1});
    for (const auto& animator : GetComponentsInChildren<Engine::Animator>(true)) animator->Rewind();
    for (const auto& emitter : GetComponentsInChildren<Engine::ParticleEmitter>(true)) emitter->Clear();
    UpdatePopup(data);
    phase = Phase::Open;
    RefreshButtons();
}

void PopupBase::Show(const std::string& currentScreen) {
    GetObject().SetActive(true);
    TriggerTrackingEvent(currentScreen);
}

void PopupBase::TriggerTrackingEvent(const std::string& currentScreen) {
    AnalyticsNavigationData data;
    data.SetScreenName(currentScreen).SetPopupName(std::string(GetTypeName())).SetIsAutoPu(startedAsAutoPu);
    FillViewAnalytics(data);
    DataFramework::Get<AnalyticsDataDispatcher>()->FirePopupViewed(std::move(data));
}

void PopupBase::Hide() {
    startedAsAutoPu = false;
    phase = Phase::Away;
    GetObject().SetActive(false);
    ObjectPool::GetInstance().ReturnPoolObject(*this);
}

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
    arrival = StartRoutine(Arrive(seconds));
}

Engine::Routine PopupBase::Arrive(float seconds) {
    isArriving = true;
    RefreshButtons();
    co_await Engine::Seconds{seconds};
    isArriving = false;
    RefreshButtons();
}

// Buttons only react while the popup is open. After it has started to close, a second tap must not choose anything else.
void PopupBase::RefreshButtons() {
    if (group) group->isInteractable = interactable && !isArriving && phase == Phase::Open;
}

void PopupBase::TryBackButtonTrigger() {
    if (onBackButton) return onBackButton();
    for (const std::string_view name : closeNames) {
        for (const auto& button : GetComponentsInChildren<Engine::Button>()) {   // skips inactive buttons
            if (!Contains(button->GetName(), name)) continue;
            if (button->IsEnabled() && button->IsInteractable()) button->clicked();
            return;
        }
    }
}

void PopupBase::InitHelp(Engine::Button& helpPrefab) {
    if (!helpButton) {
        Engine::SceneObject& copy = Engine::SceneObject::Instantiate(helpPrefab.GetObject(), &GetTransform());
        helpButton = copy.GetComponent<Engine::Button>();
        helpButton->clicked.Add(this, &PopupBase::ShowHelp);
        PlaceHelpButton(copy.GetTransform());
        copy.SetActive(true);
    }
    helpButton->GetTransform().SetLocalScale({0, 0, 0});
    Commands::RunOn(Commands::Delayed(0.3, Commands::ScaleTo(helpButton, 1.25f, 0.4, Ease::OutBounce())), *this);
}

// Puts the help button into a top corner of the popup area.
void PopupBase::PlaceHelpButton(Engine::Transform& place) const {
    const float side = IsHelpOnTheRight() ? 1 : 0;
    place.SetAnchors({side, 1}, {side, 1});
    place.SetAnchoredPosition({side == 1 ? -64 : 64, -56});
}

void PopupBase::ShowHelp() {
    PopupManager& manager = PopupManager::GetInstance();
    if (helpPuType == HelpPuType::PiggyBank) {
        manager.ShowPU(manager.GetPu("PopupPiggyBankHelp"), OpenFlags::None, {});
    } else {
        manager.ShowHelpPu(helpPuType);
    }
}

Engine::Routine PopupBase::PlayCurrencyBarIntroAnimation(bool animateCurrencyBar) {
    if (animateCurrencyBar) co_await Engine::Seconds{0.5};
    currencyBar->GetObject().SetActive(true);
    if (animateCurrencyBar) currencyBar->PlayIntroAnimation();
}

CommandEnumerator PopupBase::OpenShopWithWiggleAnimation(PopupShopReason reason, std::function<void()> afterAction,
                                                         int price) {
    const auto bar = currencyBar ? currencyBar : GetComponentInChildren<InterfaceCurrency>();
    if (bar) bar->PlayWiggleAnimation(price);
    SetButtonsInteractable(false);
    co_yield Commands::WaitWhile([bar] { return bar && bar->IsAnimating(); });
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
