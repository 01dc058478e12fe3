#include "game/social/form/UpdateClubBehaviour.h"

#include <algorithm>

#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/extensions/Visible.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/IShop.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/social/ClubPage.h"
#include "game/social/ClubPopups.h"
#include "game/social/Moderation.h"
#include "game/social/form/FormFields.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Clubs::ClubData;
using Clubs::PrivateClubProfile;
using Popup::PopupManager;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;

REGISTER_COMPONENT(UpdateClubBehaviour)

namespace {

constexpr int minNameLength = 3;

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

}  // namespace

void UpdateClubBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, clubNameInputField, descriptionInputField, requiredLevelInputField, acceptButton, buttonText,
                teamTypeInputBehaviour, regionInputBehaviour, badgeSelectionButton, clubBadge);
}

void UpdateClubBehaviour::OnCreate() {
    ASSERT_PRESENT(clubNameInputField, descriptionInputField, requiredLevelInputField, acceptButton, buttonText,
                   teamTypeInputBehaviour, regionInputBehaviour, badgeSelectionButton, clubBadge);
    KeepFreeOfEmojis(*clubNameInputField);
    KeepFreeOfEmojis(*descriptionInputField);
    SetUpLevelField(*requiredLevelInputField, [this] { return GetHighestLevel(); });
    clubNameInputField->changed.Add(*this, [this](const std::string&) { RefreshAcceptButton(); });
    badgeSelectionButton->clicked.Add(this, &UpdateClubBehaviour::OpenBadgeSelection);
    // RefreshAcceptButton() unlocks the button after its action, if the form is still valid.
    acceptButton->SetYieldListener([this] { return OnAcceptButtonPressed(); }, /*unlockAfterAction=*/false);
}

// --- Contents

// Resets the form to an open club in the first region. The texts and the badge stay as they are.
void UpdateClubBehaviour::Init(SuccessCallback newSuccessCallback) {
    successCallback = std::move(newSuccessCallback);
    RefreshAcceptButton();
    teamTypeInput = std::make_unique<BoolChoiceTextField>(*teamTypeInputBehaviour, Translate("club_update_closed"),
                                                          Translate("club_update_open"));
    teamTypeInput->SetIndex(1);   // open
    regionInput = std::make_unique<StringChoiceTextField>(*regionInputBehaviour, GetRegionNames());
    regionInput->SetIndex(0);
}

// Shows the club that the player wants to change, and the price on the button. Without a club, the form is for a new one, and keeps
// what the player has entered before.
void UpdateClubBehaviour::UpdateContent(const ClubData* clubData) {
    isCreate = !clubData;
    clubBefore = clubData ? *clubData : ClubData();   // the field for the required level needs this: see GetHighestLevel()
    if (clubData) ShowClub(*clubData);
    const auto& prices = GetConfiguration().ui.club;
    costs = isCreate ? prices.createClubCosts : prices.updateClubCosts;
    buttonText->SetText(fmt::format("{} <size=80%>{}</size>", Translate(isCreate ? "club_update_create" : "club_update_update"),
                                    SpriteAssetExtensions::AsShopCoinString(costs, /*inFront=*/false)));
    purchaseGuard.OnPriceShown();
}

// Fills the form with a club's data. Remembers what the form returns for it, to find out later what the player has changed.
void UpdateClubBehaviour::ShowClub(const ClubData& club) {
    UpdateSelectedBadge(club.clubBadgeId);
    teamTypeInput->SetIndex(club.clubIsPublic ? 1 : 0);
    requiredLevelInputField->SetText(std::to_string(club.clubMinLevelIndex + 1));
    regionInput->SetIndex(static_cast<int>(club.clubRegion));
    clubNameInputField->SetText(club.clubName);
    descriptionInputField->SetText(club.clubMotto);
    clubBefore = ReadClub();   // differs from `club` if ReadClub() corrects a value, for example by trimming a text
}

void UpdateClubBehaviour::UpdateSelectedBadge(int newBadgeId) {
    badgeId = newBadgeId;
    clubBadge->SetBadge(badgeId);
}

void UpdateClubBehaviour::OpenBadgeSelection() {
    ClubBadgeSelectionData data;
    data.updateClubBehaviour = this;
    data.badgeId = badgeId;
    ShowClubPopup("PopupClubBadgeSelection", data);
}

void UpdateClubBehaviour::RefreshAcceptButton() {
    const std::string_view name = Engine::Trim(clubNameInputField->GetText());
    acceptButton->SetLock(Engine::CountUtf16Units(name) < minNameLength || !Extension::IsVisible(name));
}

// Returns the highest required level that the player may enter. Usually this is their own level. If the club already
// requires a higher level, they may keep that.
int UpdateClubBehaviour::GetHighestLevel() const {
    return std::max(GetPlayer().GetProgress().GetMaxEngagedLevel(), clubBefore.clubMinLevelIndex + 1);
}

// Returns what the player has typed into the form.
ClubData UpdateClubBehaviour::ReadClub() const {
    // Counted from 1, and empty if the player hasn't typed a number. Level 0 gives the index -1, which also lets everybody join.
    const auto requiredLevel = ReadLevel(*requiredLevelInputField);
    return {.clubName = std::string(Engine::Trim(clubNameInputField->GetText())),
            .clubBadgeId = badgeId,
            .clubMotto = std::string(Engine::Trim(descriptionInputField->GetText())),
            .clubIsPublic = teamTypeInput->GetValue(),
            .clubMinLevelIndex = requiredLevel ? std::min(*requiredLevel, GetHighestLevel()) - 1 : 0,
            .clubRegion = static_cast<Clubs::ClubRegion>(regionInput->GetCurrentIndex())};
}

// --- Saving

// Creates or changes the club, which costs gold. If the player hasn't changed anything, they don't pay.
Engine::Routine UpdateClubBehaviour::OnAcceptButtonPressed() {
    const auto self = Engine::Handle(this);
    const ClubData club = ReadClub();
    const bool isUnchanged = !isCreate && club == clubBefore;
    if (!isUnchanged) {
        co_await Submit(club);
    } else if (successCallback) {
        successCallback();
    }
    if (self) RefreshAcceptButton();
}

// Called when the player has filled in the form for their club. Creates or changes the club, which costs gold. Before that, the
// server checks the texts that other players will see.
Engine::Routine UpdateClubBehaviour::Submit(ClubData club) {
    if (!purchaseGuard.HasPlayerSeenPrice()) co_return;   // the tap was meant for the list of badges in front of this button
    const bool canPay = GetPlayer().GetConsumables().GetGold() >= costs;
    if (!canPay) {
        const auto reason = isCreate ? PopupShopReason::ClubCreationFee : PopupShopReason::ClubUpdateFee;
        DataFramework::Get<Popup::IShop>()->ShowShopPopup(reason, {});   // sells gold
        co_return;
    }

    const std::pair<ModerationQuestion, std::string> texts[] = {{&ProfanityFilterService::CheckGuildName, club.clubName},
                                                                {&ProfanityFilterService::CheckGuildDescription, club.clubMotto}};
    for (const auto& [question, text] : texts) {
        CommandLibrary::Token spinner = PopupManager::GetInstance().ShowSpinner();
        const auto decency = AskModeration(question, text);
        co_await Engine::Until{[decency] { return decency->has_value(); }};
        spinner = nullptr;   // hides the spinner
        if (*decency == Decency::Indecent) ShowError(Translate("ErrorCodes/messageFoulmouthed"));
        if (*decency != Decency::Decent) co_return;   // if the check itself has failed, AskModeration() has told the player
    }
    co_await CloudFrountRequestExtension::Wait(SendClub(club));
}

// Tells the server to create or change the player's club. The player pays when the server has done that. Returns the request, so
// that the caller can wait for the response.
std::shared_ptr<const CloudFrontRequest> UpdateClubBehaviour::SendClub(const ClubData& club) {
    // These callbacks don't use `this`, because the form may be closed before the server responds.
    const auto onResult = [isCreate = isCreate, costs = costs, succeeded = successCallback](const PrivateClubProfile& savedClub) {
        const auto reason = isCreate ? ItemReceivedReason::ClubCreate : ItemReceivedReason::ClubUpdate;
        GetPlayer().GetConsumables().UpdateVirtualGoods({ItemAction::BuyWithGameCurrency, reason, ItemReceivedReasonGroup::Clubs},
                                                        /*bundle=*/nullptr, /*debits=*/{{GoodType::Gold, costs}});
        GetClubs().HandleNewUsersClub(std::make_shared<PrivateClubProfile>(savedClub));
        if (succeeded) succeeded();
        if (!isCreate) return;
        DataFramework::Get<AnalyticsDataDispatcher>()->FireClubCreated(AnalyticsClubData().SetClubId(savedClub.clubId));
    };
    const LambdaCallbacks<PrivateClubProfile> callbacks = {.onResult = onResult, .onFailure = ClubPage::HandleClubsApiError};
    const auto backend = DataFramework::Get<AWSCognitoLambda>();
    return isCreate ? backend->CreateClub(club, callbacks) : backend->UpdateClub(club, callbacks);
}

}  // namespace Corvex::Zuzivaz
