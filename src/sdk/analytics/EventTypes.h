#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// What the maker's event records are made of, as far as the game fills it in.
namespace vn::analytics::event {

struct UUID {
    std::array<std::uint8_t, 16> bytes = {};

    static UUID Create();                          // one that nobody else gets
    static UUID Create(std::string_view guid);     // "00112233-4455-…": the bytes stand as they are written

    bool IsEmpty() const { return *this == UUID(); }
    std::string ToString() const;                  // 32 digits, "0A1B…"
    bool operator==(const UUID&) const = default;
};

enum class IdType {
    Orbix, BackendId, FacebookId, FacebookTokenForBusiness, AppleIdfv, AppleIdfa, AndroidId, GoogleAdvertisingId,
    AmazonAdvertisingId, ICloudKeyChain, GooglePlayServices, VantorId, CoppaRestrictedDeviceId,
    ThirdPartyDeviceIdentifier, ThirdPartyUserIdentifier, SignInWithAppleUserId, PlayerId
};

struct Identifier {
    IdType type = {};
    std::string value;
    bool operator==(const Identifier&) const = default;
};

// What happened to a player's goods.
enum class Action {
    BuyWithIAP, BuyWithGameCurrency, Bonus, AdsBonus, SocialGift, Trade, Use, Update, Sell, Activate, Deactivate,
    NoChange, BuyWithExternalPurchase
};

enum class TaskType {
    SideContent, Achievement, Quest, Collection, Unlock, PVP, PVE, Social, Experience, Other
};
enum class GameTaskTimeline { Start, End, Update };

}  // namespace vn::analytics::event
