#pragma once

#include "engine/core/Math.h"
#include "game/ads/IAdIntegration.h"

namespace Corvex::Ads {

enum class BannerResult { NotAllowed, NotLoaded, Available, Shown, Hidden, Destroyed };

// The banner below a level. ShowAd() only makes it available. Show() and Hide() then control whether
// the player sees it. Both functions report their result to the callback of ShowAd().
class IBannerAdIntegration : public IAdIntegration<BannerResult> {
public:
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void Destroy() = 0;

    virtual bool IsAvailable() const = 0;
    virtual Engine::Rect GetRect() const = 0;   // in pixels
};

}  // namespace Corvex::Ads
