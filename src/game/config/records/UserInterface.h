#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/records/AdsRecords.h"
#include "game/config/records/Duration.h"
#include "game/config/segmentation/Segmentable.h"
#include "game/words/GoodType.h"
#include "game/words/TileTypes.h"

namespace Corvex {

struct Bundle;
struct Product;

namespace Zuzivaz {
class LevelData;
}

// Settings for the shop, and for all screens that offer something.
struct UserInterface {
    enum class ProductType {
        None, Gold, Bundle, Heart, FreeHeart, RefillHeart, ExtraHeart, UnlimitedHeart, AskAFriendHeart
    };

    struct PiggyBank {
        int maxGoldPurchase = 0;            // the bank is full at this amount
        int minGoldPurchase = 0;            // the player can buy the bank from this amount on
        int coinsShakeReward = 0;
        std::string productId;
        int piggyGiftsAfterFullCount = 0;   // how many gifts can still add gold to a full bank
    };

    struct TileSetEvent {
        int minLevel = 0;
        std::string refreshProductId;
    };

    struct ShopPopup {
        // An entry in the shop.
        struct Product : Segmentable {
            ProductType productType = ProductType::None;
            std::string bundleId;
            std::string tagLocId;
            int iconIndex = 0;
            bool isVirtualGood = false;   // not sold in the store
            float coolDownDuration = 0;   // in hours
            int tierId = 0;               // for each type, only the highest tier is shown
            int groupId = -1, orderId = -1;
            int collapsedViewGroupId = -1, collapsedViewOrderId = -1;
            std::string bundlePackGoodsLayoutId;
            std::string bundleTitleLocTag;
            std::string badgeLocTag;

            std::optional<Corvex::Bundle> GetBundle() const;

            FIELDS_AFTER(Segmentable, productType, bundleId, tagLocId, iconIndex, isVirtualGood, coolDownDuration,
                         tierId, groupId, orderId, collapsedViewGroupId, collapsedViewOrderId,
                         bundlePackGoodsLayoutId, bundleTitleLocTag, badgeLocTag)
        };

        int tier = 0;   // the price tier of the player
        std::vector<Product> products;

        std::vector<const Product*> GetProducts() const;   // the products that this player sees
        std::optional<Product> GetProductByType(ProductType type) const;   // if the shop lists no hearts, returns default products
        const Corvex::Product* GetBaseProduct() const;     // the product with the least gold
        int GetGoldInSmallestPack() const;                 // gold in the shop's smallest pack
    };

    struct CruiseProduct : ShopPopup::Product {
        bool IsClubProduct() const;
    };

    struct CruiseShop {
        std::vector<CruiseProduct> products;
    };

    struct ContinuePopup {
        Duration continueShowDuration;
        std::vector<std::string> continueProductIds;

        std::string GetProduct(int continueCount) const;
    };

    struct RateMePopup {
        int minFeedbackLevel = 0;
    };

    struct PowerUp {
        std::vector<std::string> productIds;   // for the first purchase in a level, the second one, and so on

        std::string GetProduct(int powerUpCount) const;
    };

    using PowerUps = std::map<Zuzivaz::SpecialType, PowerUp>;

    struct PowerUpBar {
        PowerUps powerUps;
    };

    struct Tournament {
        int minLevel = 0;
    };

    struct EOCTournament : Tournament {
        bool show = false;
        bool hideFriendshipBoxes = false;

        FIELDS_AFTER(Tournament, show, hideFriendshipBoxes)
    };

    struct FirstWinsTournament : Tournament {
        static constexpr const char* anyOtherNumber = "-1";

        std::map<std::string, int> pointsPerTry;   // number of attempts -> points; "-1" is for all other numbers

        int GetPoints(int attempts) const;   // for the first win in a level after this number of attempts

        FIELDS_AFTER(Tournament, pointsPerTry)
    };

    struct PlayPopup {
        std::string boost1ProductId, boost2ProductId, boost3ProductId, boost4ProductId, boost5ProductId;
    };

    struct ProductBundlePopup {
        std::map<std::string, std::string> bundlesByType, adsByType;   // the keys are names of goods
    };

    struct Challenges {
        std::vector<std::string> productIds;
    };

    struct LevelGift {
        int minLevel = 0;
        std::string tier1_id, tier2_id, tier3_id;
    };

    struct TileSetLevelGift : LevelGift {
        std::string final_;

        FIELDS_AFTER(LevelGift, final_)
    };

    struct NewHeartsPopup {
        std::string heartRefillProductId, freeHeartProductId, additionalHeartProductId;
        Duration freeHeartCooldownDuration;
        std::vector<std::string> unlimitedHeartProductIds;
    };

    struct GiftPopup {
        std::vector<std::string> extraGiftProductIds;
        int minimumLevelIndexToBuy = 4;
        std::string freeExtraGiftProductId;
        Duration freeExtraGiftCooldownDuration;
        int minimumLevelIndexToWatchAd = 4;
        int freeGiftCooldownSeconds = 0;

        std::string GetExtraGiftProductId(int extraGiftCount) const;
    };

    struct FreeGoldAdManager {
        std::string freeGoldProductId, firstFreeGoldProductId, followingFreeGoldProductId;
        float timeOutMinutes = 0;
        int maxAdCount = 0;
    };

    struct Club {
        int createClubCosts = 0;
        int updateClubCosts = 0;
        int requestHeartMaximum = 0;
        int requestHeartHelpGold = 0;
        int contributeToWeeklyStat = 0;
        bool enabled = false;
        int maxClubMembers = 0;
    };

    // The maximum number that a player can have.
    using ConsumablesCaps = std::map<GoodType, int>;

    PiggyBank piggyBank;
    TileSetEvent tileSetEvent;
    ShopPopup shopPopup;
    CruiseShop cruiseShop;
    ContinuePopup continuePopup;
    RateMePopup rateMePopup;
    PowerUpBar powerUpBar;
    EOCTournament eocTournaments;
    Tournament blueStarTournaments;
    FirstWinsTournament firstWinsTournaments;
    PlayPopup playPopup;
    ProductBundlePopup productBundlePopup;
    Challenges challenges;
    std::vector<LevelGift> levelGifts;
    LevelGift hardLevelGifts;
    TileSetLevelGift tileSetLevelGift, tileSetHardLevelGift;
    NewHeartsPopup newHeartsPopup;
    GiftPopup giftPopup;
    FreeGoldAdManager freeGoldAdManager;
    IdfaConfiguration idfaPrePopup;
    bool idfaShowInstantly = false;
    Club club;
    ConsumablesCaps consumablesCaps;
    std::string adGift;

    // Experiments can change these values.
    int GetFreeGoldAdTimeoutMinutes() const;
    std::string GetFreeGoldAdProductId() const;
    std::string GetFreeGoldAdFollowingProductId() const;
    int GetFreeGoldAdMaxAdCount() const;

    int GetFreeHeartByAdCooldownMinutes() const;
};

}  // namespace Corvex
