#pragma once

#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Math.h"

namespace Corvex::Ads {

enum class BannerResult { NotAllowed, NotLoaded, Available, Shown, Hidden, Destroyed };

// The banner below a level. Loading it is still to come.
class IBannerAdIntegration {
public:
    virtual ~IBannerAdIntegration() = default;

    virtual void ShowAd(const std::string& placement, std::function<void(BannerResult)> callback) = 0;
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void Destroy() = 0;
    virtual void LoadAd() = 0;
    virtual Engine::Rect GetRect() const = 0;   // pixels

    Engine::Event<> adLoaded;
};

}  // namespace Corvex::Ads
