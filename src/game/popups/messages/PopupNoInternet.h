#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex {
struct NetworkReachabilityChangedEventArgs;
}

namespace Corvex::Zuzivaz {

// Tells the player that there is no internet connection, and closes when the connection is back.
// Unused.
class PopupNoInternet : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnNetworkReachabilityChanged(const NetworkReachabilityChangedEventArgs& args);
};

}  // namespace Corvex::Zuzivaz
