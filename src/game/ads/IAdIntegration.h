#pragma once

#include <functional>
#include <string>

#include "engine/core/Event.h"

namespace Corvex::Ads {

// Ads of one type. ShowAd() never waits for an ad to load. If none is ready, it calls the callback at once with the reason.
// Otherwise the callback is called whenever there is a new result, for example first with Rewarded, and then with Closed.
template <class AdResult>
class IAdIntegration {
public:
    using Result = AdResult;
    using Callback = std::function<void(AdResult)>;

    virtual ~IAdIntegration() = default;

    virtual bool AllowShow() const = 0;   // whether the player may see an ad now
    virtual bool IsLoading() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual bool IsShowingAd() const = 0;

    virtual void ShowAd(const std::string& placement, Callback callback) = 0;
    virtual void LoadAd() = 0;
    virtual void DestroyLoadedAds() = 0;

    Engine::Event<> adLoaded;
    Engine::Event<bool> showingAdChanged;
    Engine::Event<const std::string&> messageLogged;
};

}  // namespace Corvex::Ads
