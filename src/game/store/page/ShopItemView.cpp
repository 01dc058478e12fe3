#include "game/store/page/ShopItemView.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Purchasable {

REGISTER_COMPONENT(ShopItemView)
REGISTER_COMPONENT(ShopItemHeartView)
REGISTER_COMPONENT(ShopItemBarView)
REGISTER_COMPONENT(HeartRefillUpdaterV2)
REGISTER_COMPONENT(NoAdsView)
REGISTER_COMPONENT(ShowForNonBuyersComponent)
REGISTER_COMPONENT(ExpandButton)
REGISTER_COMPONENT(LegalLanguage)

// Returns a text such as "x3". For goods that last for some time, `amount` is in minutes, and the text is a time.
std::string GetAmountString(GoodType type, int amount) {
    using Units = TimeHelper::TimeUnits;
    if (GoodAssets::IsDurationItem(type)) {
        // Rounded down: 90 minutes are "90m", 150 minutes are "2h", 36 hours are "36h", and 48 hours are "2d".
        constexpr int hour = 60, day = 24 * hour;
        const bool isWholeHour = amount % hour <= 1;   // a rule of the game: 61 minutes are "1h", too
        const bool isWholeDay = amount % day == 0;
        Units unit = Units::None;   // GenerateTimeString() then chooses the largest unit that fits
        if (amount < 2 * hour && !isWholeHour) unit = Units::Minutes;   // such as 90 minutes
        if (amount > day && !isWholeDay) unit = Units::Hours;           // such as 36 hours
        const std::string noLabel;   // before or after the time
        return TimeHelper::GenerateTimeString(noLabel, std::chrono::minutes(amount), noLabel, /*useFullWords=*/false,
                                              /*addOne=*/false, unit);
    }
    if (type != GoodType::Gold) return fmt::format("x{}", amount);
    return Extension::StringExtensions::AsGoldString(amount);
}

// --- Shop items

void ShopItemView::Describe(Engine::Fields& fields) {
    AUTHORED(fields, iconImage, amountText, priceText, clickablePanelButton, buyButton, locked);
}

void ShopItemView::SetView(Engine::SpriteRef icon, const std::string& amountDetail, const std::string& price) {
    iconImage->SetSprite(std::move(icon));
    if (amountText) amountText->SetText(amountDetail);
    if (priceText) priceText->SetPlainText(price);
}

void ShopItemView::SetGoldPrice(int gold) { priceText->SetText(fmt::format("<sprite=\"ShopCoin\" index=0> {}", gold)); }

// The player can tap the whole item or its button. Both do the same.
void ShopItemView::InjectAction(const std::function<void()>& action) {
    for (const auto& button : {clickablePanelButton, buyButton}) {
        button->clicked.Clear();
        button->clicked.Add(action);
    }
}

void ShopItemView::SetLocked(bool locks) {
    if (locks == isLocked) return;
    isLocked = locks;
    if (locked) locked->SetActive(locks);
}

void ShopItemHeartView::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    AUTHORED(fields, headerText);
}

void ShopItemBarView::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    AUTHORED(fields, titleText, message);
}

void ShopItemBarView::SetTexts(const std::string& title, const std::string& newMessage) {
    titleText->SetPlainText(title);
    SetMessage(newMessage);
}

void ShopItemBarView::SetMessage(const std::string& text) {
    if (message->GetText() != Engine::Text::Escape(text)) message->SetPlainText(text);
}

void HeartRefillUpdaterV2::OnCreate() {
    GetPlayer().GetConsumables().HeartsChanged().Add(*this, [this](auto&) { OnHeartsChanged(); });
    OnHeartsChanged();
}

void HeartRefillUpdaterV2::OnHeartsChanged() {
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    GetComponent<ShopItemView>()->SetLocked(consumables.HasMaxHearts() || consumables.GetUnlimitedHeartsActive());
}

// --- Texts and buttons

std::string NoAdsView::GetText(const std::string& key, const std::string& keyWithDays) {
    const auto days = DataFramework::Get<GameConfigBehaviour>()->GetConfigValue(&ConfigurationDelta::removeAdsDays);
    return days ? Translate(keyWithDays, *days) : Translate(key);
}

void NoAdsView::Describe(Engine::Fields& fields) { AUTHORED(fields, message); }

void NoAdsView::OnCreate() { message->SetText(GetText("pu_shop_firstPurchase", "pu_shop_remove_ads_days_v2")); }

void ShowForNonBuyersComponent::Describe(Engine::Fields& fields) { AUTHORED(fields, note); }

// Tells players who see ads that any purchase removes the ads. For some players, they come back after a certain time
// (SeesAdsAgain).
void ShowForNonBuyersComponent::OnCreate() {
    if (note) note->SetText(NoAdsView::GetText("pa_store_firstPurchaseNote", "pa_store_firstPurchaseNote_remove_ads_days"));
    UserSettings& settings = GetPlayer().GetSettings();
    const bool hasEverPaid = settings.GetShopTier() > 0;   // the tier is the highest price so far
    GetObject().SetActive(!hasEverPaid || settings.SeesAdsAgain());
    // The player's first purchase changes the tier and removes the ads, so hide the note. Later purchases don't always change the
    // tier, but then the store creates this object again.
    settings.ShopTierChanged().Add(*this, [this](auto&) { GetObject().SetActive(false); });
}

void ExpandButton::Describe(Engine::Fields& fields) { AUTHORED(fields, button, notification, notificationText); }

void ExpandButton::Set(const std::function<void()>& onExpandClicked) {
    button->clicked.Clear();
    button->clicked.Add(onExpandClicked);
}

void ExpandButton::ShowCount(int itemsCount) {
    notification->SetActive(itemsCount > 0);
    notificationText->SetText(fmt::to_string(itemsCount));
}

void LegalLanguage::Describe(Engine::Fields& fields) { AUTHORED(fields, linkText); }

void LegalLanguage::OnPointerClick(const Engine::PointerEvent& event) {
    if (linkText->GetLinkAt(Engine::Vector2(linkText->GetTransform().InverseTransformPoint(event.worldPosition))) != "id1") return;
    Engine::Platform::OpenUrl(DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().legalLink);
}

}  // namespace Corvex::Purchasable
