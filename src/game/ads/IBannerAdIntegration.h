#pragma once

#include "engine/core/Math.h"
#include "game/ads/IAdIntegration.h"

namespace Corvex::Ads {

enum class BannerResult { NotAllowed, NotLoaded, Available, Shown, Hidden, Destroyed };

// The strip below a level. It is available once it was asked for, and seen between Show and Hide, each of which reports.
class IBannerAdIntegration : public IAdIntegration<BannerResult> {
public:
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void Destroy() = 0;

    virtual bool IsAvailable() const = 0;
    virtual Engine::Rect GetRect() const = 0;   // pixels
};

}  // namespace Corvex::Ads
