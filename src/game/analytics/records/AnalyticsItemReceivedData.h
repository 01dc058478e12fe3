#pragma once

#include <optional>
#include <string>

#include "game/analytics/records/AnalyticsData.h"
#include "game/words/OfferType.h"
#include "sdk/analytics/EventTypes.h"

namespace Corvex::AnalyticsDataDispatching {

using ItemAction = vn::analytics::event::Action;

enum class ItemReceivedReason {
    AvatarPurchase, BattlePassFreeReward, BattlePassPaidReward, BattlePassEnd, BuyBoost, BuyBundle, BuyGift,
    BuyHeart, BuyMissingSouvenirs, BuyPowerUp, Challenge, ClaimPatchNotes, ClubCreate, ClubUpdate, ConsumeBoost,
    ConsumePowerup, ContinueBuyPowerUp, ContinueConsumePowerUp, DailyComeback, DailyComebackDouble,
    DailyComeBackFinal, DebugMenu, Dog, DogReached, DonationRequestReceive, DonationRequestSend, FBHeartClaimed,
    FramePurchase, FreeGoldAdManager, FreeHeartAdManager, FreeHeartBehaviour, HeartRefill, InboxRequest,
    IncentivizedIdfa, Landmark, LevelGift, OfferPurchase, PiggyBankCollect, PowerUpsFTUE, Purchase, PurchaseOffline,
    RefillHeart, RefreshTilesetEvents, RewardedAd, Spin, SupportRequest, TempHeartLoss, TileSetPart,
    TimePowerupExchange, TournamentReward, UpdateHearts, WeeklyStatContributeTopDonator,
    WeeklyStatContributeTopPlayer, WeeklyStatReceive, WelcomeWagon, EOCFriendshipBox, EOCCruiseShop, Deeplink,
    PiggyBankAd, GoldenSpin, EventGoalComplete, LadderOfferComplete, PurchaseRestore, LuckyStreak, StreakEvent,
    CityPassOOM, MiniTournament, SuperBooster
};

enum class ItemReceivedReasonGroup {
    BattlePass, Challenge, ClaimPatchNotes, Clubs, ConsumeBoost, ConsumePowerup, ContinuePU, DailyComeback,
    DebugMenu, Dog, FacebookGifting, FreeGold, FreeHeart, FTUE, Idfa, Inbox, Landmark, PiggyBank, Purchase,
    RewardedAd, Spin, TempHeartLoss, TimePowerupExchange, UpdateHearts, WelcomeWagon, WinGift, DeepLink, TileSet,
    EventComplete, LadderOffer, LuckyStreak, PrelevelScreen, StreakEvent, CityPassOOM, MiniTournamentWinner,
    MiniTournamentConsolation, SuperStarter
};

// Describes why the player gets or spends goods. The caller gives the reasons, and UserConsumables adds the amounts,
// with keys such as "itemReceived.goldCredit".
struct AnalyticsItemReceivedData : PrefixedAnalyticsData {
    AnalyticsItemReceivedData() : PrefixedAnalyticsData("itemReceived") {}
    AnalyticsItemReceivedData(ItemAction action, ItemReceivedReason reason, ItemReceivedReasonGroup group);

    ItemAction GetAction() const { return action; }
    void SetAction(ItemAction newAction) { action = newAction; }

    KEYED(ItemReceivedReason, Reason, "itemReceived.reason")
    KEYED(std::string, ProductId, "itemReceived.productId")
    KEYED(std::string, BundleId, "itemReceived.bundleId")
    KEYED(std::string, TransactionId, "itemReceived.transactionId")
    KEYED(ItemReceivedReasonGroup, ReasonGroup, "itemReceived.reasonGroup")
    KEYED(std::string, Other, "itemReceived.other")
    KEYED(int, UseCountInRound, "itemReceived.useCountInRound")
    KEYED(bool, IsOfflineRecovery, "itemReceived.isOfflineRecovery")
    KEYED(bool, IsLevelRetry, "itemReceived.isLevelRetry")
    KEYED(std::string, BoardGameEventId, "itemReceived.boardGameEventId")
    KEYED(int, CollectablesEventId, "itemReceived.collectablesEventId")
    KEYED(int, CollectablesSetId, "itemReceived.collectablesSetId")
    KEYED(int, CollectablesCompletedSets, "itemReceived.collectablesCompletedSets")
    KEYED(int, TournamentType, "itemReceived.tournamentType")
    KEYED(int, TournamentId, "itemReceived.tournamentId")
    KEYED(std::string, LeaderboardId, "itemReceived.leaderboardId")
    KEYED(int, TournamentRank, "itemReceived.tournamentRank")
    KEYED(int, EOCTournamentWonLevel, "itemReceived.eocTournamentWonLevel")
    KEYED(int, EOCNumberOfTournamentPlayed, "itemReceived.eocNumberOfTournamentPlayed")
    KEYED(int, TotalCreditValue, "itemReceived.totalCreditValue")
    KEYED(int, TotalDebitValue, "itemReceived.totalDebitValue")
    KEYED(bool, UsedAsContinue, "itemReceived.usedAsContinue")
    KEYED(std::string, PurchaseFlowUUID, "itemReceived.purchaseFlowUUID")
    KEYED(std::string, GiftBoxId, "itemReceived.giftBox.id")
    KEYED(std::string, GiftBoxRecipients, "itemReceived.giftBox.recipients")
    KEYED(int, DailyStreakWeekly, "itemReceived.daily.streakWeekly")
    KEYED(int, DailyStreakTotal, "itemReceived.daily.streakTotal")
    KEYED(int, OfferId, "itemReceived.offer.id")
    KEYED(int, OfferVariantId, "itemReceived.offer.variantId")
    KEYED(std::string, OfferImpressionId, "itemReceived.offer.impressionId")
    KEYED(OfferType, OfferType, "itemReceived.offer.type")
    KEYED(int, MEId, "itemReceived.microEvent.id")
    KEYED(int, MEVariantId, "itemReceived.microEvent.variantId")
    KEYED(std::string, MEImpressionId, "itemReceived.microEvent.impressionId")
    KEYED(int, MEGoalTarget, "itemReceived.microEvent.goalTarget")
    KEYED(int, MEGoalRepeat, "itemReceived.microEvent.goalRepeat")
    KEYED(int, MEQuestRun, "itemReceived.microEvent.questRun")
    KEYED(int, MEGoalCurrent, "itemReceived.microEvent.goalCurrent")
    KEYED(int, MEGoalRepeatTarget, "itemReceived.microEvent.goalRepeatTarget")
    KEYED(std::string, MEGoalType, "itemReceived.microEvent.goalType")
    KEYED(int, MEWatermarksInLevel, "microEvent.watermarksInLevel")
    KEYED(int, TilesLeft, "itemReceived.game.tilesLeft")
    KEYED(bool, IsLowPossibleMatch, "itemReceived.game.isLowPossibleMatch")
    KEYED(int, DogAbsLevel, "dog.dogAbsLevel")
    KEYED(std::int64_t, DogStartTimestamp, "dog.startTimestamp")
    KEYED(std::int64_t, DogEndTimestamp, "dog.endTimestamp")
    KEYED(vn::analytics::event::Identifier, SenderId, "itemReceived.senderId")

    // The ID of the event that reported the purchase of these goods. Services get the ID as text.
    const std::optional<vn::analytics::event::UUID>& GetTransactionUUID() const { return transactionUUID; }
    void SetTransactionUUID(std::optional<vn::analytics::event::UUID> uuid);

private:
    ItemAction action = ItemAction::Bonus;
    std::optional<vn::analytics::event::UUID> transactionUUID;
};

}  // namespace Corvex::AnalyticsDataDispatching
