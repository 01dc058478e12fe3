#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// Types for analytics events that both the game and the analytics SDK use.
namespace vn::analytics::event {

struct UUID {
    std::array<std::uint8_t, 16> bytes = {};

    static UUID Create();                          // a new, unique id
    static UUID Create(std::string_view guid);     // "00112233-4455-…"; the bytes have the same order as in the text

    bool IsEmpty() const { return *this == UUID(); }
    std::string ToString() const;                  // 32 hexadecimal digits, "0A1B…"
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

// Why the player's goods have changed.
enum class Action {
    BuyWithIAP, BuyWithGameCurrency, Bonus, AdsBonus, SocialGift, Trade, Use, Update, Sell, Activate, Deactivate,
    NoChange, BuyWithExternalPurchase
};

enum class TaskType {
    SideContent, Achievement, Quest, Collection, Unlock, PVP, PVE, Social, Experience, Other
};
enum class GameTaskTimeline { Start, End, Update };

}  // namespace vn::analytics::event
