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

namespace {

// Some goods in the shop last for a certain time, for example unlimited lives. Returns this time as a short text. There is only
// room for one unit, so 150 minutes are "2h", and 48 hours are "2d".
std::string GetDurationString(int minutes) {
    using Units = TimeHelper::TimeUnits;
    constexpr int hour = 60, day = 24 * hour;
    Units unit = Units::None;   // then GenerateTimeString() chooses the largest unit that fits
    // Under two hours, minutes are more exact: 90 minutes are "90m" instead of "1h". But 61 minutes are still "1h".
    if (minutes < 2 * hour && minutes % hour > 1) unit = Units::Minutes;
    // Hours are more exact than days: 36 hours are "36h" instead of "1d".
    if (minutes > day && minutes % day != 0) unit = Units::Hours;
    return TimeHelper::GenerateTimeString(/*preLabel=*/"", std::chrono::minutes(minutes), /*postLabel=*/"", /*useFullWords=*/false,
                                          /*addOne=*/false, unit);
}

}  // namespace

// Returns how the shop writes an amount: "12 500" for gold, "3h" for goods that last for some time, and "x5" for all others. For
// goods that last for some time, `amount` is in minutes.
std::string GetAmountString(GoodType type, int amount) {
    if (GoodAssets::IsDurationItem(type)) return GetDurationString(amount);
    if (type == GoodType::Gold) return Extension::StringExtensions::AsGoldString(amount);
    return fmt::format("x{}", amount);
}

// --- Shop items

void ShopItemView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, iconImage, amountText, priceText, clickablePanelButton, buyButton, locked);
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
    LIST_FIELDS(fields, headerText);
}

void ShopItemBarView::Describe(Engine::Fields& fields) {
    ShopItemView::Describe(fields);
    LIST_FIELDS(fields, titleText, message);
}

void ShopItemBarView::SetTexts(const std::string& title, const std::string& newMessage) {
    titleText->SetPlainText(title);
    SetMessage(newMessage);
}

void ShopItemBarView::SetMessage(const std::string& text) {
    if (message->GetText() != Engine::Text::Escape(text)) message->SetPlainText(text);
}

// Belongs to a shop item that sells lives. Locks the item while the player already has all lives.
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

void NoAdsView::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, message); }

void NoAdsView::OnCreate() { message->SetText(GetText("pu_shop_firstPurchase", "pu_shop_remove_ads_days_v2")); }

void ShowForNonBuyersComponent::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, note); }

// Any purchase for money removes the ads from the game. The shop says so in a note, but only to players who see ads. This decides
// whether the note is visible.
void ShowForNonBuyersComponent::OnCreate() {
    if (note) note->SetText(NoAdsView::GetText("pa_store_firstPurchaseNote", "pa_store_firstPurchaseNote_remove_ads_days"));
    UserSettings& settings = GetPlayer().GetSettings();
    const bool hasEverPaid = settings.GetShopTier() > 0;   // the tier is the highest price that the player has ever paid
    const bool seesAds = !hasEverPaid || settings.SeesAdsAgain();   // for some players, the ads return after a number of days
    GetObject().SetActive(seesAds);
    // When the tier changes, the player has paid, perhaps on another device. So they don't see ads any more.
    settings.ShopTierChanged().Add(*this, [this](auto&) { GetObject().SetActive(false); });
}

void ExpandButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, button, notification, notificationText); }

void ExpandButton::Set(const std::function<void()>& onExpandClicked) {
    button->clicked.Clear();
    button->clicked.Add(onExpandClicked);
}

void ExpandButton::ShowCount(int itemsCount) {
    notification->SetActive(itemsCount > 0);
    notificationText->SetText(fmt::to_string(itemsCount));
}

void LegalLanguage::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, linkText); }

void LegalLanguage::OnPointerClick(const Engine::PointerEvent& event) {
    if (linkText->GetLinkAt(Engine::Vector2(linkText->GetTransform().InverseTransformPoint(event.worldPosition))) != "id1") return;
    Engine::Platform::OpenUrl(DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().legalLink);
}

}  // namespace Corvex::Purchasable
