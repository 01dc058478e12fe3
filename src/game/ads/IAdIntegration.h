#pragma once

#include <functional>
#include <string>

#include "engine/core/Event.h"

namespace Corvex::Ads {

// Ads of one kind. A request to show one never waits: it is answered at once that there is none, or later how the ad ended,
// in that order of the results, each once.
template <class AdResult>
class IAdIntegration {
public:
    using Result = AdResult;
    using Callback = std::function<void(AdResult)>;

    virtual ~IAdIntegration() = default;

    virtual bool AllowShow() const = 0;   // to this player, now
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
