#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace Corvex::AnalyticsDataDispatching {

enum class ItemAction {
    BuyWithIAP, BuyWithGameCurrency, Bonus, AdsBonus, SocialGift, Trade, Use, Update, Sell, Activate, Deactivate,
    NoChange, BuyWithExternalPurchase
};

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

// Goes with every grant and every spending of goods: who gives or takes them says why, and UserConsumables adds what moved.
class AnalyticsItemReceivedData {
public:
    using Value = std::variant<bool, std::int64_t, std::string, ItemReceivedReason, ItemReceivedReasonGroup>;

    AnalyticsItemReceivedData(ItemAction action, ItemReceivedReason reason, ItemReceivedReasonGroup group) : action(action) {
        Set("reason", reason);
        Set("reasonGroup", group);
    }

    ItemAction GetAction() const { return action; }
    const std::map<std::string, Value>& GetDataDict() const { return dataDict; }

    void Set(const std::string& key, Value value) { SetDirectly("itemReceived." + key, std::move(value)); }
    void SetDirectly(const std::string& key, Value value) { dataDict.insert_or_assign(key, std::move(value)); }

private:
    ItemAction action;
    std::map<std::string, Value> dataDict;
};

}  // namespace Corvex::AnalyticsDataDispatching
