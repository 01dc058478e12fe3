#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Json.h"
#include "game/foundation/credentials/JsonCredentials.h"

namespace Corvex {

// Adjust, the attribution service: it knows which ad has brought the player to the game, and tells advertisers what the
// player does there.
class IAdjust {
public:
    static inline std::shared_ptr<IAdjust> instance;   // null if the service isn't available

    struct Config {
        std::string appToken;
        bool isProduction = false;
        AdjustCredentials::AdjustAppSecret appSecret;
        std::string facebookAppId;
        std::function<void(Engine::Json attribution)> attributionChanged;   // can be called on any thread
    };

    virtual ~IAdjust() = default;
    virtual void AddSessionParameter(const std::string& name, const std::string& value) = 0;
    virtual void Start(const Config& config) = 0;
    virtual void TrackEvent(const std::string& token) = 0;
    virtual Engine::Json GetAttribution() const = 0;   // null until Adjust has determined it
    virtual void SetPushToken(const std::string& token) = 0;
    virtual void GdprForgetMe() = 0;                   // asks Adjust to forget the player
};

}  // namespace Corvex
