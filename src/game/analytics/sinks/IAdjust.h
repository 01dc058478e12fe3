#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Json.h"
#include "game/foundation/credentials/JsonCredentials.h"

namespace Corvex {

// Adjust: it tells which advertisement brought the player, and advertisers what came of it.
class IAdjust {
public:
    static inline std::shared_ptr<IAdjust> instance;   // none without the service

    struct Config {
        std::string appToken;
        bool isProduction = false;
        AdjustCredentials::AdjustAppSecret appSecret;
        std::string facebookAppId;
        std::function<void(Engine::Json attribution)> attributionChanged;   // from any thread
    };

    virtual ~IAdjust() = default;
    virtual void AddSessionParameter(const std::string& name, const std::string& value) = 0;
    virtual void Start(const Config& config) = 0;
    virtual void TrackEvent(const std::string& token) = 0;
    virtual Engine::Json GetAttribution() const = 0;   // null until it is known
    virtual void SetPushToken(const std::string& token) = 0;
    virtual void GdprForgetMe() = 0;                   // from now on it hears nothing of this player
};

}  // namespace Corvex
